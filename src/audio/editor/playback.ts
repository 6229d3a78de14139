/** Playing the clip: the transport's keys, the playhead and the view that follows it. */
import { byId, iconSvg, showToast } from '../../shell';
import { getAudioContext, masterOutput, playSamples, type SampleRange, type SoundFeed } from '../dsp';
import { drawMeter, meterOutput } from './meter';
import { render, updateUI } from './operations';
import { stopFxPreview } from './rack/preview';
import { A, chosenPart } from './state';
import { clampView, sampleToX, waveWidth } from './zoom';

/** Where the playhead stands after the view has followed it, as a share of the width. */
const FOLLOW_AT = 0.04;
/** In pixels: how far the playhead may run out of view. */
const FOLLOW_SLACK = 4;

interface AudioPlayback {
  feed: SoundFeed;
  /** Samples. */
  from: number;
  to: number;
  loop: SampleRange | null;
}

let playback: AudioPlayback | null = null;
let followFrame = 0;
/** Whoever drags on the waveform holds the view still. */
let isHeld: () => boolean = () => false;

/** Tells when the view must not follow the playhead. */
export function holdViewWhile(held: () => boolean): void {
  isHeld = held;
}

export function isPlaying(): boolean {
  return playback !== null;
}

/** Where the playhead is, in samples; the cursor when nothing plays. */
export function playPosition(): number {
  if (!playback) return A.cursor;
  const { feed, from, to, loop } = playback;
  const position = from + Math.max(0, getAudioContext().currentTime - feed.startTime) * A.sr;
  if (!loop) return Math.min(position, to);
  return position < loop.b ? position : loop.a + ((position - loop.a) % (loop.b - loop.a));
}

function showButton(playing: boolean): void {
  const button = byId('bPlay');
  button.innerHTML = iconSvg(playing ? 'pause' : 'play');
  button.setAttribute('aria-label', playing ? 'Pause (Space)' : 'Play (Space)');
}

function follow(): void {
  const x = sampleToX(playPosition());
  const width = waveWidth();
  if (!isHeld() && (x > width + FOLLOW_SLACK || x < 0)) {
    A.viewStart = playPosition() - width * FOLLOW_AT * A.spp;
    clampView();
  }
  render();
  drawMeter();
  followFrame = requestAnimationFrame(follow);
}

export function startPlayback(from: number, to: number, loop: SampleRange | null = null): void {
  // A word of the transcript may lie behind the end by now: what never begins would never end.
  if (!A.ch || from >= to) return;
  stopPlayback(true);
  stopFxPreview();
  const feed = playSamples({ ch: A.ch, sr: A.sr }, { from, to, loop }, masterOutput(), () => stopPlayback());
  playback = { feed, from, to, loop };
  meterOutput(true);
  showButton(true);
  followFrame = requestAnimationFrame(follow);
}

/** Plays what was selected by hand, or from the cursor on; from the beginning when that is at the end. */
function play(): void {
  const { a, b } = A.sel ?? { a: 0, b: A.len };
  const from = chosenPart() || A.cursor >= b - 1 ? a : A.cursor;
  startPlayback(from, b, A.loop ? { a, b } : null);
}

/** After the cursor was put elsewhere: goes on from there if anything was playing. */
export function restartIfPlaying(): void {
  if (!isPlaying()) return;
  stopPlayback(true);
  play();
}

export function togglePlay(): void {
  if (!A.ch || A.len === 0) return;
  if (!isPlaying()) {
    play();
    return;
  }
  const position = playPosition();
  stopPlayback();
  if (!chosenPart()) A.cursor = Math.round(position);
  updateUI();
}

export function toggleLoop(): void {
  A.loop = !A.loop;
  const button = byId('bLoop');
  button.classList.toggle('on', A.loop);
  button.setAttribute('aria-pressed', String(A.loop));
  showToast(A.loop ? 'Loop on' : 'Loop off');
  restartIfPlaying();
}

export function goToEdge(end: boolean): void {
  if (!A.ch) return;
  const goOn = isPlaying() && !end;
  stopPlayback(true);
  A.sel = null;
  A.cursor = A.viewStart = end ? A.len : 0;
  clampView();
  updateUI();
  if (goOn) play();
}

/** Stops the clip's playback; `keepFrame` leaves out the drawing after it. */
export function stopPlayback(keepFrame = false): void {
  if (!playback) return;
  playback.feed.stop();
  playback = null;
  cancelAnimationFrame(followFrame);
  showButton(false);
  meterOutput(false);
  if (!keepFrame) render();
}
