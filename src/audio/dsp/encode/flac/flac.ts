/** FLAC files: nothing of the sound is lost, at little more than half the size. */
import { buffersOf } from '../../../../shell';
import { excerpt } from '../../kernels/window';
import type { Channels } from '../../types';
import { giveBack } from '../../work/memory';
import { runJob } from '../../work/pool';
import { inWindows, WINDOW } from '../../work/windows';
import { FLAC_BLOCK_SIZE, type FlacBits } from './frames';
import { type FlacTags, flacHeader, noteFrameSizes } from './header';

/** The file, its blocks encoded on all cores. The channels given stay as they are. */
export async function encodeFlacInWorker(
  ch: Channels,
  sampleRate: number,
  bitsPerSample: FlacBits,
  tags: FlacTags = {},
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Blob> {
  const length = ch[0]?.length ?? 0;
  const header = flacHeader(ch.length, sampleRate, bitsPerSample, length, tags);
  const parts: Blob[] = [];
  let smallest = Number.POSITIVE_INFINITY;
  let largest = 0;
  await inWindows(
    length,
    async (from, to, stop) => {
      const sound = excerpt(ch, from, to);
      const { value, spare } = await runJob(
        'flac',
        { ch: sound.ch, sr: sampleRate, bps: bitsPerSample, first: from / FLAC_BLOCK_SIZE },
        { signal: stop, transfer: buffersOf(sound.ch) },
      );
      giveBack(spare);
      parts[from / WINDOW] = value.bytes;
      smallest = Math.min(smallest, value.smallest);
      largest = Math.max(largest, value.largest);
    },
    { progress, signal },
  );
  if (length > 0) noteFrameSizes(header, smallest, largest);
  return new Blob([header, ...parts], { type: 'audio/flac' });
}
