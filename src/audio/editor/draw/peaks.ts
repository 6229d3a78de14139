/**
 * The levels of a clip's samples, block by block, so that an hour draws as fast as a second. They belong to the
 * channel's array, which never changes, so an undone edit finds its old ones again.
 */
import type { Channels } from '../../dsp';

/** Samples per block. */
export const PEAK_BLOCK = 256;
/** Blocks per group, the coarser level that clips of hours are drawn from. */
const GROUP = 64;
/** A range shorter than this is read sample by sample. */
const SHORT = 2 * PEAK_BLOCK;
/** Blocks that are copied at a time: their fresh memory takes the machine some milliseconds. */
const COPIED = 1 << 15;

export interface Levels {
  /** Smallest and largest sample, and the sum of the squares. */
  readonly mn: Float32Array;
  readonly mx: Float32Array;
  readonly sq: Float32Array;
}

export interface ChannelPeaks extends Levels {
  readonly groups: Levels;
  /** So many blocks are known; the rest follows in order. */
  next: number;
  /** What the rest was before the last edit, until all is known. */
  before: Before | null;
}

interface Before {
  readonly peaks: ChannelPeaks;
  /** The edit replaced the blocks from `first` to `last`. */
  readonly first: number;
  readonly last: number;
  /** By how many blocks it moved those behind, nearly. */
  readonly moved: number;
  readonly sameLength: boolean;
  /** Whether the levels of before were all known, so that they may be taken over. */
  readonly isWhole: boolean;
}

export interface PeakStats {
  min: number;
  max: number;
  rms: number;
}

const known = new WeakMap<Float32Array, ChannelPeaks>();

function levels(count: number): Levels {
  return { mn: new Float32Array(count), mx: new Float32Array(count), sq: new Float32Array(count) };
}

function newPeaks(channel: Float32Array, before: Before | null): ChannelPeaks {
  const count = Math.ceil(channel.length / PEAK_BLOCK);
  const peaks = { ...levels(count), groups: levels(Math.ceil(count / GROUP)), next: 0, before };
  known.set(channel, peaks);
  return peaks;
}

/** The channel's levels, as far as they are known. */
export function peaksOf(channel: Float32Array): ChannelPeaks {
  return known.get(channel) ?? newPeaks(channel, null);
}

/** Measures the blocks of these samples; the last may be shorter. */
export function measureBlocks(samples: Float32Array): Levels {
  const found = levels(Math.ceil(samples.length / PEAK_BLOCK));
  for (let block = 0; block < found.mn.length; block++) {
    const start = block * PEAK_BLOCK;
    const end = Math.min(samples.length, start + PEAK_BLOCK);
    // Two sums side by side: a single one would wait for itself at every sample.
    let lowA = samples[start]!;
    let highA = lowA;
    let lowB = lowA;
    let highB = lowA;
    let squaresA = 0;
    let squaresB = 0;
    let i = start;
    for (; i + 1 < end; i += 2) {
      const a = samples[i]!;
      const b = samples[i + 1]!;
      if (a < lowA) lowA = a;
      else if (a > highA) highA = a;
      if (b < lowB) lowB = b;
      else if (b > highB) highB = b;
      squaresA += a * a;
      squaresB += b * b;
    }
    if (i < end) {
      const a = samples[i]!;
      if (a < lowA) lowA = a;
      else if (a > highA) highA = a;
      squaresA += a * a;
    }
    found.mn[block] = Math.min(lowA, lowB);
    found.mx[block] = Math.max(highA, highB);
    found.sq[block] = squaresA + squaresB;
  }
  return found;
}

/** Takes in the next blocks, in the order in which they lie. */
export function addBlocks(peaks: ChannelPeaks, found: Levels): void {
  const from = peaks.next;
  peaks.mn.set(found.mn, from);
  peaks.mx.set(found.mx, from);
  peaks.sq.set(found.sq, from);
  peaks.next = from + found.mn.length;
  if (peaks.next === peaks.mn.length) peaks.before = null;
  const { groups, mn, mx, sq } = peaks;
  for (let group = Math.floor(from / GROUP); group * GROUP < peaks.next; group++) {
    let low = Number.POSITIVE_INFINITY;
    let high = Number.NEGATIVE_INFINITY;
    let squares = 0;
    const end = Math.min(mn.length, (group + 1) * GROUP);
    for (let block = group * GROUP; block < end; block++) {
      if (mn[block]! < low) low = mn[block]!;
      if (mx[block]! > high) high = mx[block]!;
      squares += sq[block]!;
    }
    groups.mn[group] = low;
    groups.mx[group] = high;
    groups.sq[group] = squares;
  }
}

/**
 * Tells how channels came from others: [a, b) was replaced by `n` samples. What the edit left alone is then taken
 * over instead of measured, and until the rest is measured, the sound shows by its levels of before.
 */
