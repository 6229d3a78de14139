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

export interface Levels {
  /** Smallest and largest sample, and the sum of the squares. */
  readonly mn: Float32Array;
  readonly mx: Float32Array;
  readonly sq: Float32Array;
}

export interface ChannelPeaks extends Levels {
  readonly groups: Levels;
  /** The blocks from `next` to `end` still wait to be measured. */
  next: number;
  end: number;
  /** Those up to here hold nothing at all; the others that wait were taken from the sound before the edit. */
  blank: number;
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

function blankPeaks(length: number): ChannelPeaks {
  const count = Math.ceil(length / PEAK_BLOCK);
  return { ...levels(count), groups: levels(Math.ceil(count / GROUP)), next: 0, end: count, blank: count };
}

/** The channel's levels, as far as they are known. */
export function peaksOf(channel: Float32Array): ChannelPeaks {
  let peaks = known.get(channel);
  if (!peaks) {
    peaks = blankPeaks(channel.length);
    known.set(channel, peaks);
  }
  return peaks;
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
  peaks.blank = Math.max(peaks.blank, peaks.next);
  groupBlocks(peaks, from, peaks.next);
}

function groupBlocks(peaks: ChannelPeaks, from: number, to: number): void {
  const { groups } = peaks;
  for (let group = Math.floor(from / GROUP); group < Math.ceil(to / GROUP); group++) {
    let low = Number.POSITIVE_INFINITY;
    let high = Number.NEGATIVE_INFINITY;
    let squares = 0;
    const end = Math.min(peaks.mn.length, (group + 1) * GROUP);
    for (let block = group * GROUP; block < end; block++) {
      low = Math.min(low, peaks.mn[block]!);
      high = Math.max(high, peaks.mx[block]!);
      squares += peaks.sq[block]!;
    }
    groups.mn[group] = low;
    groups.mx[group] = high;
    groups.sq[group] = squares;
  }
}

/**
 * Gives the channels after an edit what is known of those before it, where [a, b) was replaced by `n` samples:
 * only what follows `a` is measured anew, or only the replaced part when the length has stayed. Until that is
 * done, the sound after the edit shows by its old levels, moved.
 */
export function carryPeaks(before: Channels, after: Channels, a: number, b: number, n: number): void {
  after.forEach((channel, index) => {
    const source = before[index];
    const old = source && known.get(source);
    if (!source || !old || old.next < old.end || known.has(channel)) return;
    const peaks = blankPeaks(channel.length);
    known.set(channel, peaks);
    const moved = channel.length - source.length;
    const first = Math.floor(a / PEAK_BLOCK);
    const replaced = Math.ceil((a + n) / PEAK_BLOCK);
    copyLevels(peaks, old, 0, 0, first);
    // A replaced part of the same length keeps its old picture until it is measured: it has mostly changed little.
    const shown = n === b - a ? first : replaced;
    if (moved === 0) copyLevels(peaks, old, shown, shown, peaks.mn.length - shown);
    else shiftLevels(peaks, old, shown, moved);
    peaks.next = first;
    peaks.blank = shown;
    peaks.end = moved === 0 ? Math.min(peaks.mn.length, replaced) : peaks.mn.length;
    groupBlocks(peaks, 0, peaks.mn.length);
  });
}

function copyLevels(to: Levels, from: Levels, at: number, start: number, count: number): void {
  to.mn.set(from.mn.subarray(start, start + count), at);
  to.mx.set(from.mx.subarray(start, start + count), at);
  to.sq.set(from.sq.subarray(start, start + count), at);
}

/** Fills the blocks from `first` on with the old blocks under them, which no longer begin at the same samples. */
function shiftLevels(to: Levels, from: Levels, first: number, moved: number): void {
  const last = from.mn.length - 1;
  for (let block = first; block < to.mn.length; block++) {
    const old = Math.min(last, Math.max(0, Math.round(block - moved / PEAK_BLOCK)));
    to.mn[block] = from.mn[old] ?? 0;
    to.mx[block] = from.mx[old] ?? 0;
    to.sq[block] = from.sq[old] ?? 0;
  }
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
  const empty = peaks.next < peaks.blank && first < peaks.blank && last > peaks.next;
  if (empty) return sketch(channel, start, end);
  return readBlocks(peaks, first, last);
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

function readBlocks(peaks: ChannelPeaks, first: number, last: number): PeakStats {
  let min = Number.POSITIVE_INFINITY;
  let max = Number.NEGATIVE_INFINITY;
  let squares = 0;
  const add = (source: Levels, at: number) => {
    if (source.mn[at]! < min) min = source.mn[at]!;
    if (source.mx[at]! > max) max = source.mx[at]!;
    squares += source.sq[at]!;
  };
  let block = first;
  while (block < last) {
    if (block % GROUP === 0 && block + GROUP <= last) {
      add(peaks.groups, block / GROUP);
      block += GROUP;
    } else {
      add(peaks, block++);
    }
  }
  return { min, max, rms: Math.sqrt(squares / ((last - first) * PEAK_BLOCK)) };
}

const SKETCH_RUNS = 4;
const SKETCH_RUN = 32;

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
