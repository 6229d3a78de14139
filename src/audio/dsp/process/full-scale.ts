/** How loud the loudest sample is, and what is too loud for a file. Long sounds are worked through in pieces. */
import { yieldToEventLoop } from '../../../shell';
import { peakOf } from '../basics/channels';
import type { Channels } from '../types';

/** -0.5 dB: what encoders add to the highest peaks must not clip in players. */
export const SAFE_PEAK = 0.944;

/** Samples between which the page can answer. */
const PIECE = 1 << 21;

async function inPieces(
  ch: Channels,
  work: (piece: Float32Array) => void,
  signal?: AbortSignal,
): Promise<void> {
  for (const channel of ch) {
    for (let from = 0; from < channel.length; from += PIECE) {
      work(channel.subarray(from, from + PIECE));
      await yieldToEventLoop();
      signal?.throwIfAborted();
    }
  }
}

/** As `peakOf`, with pauses in which the page can answer. */
export async function peakInPieces(channels: Channels, signal?: AbortSignal): Promise<number> {
  let peak = 0;
  await inPieces(
    channels,
    (piece) => {
      peak = Math.max(peak, peakOf([piece]));
    },
    signal,
  );
  return peak;
}

/** Turns a sound with peaks above `highest` down, in place, until they are `wanted`. Answers by how much. */
export async function keepBelow(
  ch: readonly Float32Array[],
  { highest = 1, wanted = SAFE_PEAK, signal }: { highest?: number; wanted?: number; signal?: AbortSignal } = {},
): Promise<number> {
  const peak = await peakInPieces(ch, signal);
  if (peak <= highest) return 1;
  const gain = wanted / peak;
  await turnDown(ch, gain, signal);
  return gain;
}

/** In place. */
export async function turnDown(ch: Channels, gain: number, signal?: AbortSignal): Promise<void> {
  await inPieces(
    ch,
    (piece) => {
      for (let i = 0; i < piece.length; i++) piece[i]! *= gain;
    },
    signal,
  );
}
