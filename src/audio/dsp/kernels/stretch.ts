/** Tempo without pitch: short pieces of the sound are laid closer together or further apart. */
import { mixToMono } from '../channels';
import { hann } from '../fft';
import type { Channels } from '../types';

/** Faster above 1. */
export function stretch(
  ch: Channels,
  rate: number,
  tempo: number,
  progress?: (fraction: number) => void,
): Float32Array[] {
  const mono = mixToMono(ch);
  const n = mono.length;
  let size = Math.round(rate * 0.04);
  size += size % 2;
  const hop = size / 2;
  const reach = Math.round(rate * 0.012);
  const window = hann(size);
  const length = Math.max(1, Math.round(n / tempo));
  const frames = Math.ceil(length / hop);
  const out = ch.map(() => new Float32Array(length + size));
  let before = 0;
  for (let k = 0; k < frames; k++) {
    const aim = Math.max(0, Math.min(n - size, Math.round(k * hop * tempo)));
    let at = aim;
    if (k > 0) {
      const next = before + hop;
      let best = Number.NEGATIVE_INFINITY;
      for (let c = Math.max(0, aim - reach); c <= Math.min(n - size, aim + reach); c += 2) {
        let score = 0;
        const end = Math.min(size, n - next, n - c);
        for (let i = 0; i < end; i += 4) score += mono[next + i]! * mono[c + i]!;
        if (score > best) {
          best = score;
          at = c;
        }
      }
    }
    for (const [c, x] of ch.entries()) {
      const to = out[c]!;
      for (let i = 0; i < size && at + i < n; i++) {
        to[k * hop + i] = to[k * hop + i]! + x[at + i]! * (k === 0 && i < hop ? 1 : window[i]!);
      }
    }
    before = at;
    if (k % 40 === 0) progress?.(k / frames);
  }
  return out.map((channel) => channel.slice(0, length));
}
