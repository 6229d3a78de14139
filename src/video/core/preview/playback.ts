/** Playing the edit: pictures from the players, both in step with the audio clock. */
import { getAudioContext } from '../../../audio/dsp';
import { type BusyJob, clamp, showBusy, stopOtherPlayers } from '../../../shell';
import { vSyncLinks } from '../edit/links';
import { mediaOf } from '../items';
import { previewDocument, renderInspector, showPlayhead, updateSelButtons, vDraw } from '../operations';
import { vSeek } from '../playhead';
import { isRendered } from '../sound';
import { fadeFactor, rateAt, v1At, vDuration, visibleAt, volEnv } from '../time';
import type { ItemId, MainClip, OverlayClip, VideoDocument } from '../types';
import { trackSwitch, VX } from '../vx';
import { targetTime } from './frames';
import { pooledVideo, routeSound, silencePlayers } from './pool';
import { PlayedSounds } from './sounds';

/** The first sound is scheduled this far ahead of the clock. */
const LEAD = 0.08;
/** How far a player may be from its time: while it runs, when it starts, played backwards. */
const DRIFT = { running: 0.25, starting: 0.04, backwards: 0.03 } as const;
/** The next clip is brought to its first frame this long before it shows. */
const LOOK_AHEAD = 0.6;
const BUSY_AFTER_MS = 300;
/** Longer than a display frame takes, and too short to hear much of what was cut away. */
const HIDDEN_MS = 100;

interface Playing {
  sounds: PlayedSounds;
  /** The audio clock and the project at the start. */
  ctx0: number;
  T0: number;
  active: Set<ItemId>;
}

let playing: Playing | null = null;
/** Counts starts and stops, so that one that was overtaken while it prepared gives up. */
let turn = 0;
let preparing = false;
/** Gives the preparation up and takes its overlay away. */
let endPreparing = () => {};
let endLoop = () => {};

/** Plays, or pauses when playing. */
export async function vPlay(): Promise<void> {
  if (VX.playing || preparing) {
    pause();
    return;
  }
  vSyncLinks();
  const end = vDuration();
  if (end === 0) return;
  stopOtherPlayers('video');
  const T0 = VX.time > end - 0.04 ? 0 : VX.time;
  const mine = ++turn;
  const sounds = new PlayedSounds(T0, previewDocument());
  preparing = true;
  const shown: BusyJob[] = [];
  const timer = setTimeout(() => {
    shown.push(showBusy('Preparing audio', { cancel: pause }));
  }, BUSY_AFTER_MS);
  const hide = () => {
    clearTimeout(timer);
    shown[0]?.close();
  };
  endPreparing = () => {
    hide();
    sounds.stop();
  };
  try {
    await sounds.prepare((fraction) => shown[0]?.progress(fraction));
  } finally {
    hide();
    if (mine === turn) preparing = false;
  }
  if (mine !== turn) return;
  VX.playing = true;
  VX.time = T0;
  playing = { sounds, ctx0: getAudioContext().currentTime + LEAD, T0, active: new Set() };
  sounds.feed(T0, playing.ctx0);
  updateSelButtons();
  goOn();
}

export function pause(): void {
  turn++;
  preparing = false;
  endPreparing();
  if (!VX.playing) return;
  VX.playing = false;
  endLoop();
  playing?.sounds.stop();
  playing = null;
  silencePlayers();
  updateSelButtons();
  vSeek(VX.time);
  renderInspector(true);
}

/** At the next display frame. Hidden tabs get none, but they are still heard, so that a timer goes on there. */
function goOn(): void {
  const run = () => {
    endLoop();
    playbackLoop();
  };
  const frame = requestAnimationFrame(run);
  const timer = setTimeout(run, HIDDEN_MS);
  endLoop = () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}

function playbackLoop(): void {
  if (!playing) return;
  const { ctx0, T0, sounds } = playing;
  const end = vDuration();
  const t = Math.max(T0, T0 + getAudioContext().currentTime - ctx0);
  if (t >= end) {
    VX.time = end;
    pause();
    showPlayhead(true);
    return;
  }
  VX.time = t;
  sounds.feed(t, ctx0);
  const project = previewDocument();
  const clips = playedAt(t, project);
  const active = new Set(clips.map(([clip]) => clip.id));
  // Before players go on: one that plays backwards shows nothing on its way to the next picture.
  vDraw();
  silencePlayers(active);
  for (const [clip, local] of clips) drive(clip, local, playing.active.has(clip.id), t, end, project);
  playing.active = active;
  lookAhead(t + LOOK_AHEAD, active, project);
  showPlayhead(true);
  goOn();
}

/** The videos that run at a time: those that are seen, and those of hidden lanes, which are heard all the same. */
function playedAt(t: number, project: VideoDocument): ReturnType<typeof visibleAt> {
  const seen = new Set(visibleAt(t, project).map(([clip]) => clip));
  return visibleAt(t, { ...project, tracks: {} }).filter(([clip]) => {
    const media = mediaOf(clip);
    if (media?.kind !== 'video' || media.missing) return false;
    return seen.has(clip) || (media.hasAudio && !clip.mute);
  });
}

/** Keeps one player in step. */
function drive(
  clip: MainClip | OverlayClip,
  local: number,
  running: boolean,
  t: number,
  end: number,
  project: VideoDocument,
): void {
  const media = mediaOf(clip);
  if (!media) return;
  const { el, gain } = pooledVideo(clip);
  const time = targetTime(clip, media, local);
  const apart = Math.abs(el.currentTime - time);
  if (clip.rev) {
    if (!el.paused) el.pause();
    if (apart > DRIFT.backwards && !el.seeking) el.currentTime = time;
  } else {
    const rate = clamp(rateAt(clip, local), 0.0625, 16);
    if (el.playbackRate !== rate) el.playbackRate = rate;
    if (!running) routeSound(clip, t, end, project);
    // A fast one would be sent on again and again: while it jumps, the project goes on by more than a slow one's drift.
    const drift = Math.max(1, rate) * (running && !el.paused ? DRIFT.running : DRIFT.starting);
    if (apart > drift && !el.seeking) el.currentTime = time;
    if (el.paused) {
      el.preservesPitch = true;
      el.play().catch(() => {});
    }
  }
  if (gain) gain.gain.value = levelOf(clip, local, t, project);
}

function levelOf(clip: MainClip | OverlayClip, local: number, t: number, project: VideoDocument): number {
  const lane = 'lane' in clip ? trackSwitch('mute', 'ovl', clip.lane) : trackSwitch('mute', 'v1');
  if (clip.mute || isRendered(clip) || project.tracks[lane]) return 0;
  const level = clip.volume * volEnv(clip, local) * fadeFactor(clip, local);
  const { a, b, p } = v1At(t, undefined, project);
  if (!b) return level;
  return clip === a?.c ? level * (1 - p) : clip === b.c ? level * p : level;
}

function lookAhead(t: number, active: ReadonlySet<ItemId>, project: VideoDocument): void {
  for (const [clip, local] of playedAt(t, project)) {
    const media = mediaOf(clip);
    if (active.has(clip.id) || !media) continue;
    const { el } = pooledVideo(clip);
    const time = targetTime(clip, media, Math.max(0, local - LOOK_AHEAD));
    if (el.paused && !el.seeking && Math.abs(el.currentTime - time) > 0.08) el.currentTime = time;
  }
}
