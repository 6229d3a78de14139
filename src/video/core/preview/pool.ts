/** One player for each clip near the playhead: the platform decodes while editing, exact frames come elsewhere. */
import { getAudioContext, masterOutput } from '../../../audio/dsp';
import { listen, loadVideo, releaseVideo } from '../../../shell';
import { mediaOf } from '../items';
import { type PooledVideo, soundInput } from '../operations';
import { redrawSoon } from '../playhead';
import type { ItemId, MediaId, TimelineClip, VideoDocument } from '../types';
import { VX } from '../vx';

/** Browsers hold few decoders at a time. */
const MOST_PLAYERS = 10;

interface Player extends PooledVideo {
  /** Where its sound goes now; the mixer may send it elsewhere later. */
  output: AudioNode | null;
  /** When it was last asked for, counted in questions. */
  asked: number;
  /** Until when it is needed, in milliseconds. */
  due: number;
  /** When it was made, in milliseconds, and where the playhead was. */
  made: number;
  madeAt: number;
}

/** While playing, failed players aren't replaced more often than this. */
const PATIENCE_MS = 1000;

/** After a computer's sleep, or where a file breaks off, a player is done for good. Elsewhere another one may do better. */
function isSpent({ el, made, madeAt }: Player): boolean {
  return el.error !== null && (VX.playing ? performance.now() - made > PATIENCE_MS : madeAt !== VX.time);
}

const videoPool = new Map<ItemId, Player>();
let questions = 0;
/** Players of the frame that is being drawn can't be spared, however many there are. */
let frame = 0;

/** Called before each frame's pictures are collected. */
export function beginFrame(): void {
  frame = questions;
}

function makePlayer(clip: TimelineClip): Player {
  const media = mediaOf(clip);
  const el = document.createElement('video');
  el.preload = 'auto';
  el.playsInline = true;
  loadVideo(el, (VX.useProxy && media?.proxyUrl) || media?.url || '');
  for (const type of ['seeked', 'loadeddata', 'error'] as const) listen(el, type, redrawSoon);
  // Its sound comes from elsewhere, unless the browser can't read it there.
  el.muted = true;
  const player: Player = {
    el,
    gain: null,
    mediaId: clip.mediaId as MediaId,
    output: null,
    asked: 0,
    due: 0,
    made: performance.now(),
    madeAt: VX.time,
  };
  // The player says that it has arrived a little before it shows the new picture.
  const shown: VideoFrameRequestCallback = (_, { mediaTime }) => {
    player.shown = mediaTime;
    redrawSoon();
    el.requestVideoFrameCallback(shown);
  };
  el.requestVideoFrameCallback?.(shown);
  return player;
}

function drop(id: ItemId, { el, gain }: Player): void {
  el.pause();
  gain?.disconnect();
  releaseVideo(el);
  videoPool.delete(id);
}

/** A player that is made ready `ahead` seconds before it shows outlives those that were seen meanwhile. */
export function pooledVideo(clip: TimelineClip, ahead = 0): PooledVideo {
  const known = videoPool.get(clip.id);
  if (known && (known.mediaId !== clip.mediaId || isSpent(known))) drop(clip.id, known);
  let player = videoPool.get(clip.id);
  if (!player) {
    player = makePlayer(clip);
    videoPool.set(clip.id, player);
  }
  player.asked = ++questions;
  player.due = performance.now() + 1000 * ahead;
  const spare = [...videoPool].filter(([, { asked }]) => asked <= frame).sort(([, a], [, b]) => a.due - b.due);
  for (const [id, old] of spare.slice(0, Math.max(0, videoPool.size - MOST_PLAYERS))) drop(id, old);
  return player;
}

/** Lets a player be heard this loud, where the clip's sounds go now. */
export function hearPlayer(
  clip: TimelineClip,
  level: number,
  from: number,
  to: number,
  project: VideoDocument,
): void {
  const player = videoPool.get(clip.id);
  if (!player) return;
  const context = getAudioContext();
  if (!player.gain) {
    player.gain = new GainNode(context);
    context.createMediaElementSource(player.el).connect(player.gain);
    player.el.muted = false;
  }
  player.gain.gain.value = level;
  const output = soundInput(context, masterOutput(), clip, from, to, project);
  if (output === player.output) return;
  player.gain.disconnect();
  player.gain.connect(output);
  player.output = output;
}

export function silencePlayers(except: ReadonlySet<ItemId> = new Set()): void {
  for (const [id, { el, gain }] of videoPool) {
    if (except.has(id)) continue;
    if (!el.paused) el.pause();
    if (gain) gain.gain.value = 0;
  }
}

/** Lets go of the players of a media, or of all, so that the next frame opens what it should play now. */
export function releasePlayers(media?: MediaId): void {
  for (const [id, player] of [...videoPool])
    if (media === undefined || player.mediaId === media) drop(id, player);
}
