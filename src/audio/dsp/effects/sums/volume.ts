/** Louder, quieter, faded, and never over the ceiling. */
import { dbToGain } from '../../../../shell';
import { fadeShape } from '../../basics/fades';
import { measureLufs } from '../../basics/loudness';
import { normalizeLoudness } from '../../kernels/limiter';
import { num } from '../params';
import type { Done, Passage, Work } from './types';

function scale(ch: readonly Float32Array[], factor: number): void {
  for (const channel of ch) {
    for (let i = 0; i < channel.length; i++) channel[i] = channel[i]! * factor;
  }
}

export function gain({ ch, values }: Passage): void {
  scale(ch, num(values['gain']));
}

const SILENT = 'This part is silent';
/** Where the limiter took more than this, in LU, the loudness that was asked for isn't reached. */
const NOTICED = 0.5;

export function loud({ ch, sr, values }: Work): Done {
  const target = num(values['target']);
  const msg = `Loudness set to ${target} LUFS`;
  if (values['limit']) {
    const even = normalizeLoudness(ch, sr, target);
    if (!even) return { ch: null, msg: SILENT };
    const reached = measureLufs(even, sr);
    if (reached > target - NOTICED) return { ch: even, msg };
    return { ch: even, msg: `Loudness set to ${reached.toFixed(1)} LUFS, as loud as its peaks allow` };
  }
  const now = measureLufs(ch, sr);
  if (!Number.isFinite(now)) return { ch: null, msg: SILENT };
  scale(ch, dbToGain(target - now));
  return { ch, msg };
}

export function fade({ ch, values, start, length }: Passage, rising: boolean): void {
  const curve = String(values['curve']);
  for (let i = 0; i < (ch[0]?.length ?? 0); i++) {
    const along = length > 1 ? (start + i) / (length - 1) : 1;
    const level = fadeShape(rising ? along : 1 - along, curve);
    for (const channel of ch) channel[i] = channel[i]! * level;
  }
}

/** How far ahead the limiter looks, in seconds. */
export const LIMIT_AHEAD = 0.005;
const ATTACK = 0.001;
const RELEASE = 0.08;

/** Pushes the sound and turns it down ahead of each peak that would pass the ceiling. */
export function limit({ ch, sr, values }: Passage): void {
  const drive = dbToGain(num(values['gain']));
  const ceiling = dbToGain(num(values['ceil']));
  const ahead = Math.round(LIMIT_AHEAD * sr);
  const attack = Math.exp(-1 / (ATTACK * sr));
  const release = Math.exp(-1 / (RELEASE * sr));
  const length = ch[0]?.length ?? 0;
  const sizeAt = (i: number) => {
    let size = 0;
    for (const channel of ch) size = Math.max(size, Math.abs(channel[i]!));
    return size * drive;
  };

  // The loudest sample of the window ahead stands first: places whose sizes fall, in a ring.
  const ring = ahead + 2;
  const places = new Int32Array(ring);
  const sizes = new Float64Array(ring);
  let first = 0;
  let count = 0;
  let entered = 0;
  let level = 1;
  for (let i = 0; i < length; i++) {
    for (const end = Math.min(length, i + ahead + 1); entered < end; entered++) {
      const size = sizeAt(entered);
      while (count > 0 && sizes[(first + count - 1) % ring]! <= size) count--;
      const at = (first + count++) % ring;
      places[at] = entered;
      sizes[at] = size;
    }
    if (places[first]! < i) {
      first = (first + 1) % ring;
      count--;
    }
    const needed = Math.min(1, ceiling / Math.max(1e-9, sizes[first]!));
    level = needed + (needed < level ? attack : release) * (level - needed);
    // The peak itself is never let through, however short the time was to turn down.
    level = Math.min(level, ceiling / Math.max(1e-9, sizeAt(i)));
    for (const channel of ch) channel[i] = channel[i]! * drive * level;
  }
}
