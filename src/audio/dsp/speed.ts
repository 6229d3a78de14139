/** The same sound at another rate, or played faster or slower. */
import { yieldToEventLoop } from '../../shell';
import { sincResample } from './sinc';
import type { Channels } from './types';

async function read(ch: Channels, step: number, length: number): Promise<Channels> {
  const out: Float32Array[] = [];
  for (const channel of ch) {
    await yieldToEventLoop();
    out.push(sincResample(channel, step, Math.max(1, length)));
  }
  return out;
}

/** The same list when the rates are alike, else new channels of the same duration. */
export async function resample(ch: Channels, from: number, to: number): Promise<Channels> {
  if (from === to) return ch;
  return read(ch, from / to, Math.round(((ch[0]?.length ?? 0) * to) / from));
}

/** Played `speed` times as fast, the pitch following. A given length cuts the end or adds silence. */
export function changeSpeed(ch: Channels, _sr: number, speed: number, outLength?: number): Promise<Channels> {
  return read(ch, speed, outLength ?? Math.round((ch[0]?.length ?? 0) / speed));
}
