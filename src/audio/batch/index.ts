/** Batch processing: the same clean-up for many files, saved in one format. */
import { render } from 'lit-html';
import { byId, fileTakers, go, linkTargets, publish, views } from '../../shell';
import { aacEncoderAvailable } from '../dsp';
import { batchView } from './batch-view';
import { addBatchFiles } from './files';
import { updateBatchView } from './operations';
import { BX, batchChoice } from './state';
import { bxStep } from './steps';

export { addBatchFiles } from './files';
export { BX } from './state';

export function installBatch(): void {
  updateBatchView.provide(() => render(batchView(), byId('view-batch')));
  views.add({
    id: 'batch',
    markup: batchView,
    async enter() {
      batchChoice.hasAac = await aacEncoderAvailable();
      updateBatchView();
    },
  });
  fileTakers.add({
    id: 'batch',
    // Files come here only when its view shows or somebody sends them.
    suits: () => false,
    open(files) {
      go('batch');
      addBatchFiles(files);
    },
    drop: addBatchFiles,
  });
  linkTargets.add({ id: 'batch', multiple: true, open: addBatchFiles });
  publish('__velmoran', { BX });
  publish('__velmoranAudio', { bxStep });
}
