/**
 * Items' sound as it plays, part by part: an hour of stereo takes 1.4 GB. What was computed is kept as long as there
 * is room, by exactly the settings that change it.
 */
import { channelBytes, type PlanarAudio } from '../../../audio/dsp';
import { mapAtOnce, oneByOne } from '../../../shell';
import { mediaOf } from '../items';
import { decodeAudioRange } from '../media/sound/sound-range';
import type { ClipSound, ItemPart } from '../operations';
import { itemDur } from '../time';
import type { MediaRecord, VideoDocument } from '../types';
import { VX } from '../vx';
import { isRemade, isRendered, isShaped, shapeSound } from './shape';
import { changesTempo, playedStretch, type Sounding, speedOf } from './tempo';
import { sharedGain } from './voice-level';

/**
 * Timeline seconds that are read, or computed, at a time. Stretched and cleaned sounds are not quite the same on both
 * sides of a join, so those are rare; but cleaning needs ten times the memory of its window.
 */
const PLAIN_WINDOW = 5;
const FILTERED_WINDOW = 30;
const REMADE_WINDOW = 120;
/** Cleaned sound is the same on both sides of a join; stretched sound only nearly, so it changes over at once. */
const SMOOTH_JOIN = 1;
const SHORT_JOIN = 0.02;
/** Windows that are made side by side: each waits for other threads most of the time. */
const AT_ONCE = 4;

interface Kept {
  sound: Promise<PlanarAudio | null>;
  bytes: number;
}

/** Sounds by settings and window, the latest used last. */
interface SoundCache {
  readonly kept: Map<string, Kept>;
  readonly mostBytes: number;
}

const MEGABYTE = 1024 * 1024;
/** To read sound costs little: it is only kept for those who want the same moment again, as stems do. */
const plainSounds: SoundCache = { kept: new Map(), mostBytes: 128 * MEGABYTE };
/** There must be room for the windows of all tracks that play together, or each would be computed again and again. */
const shapedSounds: SoundCache = { kept: new Map(), mostBytes: 384 * MEGABYTE };

export function forgetSounds(): void {
  plainSounds.kept.clear();
  shapedSounds.kept.clear();
}

/** A file of another project may have the same id. */
const fileNumbers = new WeakMap<MediaRecord, number>();
let lastNumber = 0;

function fileNumber(media: MediaRecord): number {
  const number = fileNumbers.get(media) ?? ++lastNumber;
  fileNumbers.set(media, number);
  return number;
}

/** All that changes an item's sound, as text. */
export function soundKey(item: Sounding, media: MediaRecord): string {
  const { in: from, out, afx, eq = 0, comp = 0 } = item;
  const [rev, ramp] = 'rev' in item || 'ramp' in item ? [item.rev ? 'r' : '', item.ramp ?? ''] : ['', ''];
  return JSON.stringify([
    fileNumber(media),
    from.toFixed(4),
    out.toFixed(4),
    speedOf(item),
    rev,
    ramp,
    afx,
    eq,
    comp,
  ]);
}

function keep(
  { kept, mostBytes }: SoundCache,
  key: string,
  make: () => Promise<PlanarAudio | null>,
): Promise<PlanarAudio | null> {
  const known = kept.get(key);
  if (known) {
    kept.delete(key);
    kept.set(key, known);
    return known.sound;
  }
  const added: Kept = { sound: make(), bytes: 0 };
  kept.set(key, added);
  added.sound.then(
    (sound) => {
      added.bytes = sound ? channelBytes(sound.ch) : 0;
      let total = [...kept.values()].reduce((sum, { bytes }) => sum + bytes, 0);
      for (const [oldest, { bytes }] of kept) {
        if (total <= mostBytes || oldest === key) break;
        kept.delete(oldest);
        total -= bytes;
      }
    },
    // The next caller tries again.
    () => kept.delete(key),
  );
  return added.sound;
}

/** Several sounds that are cleaned at a time would fill the memory, and take as long. */
const inTurn = oneByOne();

