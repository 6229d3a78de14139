/** Tracks of the multitrack whose sound was changed elsewhere. */

import { type Channels, newChannels, SampleCopier } from '../../../audio/dsp';
import type { MixTrack } from '../../../audio/mix';

type Sound = Pick<MixTrack, 'ch' | 'len' | 'in' | 'out' | 'env'>;

const lengthOf = (ch: Channels) => ch[0]?.length ?? 0;

/** A channel that only one of the two sounds has is like the last one of the other. */
const channel = (ch: Channels, index: number) => ch[Math.min(index, ch.length - 1)]!;

/** What lies before and after the used part stays, so that the track can still be trimmed the other way. */
export async function withUsedPart(track: Sound, part: Channels): Promise<Sound> {
  const { ch, len, in: from, out: to } = track;
  const size = lengthOf(part);
  const more = size - (to - from);
  const copier = new SampleCopier();
  const made = await newChannels(Math.max(ch.length, part.length), len + more);
  for (const [index, target] of made.entries()) {
    const old = channel(ch, index);
    await copier.copy(target, 0, old, 0, from);
    await copier.copy(target, from, channel(part, index));
    await copier.copy(target, from + size, old, to);
  }
  const env = track.env
    ?.filter(([at]) => at < from + size || at >= to)
    .map(([at, db]) => [at >= to ? at + more : at, db] as const);
  return { ch: made, len: len + more, in: from, out: from + size, env: env ?? null };
}

/** All of it is new. What was trimmed stays so, as far as there is sound. */
export function withWhole(track: Sound, ch: Channels): Sound {
  const len = lengthOf(ch);
  const wasWhole = track.in === 0 && track.out === track.len;
  if (wasWhole) return { ch, len, in: 0, out: len, env: track.env };
  return { ch, len, in: Math.min(track.in, len - 1), out: Math.min(track.out, len), env: track.env };
}
