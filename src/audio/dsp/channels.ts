/** Small sums over whole channels. */
import type { Channels } from './types';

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
 * The same sound in `count` channels: the list itself when it has as many, the average of all for one, else
 * copies of the channels there are, the last one filling what is missing.
 */
export function toChannels(ch: Channels, count: number): Channels {
  if (ch.length === count) return ch;
  if (count === 1) return [mixToMono(ch)];
  return Array.from({ length: count }, (_, i) => ch[Math.min(i, ch.length - 1)]!.slice());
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
