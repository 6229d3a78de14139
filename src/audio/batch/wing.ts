/** Batch processing: the same clean-up for many files, saved in one format. */
import { render } from 'lit-html';
import { byId, publish, type Wing } from '../../shell';
import { aacEncoderAvailable } from '../dsp';
import { batchView } from './batch-view';
import { updateBatchView } from './operations';
import { batchChoice } from './state';
import { bxStep } from './steps';

export { addBatchFiles, workOnEachFile } from './files';

export function install(): void {
  updateBatchView.provide(() => render(batchView(), byId('view-batch')));
  publish('__velmoranAudio', { bxStep });
}

export const views: Wing['views'] = {
  batch: {
    markup: batchView,
    async enter() {
      batchChoice.hasAac = await aacEncoderAvailable();
      updateBatchView();
    },
  },
};
