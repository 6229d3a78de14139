/** Takes the sound in the spectrogram's box out of the clip, turns it down, or keeps nothing else. */
import { buffersOf, clamp, failureCode, isCancel, showToast, withBusy } from '../../../shell';
import type { Channels, FrequencyRange, SampleRange } from '../../dsp';
import { fselOn } from '../clip';
import { drawing, startDrawingWorker } from '../draw/drawing-jobs';
import { BOX_MARGIN, type BoxMode } from '../draw/spectral-box';
import { copyPart } from '../draw/spectrogram';
import { inTurn, replaceRange } from '../edit';
import { undoToastAction } from '../history';
import { render, stopPlayback } from '../operations';
import { A } from '../state';

/** A multiple of the transform's hop, so that the pieces join without a seam. */
const PIECE = 1 << 18;
const MAX_WORKERS = 4;
/** From this length on, in seconds, the work shows. */
const LONG = 60;

const WORDS: Readonly<Record<BoxMode, { label: string; done: string }>> = {
  keep: { label: 'Keep only this sound', done: 'Kept only the selected sound' },
  down: { label: 'Turn down this sound', done: 'Turned down by 12 dB' },
  remove: { label: 'Remove this sound', done: 'Sound removed' },
};

export function editBox(mode: BoxMode): Promise<void> {
  return inTurn(async () => {
    const { ch, sr, sel, fsel, cursor } = A;
    if (!fselOn() || !ch || !sel || !fsel) return;
    stopPlayback(true);
    const range = { a: Math.max(0, sel.a - BOX_MARGIN), b: Math.min(A.len, sel.b + BOX_MARGIN) };
    const work = (progress?: (fraction: number) => void, signal?: AbortSignal) =>
      changeRange(ch, range, { sr, mode, band: fsel, sel }, progress, signal);
    try {
      const isLong = range.b - range.a > LONG * sr;
      const changed = isLong
        ? await withBusy('Editing the sound', (job, signal) => work(job.progress, signal), {
            cancellable: true,
          })
        : await work();
      const { label, done } = WORDS[mode];
      if (!(await replaceRange(ch, range, changed, label, { sel, cursor }))) return;
      render();
      showToast(done, '', undoToastAction);
    } catch (error) {
      if (isCancel(error)) showToast('Cancelled.');
      else showToast(`The sound could not be changed (${failureCode(error)}).`, 'warn');
    }
  });
}

interface Box {
  sr: number;
  mode: BoxMode;
  band: FrequencyRange;
  sel: SampleRange;
}

/** The changed samples of a range, worked out piece by piece by as many workers as are of use. */
async function changeRange(
  ch: Channels,
  range: SampleRange,
  { sel, ...box }: Box,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Channels> {
  const length = range.b - range.a;
  const result = ch.map(() => new Float32Array(length));
  const pieces = Math.ceil(length / PIECE);
  const cores = Math.max(1, (navigator.hardwareConcurrency || 2) - 1);
  const helpers = Array.from(
    { length: clamp(pieces, 1, Math.min(MAX_WORKERS, cores)) - 1 },
    startDrawingWorker,
  );
  let next = 0;
  let done = 0;
  const run = async (worker: typeof drawing) => {
    while (next < pieces) {
      const at = next++ * PIECE;
      const start = range.a + at;
      const size = Math.min(PIECE, length - at);
      const samples = ch.map((channel) => {
        const copy = new Float32Array(size + 2 * BOX_MARGIN);
        copyPart(channel, start - BOX_MARGIN, copy.length, copy, 0);
        return copy;
      });
      const request = { ...box, ch: samples, a: sel.a - start, b: sel.b - start };
      const changed = await worker.run('box', request, { transfer: buffersOf(samples), signal });
      changed.forEach((part, index) => {
        result[index]!.set(part, at);
      });
      progress?.(++done / pieces);
    }
  };
  try {
    await Promise.all([drawing, ...helpers].map(run));
  } finally {
    for (const helper of helpers) helper.end();
  }
  return result;
}
