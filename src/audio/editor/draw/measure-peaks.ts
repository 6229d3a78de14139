/** Has the levels of the open clip measured: short ones at once, long ones in a worker while a sketch shows. */
import { buffersOf, yieldToEventLoop } from '../../../shell';
import type { Channels } from '../../dsp';
import { changeOf } from '../clip';
import { drawing } from './drawing-jobs';
import {
  addBlocks,
  type ChannelPeaks,
  carryPeaks,
  endOfUnknown,
  measureBlocks,
  PEAK_BLOCK,
  peaksOf,
  takeOverBlocks,
} from './peaks';

/** So many samples take a few milliseconds. */
const AT_ONCE = 1 << 21;
/** What the worker gets at a time; whole blocks. */
const PIECE = 1 << 18;
const REDRAW_MS = 100;

const busy = new WeakSet<Float32Array>();
/** The clip that shows; held loosely, so that a closed one leaves memory. */
let wanted: WeakRef<Channels> | null = null;

const isKnown = ({ next, mn }: ChannelPeaks) => next === mn.length;

/** Called with every drawing; `redraw` runs now and then until all is known. */
export function measurePeaks(ch: Channels, redraw: () => void): void {
  if (wanted?.deref() !== ch) {
    wanted = new WeakRef(ch);
    const change = changeOf(ch);
    const from = change?.from.deref();
    if (change && from) carryPeaks(from, ch, change.a, change.b, change.n);
  }
  const open = ch.filter((channel) => !isKnown(peaksOf(channel)) && !busy.has(channel));
  const isShort = open.reduce((sum, channel) => sum + channel.length, 0) <= AT_ONCE;
  for (const channel of open) {
    const peaks = peaksOf(channel);
    if (isShort) addBlocks(peaks, measureBlocks(channel.subarray(peaks.next * PEAK_BLOCK)));
    else void measure(channel, peaks, redraw);
  }
}

async function measure(channel: Float32Array, peaks: ChannelPeaks, redraw: () => void): Promise<void> {
  busy.add(channel);
  // The drawing that asked for it comes first.
  await yieldToEventLoop();
  let buffer: Float32Array = new Float32Array(PIECE);
  let drawn = performance.now();
  while (!isKnown(peaks) && wanted?.deref()?.includes(channel)) {
    if (takeOverBlocks(peaks)) {
      await yieldToEventLoop();
      continue;
    }
    const end = endOfUnknown(peaks) * PEAK_BLOCK;
    const piece = channel.subarray(peaks.next * PEAK_BLOCK, end).subarray(0, PIECE);
    buffer.set(piece);
    try {
      const input = { samples: buffer, length: piece.length };
      const answer = await drawing.run('peaks', input, { transfer: buffersOf([buffer]) });
      buffer = answer.samples;
      addBlocks(peaks, answer.levels);
    } catch {
      // Without a worker the page measures by itself, giving way after each piece.
      if (buffer.length === 0) buffer = new Float32Array(PIECE);
      addBlocks(peaks, measureBlocks(piece));
      await yieldToEventLoop();
    }
    if (performance.now() - drawn > REDRAW_MS) {
      drawn = performance.now();
      redraw();
    }
  }
  busy.delete(channel);
  redraw();
}
