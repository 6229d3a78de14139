/** Music steps back while somebody speaks. */
import type { PlanarAudio } from '../../../audio/dsp';
import { clamp, dbToGain, mapAtOnce } from '../../../shell';
import { isVoice, mediaOf } from '../items';
import { decodeAudioRange } from '../media/sound/sound-range';
import { vDuration } from '../time';
import type { AudioPlanEntry, DuckActivity, MediaRecord, SoundItem, VideoDocument } from '../types';
import { VX } from '../vx';
import { audioPlan, clipAudioPlan } from './plans';
import { renderClipSound, soundKey } from './render-clip';
import { isRendered } from './shape';

const RATE = 50;
/** Speech holds the music down a little before it begins and after it ends, in frames. */
const LEAD = 8;
const TRAIL = 25;
/** Frames from full level to fully ducked, and back. */
const DOWN = 8;
const UP = 30;

/** Speech that steps back itself would do so for its own words. */
function voices(project: VideoDocument): AudioPlanEntry[] {
  const spoken = audioPlan(vDuration(project), project).filter(
    ({ it }) => !(it as SoundItem).duck && isVoice(it as SoundItem, project),
  );
  return [...clipAudioPlan(project), ...spoken];
}

/** The level of each 20 ms of a sound; every fourth sample tells enough. */
function levelsOf({ ch, sr }: PlanarAudio): Float32Array {
  const size = Math.round(sr / RATE);
  const count = Math.ceil((ch[0]?.length ?? 0) / size);
  return Float32Array.from({ length: count }, (_, h) => {
    let sum = 0;
    let read = 0;
    for (const channel of ch) {
      const end = Math.min(channel.length, (h + 1) * size);
      for (let i = h * size; i < end; i += 4, read++) sum += channel[i]! * channel[i]!;
    }
    return Math.sqrt(sum / Math.max(1, read));
  });
}

/** Seconds of sound that are read at a time, and how many such parts at once. */
const PART = 30;
const AT_ONCE = 4;

type Levels = Promise<Float32Array>;

/**
 * To read an hour of sound takes a minute, so each part's levels are kept: of plain sounds by their file, whatever is cut
 * out of it; of others by all that shapes them.
 */
const ofFiles = new WeakMap<MediaRecord, Map<number, Levels>>();
const ofShaped = new Map<string, Levels>();
/** Thirty megabytes. */
const MOST_SHAPED = 5000;

export function forgetLevels(): void {
  ofShaped.clear();
}

function keep<K>(known: Map<K, Levels>, key: K, read: () => Promise<PlanarAudio | null>): Levels {
  let levels = known.get(key);
  if (!levels) {
    levels = read().then((sound) => (sound ? levelsOf(sound) : new Float32Array(0)));
    known.set(key, levels);
    levels.catch(() => known.delete(key));
  }
  return levels;
}

interface Part {
  entry: AudioPlanEntry;
  /** Seconds from the item's start to the first level. */
  from: number;
  read(): Levels;
}

function partsOf(entry: AudioPlanEntry, project: VideoDocument): Part[] {
  const { it, dur } = entry;
  const media = mediaOf(it, project);
  if (!media?.hasAudio) return [];
  if (isRendered(it)) {
    const key = soundKey(it, media);
    return Array.from({ length: Math.ceil(dur / PART) }, (_, k) => {
      const part = { from: k * PART, to: Math.min(dur, (k + 1) * PART) };
      return {
        entry,
        from: part.from,
        read() {
          if (ofShaped.size > MOST_SHAPED) ofShaped.clear();
          return keep(ofShaped, `${key}#${k}`, () => renderClipSound(it, part, project));
        },
      };
    });
  }
  const known = ofFiles.get(media) ?? new Map<number, Levels>();
  ofFiles.set(media, known);
  const first = Math.floor(it.in / PART);
  return Array.from({ length: Math.ceil(it.out / PART) - first }, (_, i) => {
    const start = (first + i) * PART;
    const end = Math.min(media.duration, start + PART);
    return {
      entry,
      from: start - it.in,
      read: () => keep(known, start, () => decodeAudioRange(media, start, end)),
    };
  });
}

interface Listening {
  /** Timeline seconds: only what is heard between them is listened to. */
  from?: number;
  to?: number;
  atOnce?: number;
}

/** When somebody speaks in the project. `onProgress` may throw to stop the work. */
export async function duckEnvelope(
  project: VideoDocument = VX,
  onProgress: (fraction: number) => void = () => {},
  { from = 0, to = Infinity, atOnce = AT_ONCE }: Listening = {},
): Promise<DuckActivity> {
  const level = new Float32Array(Math.ceil(vDuration(project) * RATE) + 2);
  const parts = voices(project)
    .flatMap((entry) => partsOf(entry, project))
    .filter((part) => {
      const start = part.entry.start + part.from;
      return start < to && start + PART > from;
    });
  let done = 0;
  await mapAtOnce(parts, atOnce, async ({ entry, from: begin, read }) => {
    for (const [h, heard] of (await read()).entries()) {
      const t = begin + h / RATE;
      const frame = Math.round((entry.start + t) * RATE);
      if (t < 0 || t >= entry.dur || frame >= level.length) continue;
      level[frame] = Math.max(level[frame]!, heard * entry.g(t));
    }
    onProgress(++done / parts.length);
  });
  return { rate: RATE, act: activeFrames(level) };
}

/** What stands out from the room's own noise is speech. */
export function activeFrames(level: Float32Array): Uint8Array {
  const heard = level.filter((value) => value > 1e-5).sort();
  const quantile = (part: number) => heard[Math.floor(heard.length * part)] ?? 0;
  const threshold = Math.max(
    dbToGain(-46),
    Math.min(quantile(0.15) * dbToGain(9), quantile(0.9) * dbToGain(-6)),
  );
  const act = new Uint8Array(level.length);
  for (const [frame, value] of level.entries()) {
    if (value > threshold) act.fill(1, Math.max(0, frame - LEAD), frame + TRAIL + 1);
  }
  return act;
}

/** By how far the sound steps back: a mix is made in many stretches. */
const gainsOf = new WeakMap<DuckActivity, Map<number, Float32Array>>();

function duckGains(activity: DuckActivity, depth: number): Float32Array {
  const known = gainsOf.get(activity) ?? new Map<number, Float32Array>();
  gainsOf.set(activity, known);
  let gains = known.get(depth);
  if (!gains) {
    let db = 0;
    gains = Float32Array.from(activity.act, (speaks) => {
      db = speaks ? Math.max(-depth, db - depth / DOWN) : Math.min(0, db + depth / UP);
      return dbToGain(db);
    });
    known.set(depth, gains);
  }
  return gains;
}

/** How far a sound steps back at each timeline time; none when nobody speaks. */
export function duckGain(
  activity: DuckActivity | null,
  { duckDb }: Pick<SoundItem, 'duckDb'>,
): ((t: number) => number) | null {
  if (!activity) return null;
  const gains = duckGains(activity, duckDb || 12);
  return (t) => gains[clamp(Math.floor(t * activity.rate), 0, gains.length - 1)] ?? 1;
}
