/** Small sums over whole channels. */
import type { Channels } from '../types';

/** The bytes that lists of channels take; missing lists count nothing. */
export function channelBytes(list: readonly (Channels | null | undefined)[] | Channels | null): number {
  let bytes = 0;
  for (const entry of list ?? []) {
    if (entry instanceof Float32Array) bytes += entry.byteLength;
    else for (const channel of entry ?? []) bytes += channel.byteLength;
  }
  return bytes;
}

/** The channel itself when there is only one, else the average of all. */
export function mixToMono(ch: Channels): Float32Array {
  const first = ch[0];
  if (!first || ch.length === 1) return first ?? new Float32Array(0);
  const mono = new Float32Array(first.length);
  const share = 1 / ch.length;
  const second = ch[1]!;
  if (ch.length === 2) {
    for (let i = 0; i < mono.length; i++) mono[i] = (first[i]! + second[i]!) * 0.5;
    return mono;
  }
  for (let i = 0; i < mono.length; i++) {
    let sum = 0;
    for (const channel of ch) sum += channel[i]!;
    mono[i] = sum * share;
  }
  return mono;
}

/**
 * The same sound in `count` channels: the list itself when it has as many, the average of all for one, all that is
 * heard for two. One channel goes to all; more keep their places, and further ones are silent.
 */
export function toChannels(ch: Channels, count: number): Channels {
  if (ch.length === count) return ch;
  if (count === 1) return [mixToMono(ch)];
  if (count === 2 && ch.length > 2) return toStereo(ch);
  const [first] = ch;
  const rest = () => (ch.length === 1 ? first!.slice() : new Float32Array(first!.length));
  return Array.from({ length: count }, (_, i) => ch[i]?.slice() ?? rest());
}

/** The largest absolute sample. */
export function peakOf(ch: Channels): number {
  let peak = 0;
  for (const channel of ch) {
    for (let i = 0; i < channel.length; i++) {
      const size = Math.abs(channel[i]!);
      if (size > peak) peak = size;
    }
  }
  return peak;
}

/** Centre and surround speakers at half their power, on the side where they stand. */
const HALF = Math.SQRT1_2;
const LEFT = [1, 0] as const;
const RIGHT = [0, 1] as const;
const CENTRE = [HALF, HALF] as const;
const BEHIND = [
  [HALF, 0],
  [0, HALF],
] as const;
const BASS = [0, 0] as const;

/** By channel count, in the order in which films have them. */
const SPEAKERS: Readonly<Record<number, readonly (readonly [left: number, right: number])[]>> = {
  3: [LEFT, RIGHT, CENTRE],
  4: [LEFT, RIGHT, ...BEHIND],
  5: [LEFT, RIGHT, CENTRE, ...BEHIND],
  6: [LEFT, RIGHT, CENTRE, BASS, ...BEHIND],
  8: [LEFT, RIGHT, CENTRE, BASS, ...BEHIND, ...BEHIND],
};

/** How much of a channel goes to the left and to the right of a stereo sound. */
function stereoGains(channel: number, channels: number): readonly [left: number, right: number] {
  return SPEAKERS[channels]?.[channel] ?? [LEFT, RIGHT][channel] ?? BASS;
}

/** Film sound in two channels, its dialogue included; one or two channels come back as they are. */
export function toStereo(ch: Channels): Channels {
  if (ch.length <= 2) return ch;
  return [0, 1].map((side) => {
    const out = new Float32Array(ch[0]!.length);
    for (const [c, channel] of ch.entries()) {
      const gain = stereoGains(c, ch.length)[side]!;
      if (gain > 0) for (let i = 0; i < out.length; i++) out[i] = out[i]! + gain * channel[i]!;
    }
    return out;
  });
}
