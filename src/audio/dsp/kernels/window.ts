/** Long sound is worked through in windows, each with as much around it as the work looks at. */
import type { Channels } from '../types';

/** A part of a recording, with silence where it reaches past either end. */
export interface Excerpt {
  ch: readonly Float32Array[];
  /** The recording's sample that comes first in the arrays. */
  start: number;
}

export function excerpt(ch: Channels, from: number, to: number): Excerpt {
  return {
    ch: ch.map((channel) => {
      const part = new Float32Array(to - from);
      const first = Math.max(0, from);
      if (first < Math.min(to, channel.length)) part.set(channel.subarray(first, to), first - from);
      return part;
    }),
    start: from,
  };
}
