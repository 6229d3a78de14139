/** Tracks of the multitrack whose sound was changed elsewhere. */

import { type Channels, newChannels, SampleCopier } from '../../../audio/dsp';
import type { MixTrack } from '../../../audio/mix';
import { clamp } from '../../../shell';

type Sound = Pick<MixTrack, 'ch' | 'len' | 'in' | 'out' | 'offset' | 'env' | 'takes'>;
type NewSound = Omit<Sound, 'takes'>;

const lengthOf = (ch: Channels) => ch[0]?.length ?? 0;

/** A channel that only one of the two sounds has is like the last one of the other. */
const channel = (ch: Channels, index: number) => ch[Math.min(index, ch.length - 1)]!;

/**
 * What lies before and after the used part stays, so that the track can still be trimmed the other way. `later` tells by
 * how many samples it begins later than before, having lost its start: it stays in time with the other tracks.
 */
export async function withUsedPart(track: Sound, part: Channels, later = 0): Promise<NewSound> {
  const { ch, len, out: to } = track;
  // All takes of a track begin at one place.
  const shift = Math.max(later, -track.offset, track.takes ? -track.in : -Infinity);
  const from = Math.max(0, track.in + shift);
  const size = lengthOf(part);
  const more = from + size - to;
  const moved = from - track.in - later;
  const copier = new SampleCopier();
  const made = await newChannels(Math.max(ch.length, part.length), len + more);
  for (const [index, target] of made.entries()) {
    const old = channel(ch, index);
    await copier.copy(target, 0, old, 0, from);
    await copier.copy(target, from, channel(part, index));
    await copier.copy(target, from + size, old, to);
  }
  const env = track.env
    ?.filter(([at]) => at + moved < from + size || at >= to)
    .map(([at, db]) => [at + (at >= to ? more : moved), db] as const);
  return {
    ...{ ch: made, len: len + more, in: from, out: from + size },
    ...{ offset: track.offset + shift, env: env ?? null },
  };
}

/** All of it is new. What was trimmed stays so, as far as there is sound; `later` as above. */
export function withWhole(track: Sound, ch: Channels, later = 0): NewSound {
  const len = lengthOf(ch);
  const wasWhole = track.in === 0 && track.out === track.len;
  const start = track.offset - track.in + later;
  const from = clamp(wasWhole ? 0 : track.in - later, Math.max(0, -start), len - 1);
  const to = wasWhole ? len : clamp(track.out - later, from + 1, len);
  const env = track.env?.map(([at, db]) => [at - later, db] as const).filter(([at]) => at >= 0);
  return { ch, len, in: from, out: to, offset: start + from, env: env ?? null };
}
