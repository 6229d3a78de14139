/** Playing the song, looped, slowed down, and with clicks on its beats. */
import { getAudioContext, masterOutput } from '../../audio/dsp';
import { clamp, isCancel, showFailure, stopOtherPlayers } from '../../shell';
import { type Sequence, startSequence } from '../clock';
import { CLICK_SOUNDS } from '../metronome/clicks';
import { drawSong } from './operations';
import { sgProcessed, tryVocals } from './processed';
import { loopedPart, SG, songLength, type Vocals } from './state';
import { playPart, playWhole, type Voice } from './voices';

let voice: Voice | null = null;
/** Where it plays from next, in seconds of the song. */
let resting = 0;
/** Changes whenever what is being made ready is no longer wanted. */
let turn = 0;
let clicks: Sequence | null = null;

export function songPosition(): number {
  const now = voice ? voice.at(getAudioContext().currentTime) : resting;
  return clamp(now, 0, songLength());
}

/** A click on every beat, the first of four louder; `time` is always a beat or the joint of the part. */
function clickOn(time: number, missed: boolean): number {
  const { bpm, beat0, speed } = SG;
  if (!voice || !bpm) return time + 0.1;
  const length = 60 / bpm;
  const position = voice.at(time);
  const beat = (position - beat0) / length;
  const nearest = Math.round(beat);
  if (!missed && nearest >= 0 && Math.abs(beat - nearest) * length < 0.02) {
    CLICK_SOUNDS.wood(getAudioContext(), masterOutput(), time, nearest % 4 === 0 ? 2 : 1);
  }
  const next = beat0 + (Math.floor(beat + 0.1) + 1) * length;
  const end = loopedPart()?.to ?? Infinity;
  return time + Math.max(0.01, (Math.min(next, end) - position) / speed);
}

function followClicks(): void {
  clicks?.stop();
  clicks = null;
  if (!voice || !SG.click || !SG.bpm) return;
  let first = true;
  clicks = startSequence((time, missed) => {
    if (!first) return clickOn(time, missed);
    // The clock starts anywhere; the beats don't.
    first = false;
    const position = voice?.at(time) ?? 0;
    const length = 60 / (SG.bpm ?? 120);
    const next = SG.beat0 + Math.ceil((position - SG.beat0) / length) * length;
    return time + Math.max(0.001, (next - position) / SG.speed);
  });
}

function silence(): void {
  voice?.stop();
  voice = null;
  clicks?.stop();
  clicks = null;
}

async function play(from: number): Promise<void> {
  const mine = ++turn;
  try {
    const sound = await sgProcessed();
    if (mine !== turn) return;
    const part = loopedPart();
    const start = part && (from < part.from || from >= part.to) ? part.from : from;
    const made = await (part
      ? playPart(sound, part, start)
      : playWhole(sound, start >= songLength() - 0.05 ? 0 : start, () => sgPause(true)));
    if (mine !== turn) {
      made.stop();
      return;
    }
    silence();
    voice = made;
    followClicks();
    follow();
  } catch (error) {
    if (mine !== turn) return;
    sgPause();
    if (!isCancel(error)) showFailure(error, "Couldn't play this song.");
  }
  drawSong();
}

let frame = 0;

function follow(): void {
  cancelAnimationFrame(frame);
  if (!voice) return;
  drawSong();
  frame = requestAnimationFrame(follow);
}

export function sgPause(toStart = false): void {
  turn++;
  resting = toStart ? (loopedPart()?.from ?? 0) : songPosition();
  silence();
  SG.playing = false;
  drawSong();
}

export function sgTogglePlay(): void {
  if (!SG.ch) return;
  if (SG.playing) {
    sgPause();
    return;
  }
  stopOtherPlayers('music');
  getAudioContext();
  // From now on, though its sound may take a while: whoever leaves or changes something meanwhile is heard.
  SG.playing = true;
  drawSong();
  void play(resting);
}

export function seekSong(to: number): void {
  resting = clamp(to, 0, songLength());
  if (SG.playing) void play(resting);
  else drawSong();
}

/** After a change of vocals, key, part or loop: goes on where it is. */
export function playAnew(): void {
  if (SG.playing) void play(songPosition());
  else drawSong();
}

let settling: ReturnType<typeof setTimeout> | undefined;

/** While the slider moves, a looped part keeps its old speed; it is made anew when the hand rests. */
export function setSpeed(speed: number): void {
  SG.speed = speed;
  clearTimeout(settling);
  if (!voice?.setSpeed(speed) && SG.playing) settling = setTimeout(playAnew, 200);
  followClicks();
  drawSong();
}

export async function setVocals(vocals: Vocals): Promise<void> {
  const before = SG.vocals;
  await tryVocals(vocals);
  // Where it failed, the song as it is takes the place of what was heard.
  if (SG.vocals !== before) playAnew();
  // The list shows what is heard, also when the change was given up.
  drawSong();
}

export function setClick(on: boolean): void {
  SG.click = on;
  followClicks();
  drawSong();
}
