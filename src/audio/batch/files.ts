/** The list of files. */
import { updateBatchView } from './operations';
import { BX } from './state';

export function addBatchFiles(files: readonly File[]): void {
  BX.files = [...BX.files, ...files.map((file) => ({ id: BX.nextId++, file, status: '', cls: '' as const }))];
  updateBatchView();
}

export function removeBatchFile(id: number): void {
  if (BX.running) return;
  BX.files = BX.files.filter((entry) => entry.id !== id);
  updateBatchView();
}

export function clearBatch(): void {
  if (BX.running) return;
  BX.files = [];
  updateBatchView();
}
