/** Playing the edit: pictures from the players, both in step with the audio clock. */
import { getAudioContext } from '../../../audio/dsp';
import { type BusyJob, showBusy, stopOtherPlayers } from '../../../shell';
import { vSyncLinks } from '../edit/links';
import { mediaOf } from '../items';
import { drawVideoView, previewDocument, renderInspector, showPlayhead, vDraw } from '../operations';
import { vSeek } from '../playhead';
import { projectAutosave } from '../project/autosave';
import { fadeFactor, rateAt, v1At, vDuration, visibleAt, volEnv } from '../time';
import type { ItemId, MainClip, OverlayClip, VideoDocument } from '../types';
import { trackSwitch, VX } from '../vx';
import { targetTime } from './frames';
import { jumpTo, keepInStep } from './in-step';
import { hearPlayer, pooledVideo, silencePlayers } from './pool';
import { PlayedSounds } from './sounds';

/** The first sound is scheduled this far ahead of the clock. */
const LEAD = 0.08;
/** How far a player may be from its time where a clip plays backwards. */
const BACKWARDS_DRIFT = 0.03;
/** The next clip is brought to its first frame this long before it shows. */
const LOOK_AHEAD = 1;
const BUSY_AFTER_MS = 300;
/** Longer than a display frame takes, and too short to hear much of what was cut away. */
const HIDDEN_MS = 100;

interface Playing {
  sounds: PlayedSounds;
  /** Those of a changed project, until they can take over. */
  coming: PlayedSounds | null;
  /** How often the project had been changed when its sounds were last looked at. */
  changes: number;
  /** The audio clock and the project at the start. */
  ctx0: number;
  T0: number;
}

let playing: Playing | null = null;
/** Counts starts and stops, so that one that was overtaken while it prepared gives up. */
let turn = 0;
let preparing = false;
/** Gives the preparation up and takes its overlay away. */
let endPreparing = () => {};
let endLoop = () => {};

/** When the first sound of what plays is due, on the audio clock. */
export function playbackStart(): number | null {
  return playing?.ctx0 ?? null;
}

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
  const changes = projectAutosave.changes();
  const sounds = new PlayedSounds(previewDocument());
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
    await sounds.prepare(T0, (fraction) => shown[0]?.progress(fraction));
  } finally {
    hide();
    if (mine === turn) preparing = false;
  }
  if (mine !== turn) return;
  VX.playing = true;
  VX.time = T0;
  const ctx0 = getAudioContext().currentTime + LEAD;
  playing = { sounds, coming: null, changes, ctx0, T0 };
  sounds.start(T0, ctx0);
  drawVideoView();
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
  playing?.coming?.stop();
  playing = null;
  silencePlayers();
  drawVideoView();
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
  const { ctx0, T0 } = playing;
  const end = vDuration();
  const t = Math.max(T0, T0 + getAudioContext().currentTime - ctx0);
  if (t >= end) {
    VX.time = end;
    pause();
    showPlayhead(true);
    return;
  }
  VX.time = t;
  void followChanges(playing);
  const { sounds } = playing;
  sounds.feed(t);
  const project = previewDocument();
  const clips = playedAt(t, sounds, project);
  const active = new Set(clips.map(([clip]) => clip.id));
  // Before players go on: one that plays backwards shows nothing on its way to the next picture.
  vDraw();
  silencePlayers(active);
  for (const [clip, local] of clips) drive(clip, local, sounds, t, end, project);
  lookAhead(t + LOOK_AHEAD, active, sounds, project);
  showPlayhead(true);
  goOn();
}

/** What is changed while the project plays is heard at once, a volume say. */
async function followChanges(played: Playing): Promise<void> {
  const changes = projectAutosave.changes();
  if (played.coming || played.changes === changes) return;
  played.changes = changes;
  const sounds = new PlayedSounds(previewDocument());
  if (!sounds.canReplace(played.sounds)) return;
  played.coming = sounds;
  await sounds.prepare(VX.time);
  if (playing !== played) return;
  sounds.takeOver(played.sounds);
  played.sounds = sounds;
  played.coming = null;
}

/** The videos that run at a time: those that are seen, and on hidden lanes those that are heard from their players. */
function playedAt(t: number, sounds: PlayedSounds, project: VideoDocument): ReturnType<typeof visibleAt> {
  const seen = new Set(visibleAt(t, project).map(([clip]) => clip));
  return visibleAt(t, { ...project, tracks: {} }).filter(([clip]) => {
    const media = mediaOf(clip);
    if (media?.kind !== 'video' || media.missing) return false;
    return seen.has(clip) || (!clip.mute && sounds.isLeftToPlayer(clip));
  });
}

/** Keeps one player in step. */
function drive(
  clip: MainClip | OverlayClip,
  local: number,
  sounds: PlayedSounds,
  t: number,
  end: number,
  project: VideoDocument,
): void {
  const media = mediaOf(clip);
  if (!media) return;
  const { el } = pooledVideo(clip);
  const time = targetTime(clip, media, local);
  if (clip.rev) {
    if (!el.paused) el.pause();
    if (Math.abs(el.currentTime - time) > BACKWARDS_DRIFT && !el.seeking) el.currentTime = time;
  } else {
    keepInStep(el, time, rateAt(clip, local), clip.out);
  }
  if (sounds.isLeftToPlayer(clip)) hearPlayer(clip, levelOf(clip, local, t, project), t, end, project);
}

/** Of a clip that is heard from its player. */
function levelOf(clip: MainClip | OverlayClip, local: number, t: number, project: VideoDocument): number {
  const lane = 'lane' in clip ? trackSwitch('mute', 'ovl', clip.lane) : trackSwitch('mute', 'v1');
  if (clip.mute || project.tracks[lane]) return 0;
  const level = clip.volume * volEnv(clip, local) * fadeFactor(clip, local);
  const { a, b, p } = v1At(t, undefined, project);
  if (!b) return level;
  return clip === a?.c ? level * (1 - p) : clip === b.c ? level * p : level;
}

function lookAhead(t: number, active: ReadonlySet<ItemId>, sounds: PlayedSounds, project: VideoDocument): void {
  for (const [clip, local] of playedAt(t, sounds, project)) {
    const media = mediaOf(clip);
    if (active.has(clip.id) || !media) continue;
    const { el } = pooledVideo(clip, LOOK_AHEAD);
    const time = targetTime(clip, media, Math.max(0, local - LOOK_AHEAD));
    if (el.paused && !el.seeking && Math.abs(el.currentTime - time) > 0.08) jumpTo(el, time);
  }
}