export function carryPeaks(from: Channels, to: Channels, a: number, b: number, n: number): void {
  to.forEach((channel, index) => {
    const source = from[index];
    const peaks = source && known.get(source);
    if (!source || !peaks || known.has(channel)) return;
    newPeaks(channel, {
      peaks,
      first: Math.floor(a / PEAK_BLOCK),
      last: Math.ceil((a + n) / PEAK_BLOCK),
      moved: Math.round((channel.length - source.length) / PEAK_BLOCK),
      sameLength: n === b - a,
      isWhole: peaks.next === peaks.mn.length,
    });
  });
}

/** Takes over some of the blocks that the edit left alone; answers false when the next one must be measured. */
export function takeOverBlocks(peaks: ChannelPeaks): boolean {
  const { before, next } = peaks;
  if (!before?.isWhole) return false;
  let end = next;
  if (next < before.first) end = before.first;
  else if (before.sameLength && next >= before.last) end = peaks.mn.length;
  if (end <= next) return false;
  const to = Math.min(end, next + COPIED);
  const { mn, mx, sq } = before.peaks;
  addBlocks(peaks, { mn: mn.subarray(next, to), mx: mx.subarray(next, to), sq: sq.subarray(next, to) });
  return true;
}

/** Up to which block the levels must be measured from here on. */
export function endOfUnknown({ before, next, mn }: ChannelPeaks): number {
  return before?.isWhole && before.sameLength && next < before.last
    ? Math.min(before.last, mn.length)
    : mn.length;
}

/** Minimum, maximum and RMS of a range of samples; none when the range is empty within the channel. */
export function peakStats(channel: Float32Array, from: number, to: number): PeakStats | null {
  const start = Math.max(0, Math.floor(from));
  const end = Math.min(channel.length, Math.floor(to));
  if (end <= start) return null;
  const peaks = known.get(channel);
  if (end - start < SHORT || !peaks) return readSamples(channel, start, end);
  const first = Math.floor(start / PEAK_BLOCK);
  const last = Math.ceil(end / PEAK_BLOCK);
  const sum: Sum = { min: Number.POSITIVE_INFINITY, max: Number.NEGATIVE_INFINITY, squares: 0 };
  if (!collect(peaks, first, last, sum)) return sketch(channel, start, end);
  return { min: sum.min, max: sum.max, rms: Math.sqrt(sum.squares / ((last - first) * PEAK_BLOCK)) };
}

interface Sum {
  min: number;
  max: number;
  squares: number;
}

/** Adds up blocks, unknown ones by what they were before the edit; answers false when some were not there. */
function collect(peaks: ChannelPeaks, first: number, last: number, sum: Sum): boolean {
  const { before, next } = peaks;
  const own = Math.min(last, next);
  for (let block = first; block < own; ) {
    const isGroup = block % GROUP === 0 && block + GROUP <= own;
    const source = isGroup ? peaks.groups : peaks;
    const at = isGroup ? block / GROUP : block;
    if (source.mn[at]! < sum.min) sum.min = source.mn[at]!;
    if (source.mx[at]! > sum.max) sum.max = source.mx[at]!;
    sum.squares += source.sq[at]!;
    block += isGroup ? GROUP : 1;
  }
  const rest = Math.max(first, next);
  if (rest >= last) return true;
  if (!before) return false;
  const untouched = before.sameLength ? before.last : before.first;
  const old = (from: number, to: number, moved: number) => {
    const end = Math.min(before.peaks.mn.length, to - moved);
    return from >= to || collect(before.peaks, Math.min(end - 1, from - moved), end, sum);
  };
  if (!before.sameLength && rest < before.last && last > before.first) return false;
  return old(rest, Math.min(last, untouched), 0) && old(Math.max(rest, before.last), last, before.moved);
}

function readSamples(channel: Float32Array, start: number, end: number): PeakStats {
  let min = channel[start]!;
  let max = min;
  let squares = 0;
  for (let i = start; i < end; i++) {
    const value = channel[i]!;
    if (value < min) min = value;
    else if (value > max) max = value;
    squares += value * value;
  }
  return { min, max, rms: Math.sqrt(squares / (end - start)) };
}

const SKETCH_RUNS = 4;
const SKETCH_RUN = 16;

/** A first impression of a long range that nobody has measured yet, from a few short runs of its samples. */
function sketch(channel: Float32Array, start: number, end: number): PeakStats {
  const step = (end - start) / SKETCH_RUNS;
  if (step <= 2 * SKETCH_RUN) return readSamples(channel, start, end);
  let min = Number.POSITIVE_INFINITY;
  let max = Number.NEGATIVE_INFINITY;
  let squares = 0;
  for (let run = 0; run < SKETCH_RUNS; run++) {
    const from = Math.floor(start + run * step);
    const found = readSamples(channel, from, from + SKETCH_RUN);
    min = Math.min(min, found.min);
    max = Math.max(max, found.max);
    squares += found.rms ** 2;
  }
  return { min, max, rms: Math.sqrt(squares / SKETCH_RUNS) };
}