/** The item's sound between two times counted from its start, computed afresh. */
async function makeSound(
  item: Sounding,
  media: MediaRecord,
  from: number,
  to: number,
): Promise<PlanarAudio | null> {
  const { source: span, play } = playedStretch(item, from, to);
  const source = await decodeAudioRange(media, ...span);
  if (!source?.ch[0]?.length) return null;
  if (!isRendered(item)) return source;
  if (!isRemade(item)) return shapeSound(item, await play(source));
  return inTurn(async () => {
    const isPart = item.afx.enhance && (from > 0 || to < itemDur(item));
    const gain = isPart ? await sharedGain(media, { from: item.in, to: item.out }) : undefined;
    return shapeSound(item, await play(source), gain);
  });
}

interface Windows {
  cache: SoundCache;
  /** Timeline seconds of a window, and by how much each but the first begins earlier. */
  length: number;
  overlap: number;
  count: number;
}

function windowsOf(item: Sounding): Windows {
  const duration = itemDur(item);
  const shaped = isShaped(item);
  const cache = shaped ? shapedSounds : plainSounds;
  const length = !shaped ? PLAIN_WINDOW : isRemade(item) ? REMADE_WINDOW : FILTERED_WINDOW;
  const overlap = !shaped ? 0 : changesTempo(item) ? SHORT_JOIN : SMOOTH_JOIN;
  return { cache, length, overlap, count: Math.max(1, Math.ceil(duration / length - 0.001)) };
}

/**
 * An item's sound as it plays: speed, ramp, reverse, cleaning, EQ. At the source's own rate, which is in the
 * answer; none when there is nothing to hear. Of long items ask only for the part that is needed now: an hour of
 * stereo takes 1.4 GB.
 */
export async function renderClipSound(
  item: Sounding,
  part: ItemPart = { from: 0, to: Number.POSITIVE_INFINITY },
  project: VideoDocument = VX,
): Promise<ClipSound | null> {
  const media = mediaOf(item, project);
  if (!media || media.kind === 'image') return null;
  const duration = itemDur(item);
  const from = Math.max(0, part.from);
  const to = Math.min(duration, part.to);
  if (to <= from) return null;

  const { cache, length, overlap, count } = windowsOf(item);
  const key = soundKey(item, media);
  const first = Math.min(count - 1, Math.floor(from / length));
  const last = Math.min(count - 1, Math.max(first, Math.ceil(to / length) - 1));
  const windows = Array.from({ length: last - first + 1 }, (_, i) => first + i);
  const made = await mapAtOnce(windows, AT_ONCE, async (k) => {
    const start = k === 0 ? 0 : k * length - overlap;
    const end = k === count - 1 ? duration : (k + 1) * length;
    const sound = await keep(cache, `${key}#${k}`, () => makeSound(item, media, start, end));
    return { sound, start };
  });
  const parts = made.filter((part): part is MadePart => part.sound !== null);
  const [only] = parts;
  if (!only) return null;
  const { sr } = only.sound;
  const begin = Math.round(from * sr);
  const size = Math.max(1, Math.round(to * sr) - begin);
  if (parts.length === 1) {
    const at = Math.max(0, begin - Math.round(only.start * sr));
    return { ch: only.sound.ch.map((channel) => channel.subarray(at, at + size)), sr, from };
  }
  return { ch: join(parts, begin, size, Math.round(overlap * sr)), sr, from };
}

interface MadePart {
  sound: PlanarAudio;
  start: number;
}

/** Lays windows over each other; where two overlap, one gives way to the next. */
function join(parts: readonly MadePart[], begin: number, size: number, overlap: number): Float32Array[] {
  const count = Math.max(...parts.map(({ sound }) => sound.ch.length));
  return Array.from({ length: count }, (_, c) => {
    const out = new Float32Array(size);
    for (const [i, { sound, start }] of parts.entries()) {
      const channel = sound.ch[c] ?? sound.ch[0];
      if (!channel) continue;
      const offset = Math.round(start * sound.sr) - begin;
      const fade = i === 0 ? 0 : overlap;
      const end = Math.min(channel.length, size - offset);
      for (let n = Math.max(0, -offset); n < Math.min(fade, end); n++) {
        const at = n + offset;
        out[at] = out[at]! + (channel[n]! - out[at]!) * (n / fade);
      }
      const rest = Math.max(fade, -offset);
      if (rest < end) out.set(channel.subarray(rest, end), rest + offset);
    }
    return out;
  });
}
