/** Tracks of the multitrack whose sound was changed elsewhere. */

import { type Channels, newChannels, SampleCopier, type SampleRange } from '../../../audio/dsp';
import { partAfter } from '../../../audio/editor';
import {
  type ClipPart,
  clipPart,
  type MixTrack,
  noteClipPart,
  type TrackTake,
  useTake,
} from '../../../audio/mix';
import type { ClipChanges } from '../clip-copies';

type Sound = Pick<MixTrack, 'ch' | 'len' | 'in' | 'out' | 'offset' | 'env'>;

const lengthOf = (ch: Channels) => ch[0]?.length ?? 0;

/** A channel that only one of the two sounds has is like the last one of the other. */
const channel = (ch: Channels, index: number) => ch[Math.min(index, ch.length - 1)]!;

/** With `part` in the place of [a, b). */
async function spliced(ch: Channels, { a, b }: SampleRange, part: Channels): Promise<Channels> {
  const size = lengthOf(part);
  if (a === 0 && b === lengthOf(ch)) return [...part];
  const copier = new SampleCopier();
  const made = await newChannels(Math.max(ch.length, part.length), lengthOf(ch) + size - (b - a));
  for (const [index, target] of made.entries()) {
    const old = channel(ch, index);
    await copier.copy(target, 0, old, 0, a);
    await copier.copy(target, a, channel(part, index));
    await copier.copy(target, a + size, old, b);
  }
  return made;
}

/**
 * A track for which [a, b) of its sound was changed. It goes on with the same of it: an end that wasn't trimmed is now the
 * new one's, and what is left stays in time with the other tracks.
 */
export async function withNewPart(
  track: Sound,
  { a, b }: SampleRange,
  part: Channels,
  changes: ClipChanges | null = null,
): Promise<Sound> {
  const { in: from, out: to, offset } = track;
  const size = lengthOf(part);
  const more = size - (b - a);
  const on = changes?.on ?? ((at) => (at < size ? at : null));
  const left = partAfter(on, { a: from - a, b: Math.min(b, to) - a });

  let start = from;
  let later = 0;
  if (from === a) later = changes?.later ?? 0;
  else if (from >= b) start += more;
  else if (from > a) {
    start = a + (left?.a ?? size);
    if (changes) later = a - from + ((left && changes.back(left.a)) ?? b - a);
  }
  let end = to;
  if (to >= b) end += more;
  else if (to > a) end = left ? a + left.b : a;

  const ch = await spliced(track.ch, { a, b }, part);
  const len = lengthOf(ch);
  // Of a part that was cut out nothing is heard, but the track is still there.
  start = Math.min(start, len - 1);
  const env = track.env?.map(([at, db]) => {
    if (at < a) return [at, db] as const;
    return [at < b ? a + (partAfter(on, { a: at - a, b: b - a })?.a ?? size) : at + more, db] as const;
  });
  return {
    ...{ ch, len, in: start, out: Math.max(start + 1, end), offset: Math.max(0, offset + later) },
    // Of those that meet in one place, the last counts.
    env: env ? [...new Map(env)] : null,
  };
}

/** The same take with silence before it. */
async function delayed({ ch, in: from, out: to }: TrackTake, by: number): Promise<TrackTake> {
  const silence = await newChannels(ch.length, by);
  const moved = await spliced(ch, { a: 0, b: 0 }, silence);
  const part = clipPart(ch);
  noteClipPart(moved, part && { ...part, a: part.a + by, b: part.b + by });
  return { ch: moved, in: from + by, out: to + by };
}

/** Changes a part of a take, whichever is in use. Answers where that lies now. */
export async function changeClip(
  track: MixTrack,
  take: number,
  { a, b, ...clip }: ClipPart,
  ch: Channels,
  changes: ClipChanges | null,
): Promise<ClipPart> {
  const now = { ...track };
  if (take !== track.take) useTake(now, take);
  const start = now.offset - now.in;
  Object.assign(now, await withNewPart(now, { a, b }, ch, changes));
  noteClipPart(now.ch, { ...clip, a, b: a + lengthOf(ch) });
  if (now.takes) {
    // All takes begin at one place of the timeline.
    const late = now.offset - now.in - start;
    if (late > 0) {
      Object.assign(now, await delayed(now, late), { len: now.len + late });
      now.env &&= now.env.map(([at, db]) => [at + late, db] as const);
    } else if (late < 0) {
      now.takes = await Promise.all(now.takes.map((one) => delayed(one, -late)));
    }
  }
  const changed = clipPart(now.ch)!;
  if (take !== track.take) useTake(now, track.take);
  Object.assign(track, now);
  return changed;
}
