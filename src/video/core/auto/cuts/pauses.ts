/** Cutting the silence between words out of main-track clips. */
import { applyCutPlan, type CutPlan } from '../../edit/cut-plan';
import { itemStart, mediaOf, soundsBack } from '../../items';
import { renderClipSound, soundKey } from '../../sound/render-clip';
import { itemDur, v1Starts } from '../../time';
import type { ItemId, MainClip, SoundItem, TimelineClip, VideoDocument } from '../../types';
import { VX } from '../../vx';
import { frameLevels, type PauseRange, quietRanges, SILENT_DB } from './speech-levels';

const FPS = 100;
/** Sound is read in parts: an hour of stereo takes 1.4 GB. They join on whole frames at every common rate. */
const PART_SECONDS = 30;

/** The level of each hundredth of a second, by the clip's sound: what is asked again needn't be read again. */
const known = new Map<string, Promise<Float32Array>>();
const MOST_KNOWN = 50;

interface Heard {
  item: MainClip | SoundItem;
  /** Seconds from the clip's start to its own. */
  late: number;
}

/** What is heard of a clip: its own sound, and what has come back for that. */
function heardOf(clip: MainClip, project: VideoDocument): Heard[] {
  const own = { item: clip, late: 0 };
  const back = soundsBack(clip, project).filter(({ volume }) => volume > 0);
  if (back.length === 0) return [own];
  const start = itemStart('v1', clip, project);
  return [...(clip.mute ? [] : [own]), ...back.map((item) => ({ item, late: item.start - start }))];
}

async function readLevels(
  heard: readonly Heard[],
  length: number,
  project: VideoDocument,
): Promise<Float32Array> {
  const levels = new Float32Array(Math.ceil(length * FPS) + 1).fill(SILENT_DB);
  let end = 0;
  for (const { item, late } of heard) {
    const last = Math.min(itemDur(item), length - late);
    for (let from = Math.max(0, -late); from < last; from += PART_SECONDS) {
      const sound = await renderClipSound(item, { from, to: Math.min(last, from + PART_SECONDS) }, project);
      if (!sound) break;
      const at = Math.round((late + from) * FPS);
      const part = frameLevels(sound.ch, sound.sr, FPS).subarray(0, levels.length - at);
      for (const [i, level] of part.entries()) levels[at + i] = Math.max(levels[at + i]!, level);
      end = Math.max(end, at + part.length);
    }
  }
  return levels.subarray(0, end);
}

/** The level of each hundredth of a second of a clip as it plays, in decibels. */
export async function levelsOf(clip: MainClip, project: VideoDocument = VX): Promise<Float32Array> {
  const heard = heardOf(clip, project).filter(({ item }) => mediaOf(item, project));
  const length = itemDur(clip);
  const sounds = heard.map(({ item, late }) => [late.toFixed(3), soundKey(item, mediaOf(item, project)!)]);
  const key = `${length.toFixed(3)} ${sounds.join()}`;
  let levels = known.get(key);
  if (!levels) {
    if (known.size >= MOST_KNOWN) known.clear();
    levels = readLevels(heard, length, project);
    known.set(key, levels);
    levels.catch(() => known.delete(key));
  }
  return levels;
}

export function forgetLevels(): void {
  known.clear();
}

/** The pauses of a clip, in seconds from its start on the timeline. */
export async function pauseRanges(
  clip: MainClip,
  minPause: number,
  pad: number,
  project: VideoDocument = VX,
): Promise<PauseRange[]> {
  const levels = await levelsOf(clip, project);
  const length = itemDur(clip);
  // The last frame may be cut short by rounding; what is left of it belongs to the pause.
  return quietRanges(levels, FPS, length, minPause, pad).map(([from, to]) => [from, Math.min(to, length)]);
}

/** Ramped and reversed clips are left whole, since their cuts would lie elsewhere in the source. */
export const canBeCut = ({ ramp, rev }: TimelineClip) => !ramp && !rev;

export interface PausesFound {
  count: number;
  /** Seconds. */
  total: number;
}

/** Cuts the pauses out of these clips, or only counts them. Takes no undo step. */
export async function applyPauseCuts(
  clips: readonly MainClip[],
  minPause: number,
  pad: number,
  dryRun = false,
  project: VideoDocument = VX,
): Promise<PausesFound> {
  const found = new Map<ItemId, PauseRange[]>();
  for (const clip of clips) {
    if (canBeCut(clip)) found.set(clip.id, await pauseRanges(clip, minPause, pad, project));
  }
  // The track may have changed while the sound was read.
  const starts = v1Starts(project);
  const plans = project.v1
    .map((it, i): CutPlan => ({ it, start: starts[i] ?? 0, r: found.get(it.id) ?? [] }))
    .filter(({ r }) => r.length > 0);
  const ranges = plans.flatMap(({ r }) => r);
  const total = ranges.reduce((sum, [from, to]) => sum + to - from, 0);
  // Where clips overlap in a transition, less goes than the pauses add up to.
  const removed = dryRun || ranges.length === 0 ? total : applyCutPlan(plans, project);
  return { count: ranges.length, total: removed };
}
