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

/** From RGBA pixels, row by row. */
export function samplePixels(data: Uint8ClampedArray, width: number, t: number): FrameSample {
  const count = data.length / 4;
  const hist = new Float32Array(3 * BINS);
  const gray = new Uint8Array(count);
  let skin = 0;
  let skinX = 0;
  for (let i = 0; i < count; i++) {
    const r = data[4 * i]!;
    const g = data[4 * i + 1]!;
    const b = data[4 * i + 2]!;
    hist[r >> 5]!++;
    hist[BINS + (g >> 5)]!++;
    hist[2 * BINS + (b >> 5)]!++;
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
    hist: hist.map((pixels) => pixels / count),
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
