/** What a small picture tells: its colours, its brightness, and where skin shows. */
import { greyOf } from '../../../../shell';

export interface FrameSample {
  /** Source seconds. */
  t: number;
  /** When the frame that shows then has begun, where that is known. */
  shown?: number;
  /** Eight steps each of red, green and blue, as fractions of the pixels. */
  hist: Float32Array;
  /** The brightness of each pixel. */
  gray: Uint8Array;
  /** Where skin lies across the picture, 0 to 1, and how much of the picture it is. */
  skinX: number;
  skinM: number;
}

const BINS = 8;
const BIN = 256 / BINS;

/**
 * What each step gets of the pixels of each value. A value between the middles of two steps counts for both: an even picture
 * that changes by a hair would else have wholly other colours.
 */
function stepsOf(counts: Uint32Array, pixels: number): Float32Array {
  const hist = new Float32Array(3 * BINS);
  for (const [i, count] of counts.entries()) {
    if (count === 0) continue;
    const first = i - (i % 256);
    const place = Math.min(BINS - 1, Math.max(0, (i - first + 0.5) / BIN - 0.5));
    const step = (first / 256) * BINS + Math.floor(place);
    const part = place % 1;
    hist[step]! += ((1 - part) * count) / pixels;
    if (part > 0) hist[step + 1]! += (part * count) / pixels;
  }
  return hist;
}

/** From RGBA pixels, row by row. */
export function samplePixels(data: Uint8ClampedArray, width: number, t: number): FrameSample {
  const count = data.length / 4;
  const counts = new Uint32Array(3 * 256);
  const gray = new Uint8Array(count);
  let skin = 0;
  let skinX = 0;
  for (let i = 0; i < count; i++) {
    const r = data[4 * i]!;
    const g = data[4 * i + 1]!;
    const b = data[4 * i + 2]!;
    counts[r]!++;
    counts[256 + g]!++;
    counts[512 + b]!++;
    const y = greyOf(r, g, b);
    gray[i] = y;
    // Skin of every tone has much the same colour; only its brightness differs.
    const blue = 128 - 0.168736 * r - 0.331264 * g + 0.5 * b;
    const red = 128 + 0.5 * r - 0.418688 * g - 0.081312 * b;
    if (y > 45 && blue > 77 && blue < 127 && red > 135 && red < 172) {
      skin++;
      skinX += i % width;
    }
  }
  return {
    t,
    hist: stepsOf(counts, count),
    gray,
    skinX: skin > 0 ? skinX / skin / width : 0.5,
    skinM: skin / count,
  };
}

/** How much the colours of two pictures differ, 0 for the same to 2 for none in common. */
export function histDistance(a: ArrayLike<number>, b: ArrayLike<number>): number {
  let sum = 0;
  for (let i = 0; i < a.length; i++) sum += Math.abs(a[i]! - b[i]!);
  return sum / 3;
}

/** A pixel that changes by more than this is moving. */
const MOVES = 24;

export interface Motion {
  /** Mean change of brightness, 0 to 1. */
  motion: number;
  motX: number;
  motM: number;
}

export function motionBetween(before: Uint8Array, now: Uint8Array, width: number): Motion {
  let sum = 0;
  let moving = 0;
  let x = 0;
  for (let i = 0; i < now.length; i++) {
    const change = Math.abs(now[i]! - before[i]!);
    sum += change;
    if (change <= MOVES) continue;
    moving++;
    x += i % width;
  }
  return {
    motion: sum / now.length / 255,
    motX: moving > 0 ? x / moving / width : 0.5,
    motM: moving / now.length,
  };
}
