/** What the page knows of batch processing before anybody has opened it. */
import { arrive, fileTakers, linkTargets, publish, views, wing, workOnEach } from '../../shell';
import { BX } from './state';

const batch = wing(() => import('./wing'));

export function addBatchRows(): void {
  views.add({ id: 'batch', wing: batch });
  const addBatchFiles = batch.fn('addBatchFiles');
  fileTakers.add({
    id: 'batch',
    // Files come here only when its view shows or somebody sends them.
    suits: () => false,
    async open(files) {
      await arrive('batch');
      await addBatchFiles(files);
    },
    drop: addBatchFiles,
  });
  linkTargets.add({ id: 'batch', multiple: true, open: addBatchFiles });
  workOnEach.provide(batch.fn('workOnEachFile'));
  publish('__velmoran', { BX });
}
