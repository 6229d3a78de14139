/** Long sound is worked through in windows, each with as much around it as the work looks at. */
import type { Channels } from '../types';
import { borrow } from '../work/memory';

/** A part of a recording, with silence where it reaches past either end. */
export interface Excerpt {
  ch: readonly Float32Array[];
  /** The recording's sample that comes first in the arrays. */
  start: number;
}

export function excerpt(ch: Channels, from: number, to: number): Excerpt {
  return {
    ch: ch.map((channel) => {
      const part = borrow(to - from);
      const first = Math.min(to, Math.max(0, from));
      const last = Math.max(first, Math.min(to, channel.length));
      part.fill(0, 0, first - from);
      part.set(channel.subarray(first, last), first - from);
      part.fill(0, last - from);
      return part;
    }),
    start: from,
  };
}
