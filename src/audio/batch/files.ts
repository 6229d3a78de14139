/** The list of files. */
import { arrive, drawView } from '../../shell';
import { BX, batchChoice } from './state';
import { offeredSteps } from './steps';

export function addBatchFiles(files: readonly File[]): void {
  BX.files = [...BX.files, ...files.map((file) => ({ id: BX.nextId++, file, status: '', cls: '' as const }))];
  drawView('batch');
}

/** Tools that only save what they get in another format. */
const CONVERTERS = ['convert', 'video'];

/** Several files for a tool that has a step here, or needs none: what was chosen for others before has no part in it. */
export async function workOnEachFile(tool: string, files: readonly File[]): Promise<boolean> {
  const hasStep = offeredSteps().some(({ id }) => id === tool);
  if (BX.running || !(hasStep || CONVERTERS.includes(tool))) return false;
  await arrive('batch');
  batchChoice.steps.clear();
  if (hasStep) batchChoice.steps.add(tool);
  BX.files = [];
  addBatchFiles(files);
  return true;
}

export function removeBatchFile(id: number): void {
  if (BX.running) return;
  BX.files = BX.files.filter((entry) => entry.id !== id);
  drawView('batch');
}

export function clearBatch(): void {
  if (BX.running) return;
  BX.files = [];
  drawView('batch');
}
