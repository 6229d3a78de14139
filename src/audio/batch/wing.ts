/** Batch processing: the same clean-up for many files, saved in one format. */
import { drawView, publish, type Wing } from '../../shell';
import { aacEncoderAvailable } from '../dsp';
import { batchView } from './batch-view';
import { batchChoice } from './state';
import { bxStep } from './steps';

export { addBatchFiles, workOnEachFile } from './files';

export function install(): void {
  publish('__velmoranAudio', { bxStep });
}

export const views: Wing['views'] = {
  batch: {
    markup: batchView,
    async enter() {
      batchChoice.hasAac = await aacEncoderAvailable();
      drawView('batch');
    },
  },
};
