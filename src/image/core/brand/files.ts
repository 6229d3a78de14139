/** The files of a brand rest in this browser's store, which may have no room. */
import { type About, Failure, failureCode, type ListEntry, type RecordFamily, showToast } from '../../../shell';

export function keepBrandFile<E extends ListEntry>(
  family: RecordFamily<E>,
  file: File,
  about: About<E>,
): Promise<string> {
  return family.add(file, about).catch(() => {
    throw new Failure('store');
  });
}

export function tellBrandProblem(file: File, error: unknown): void {
  const isUnkept = failureCode(error) === 'store';
  showToast(isUnkept ? `Couldn't keep ${file.name} in this browser.` : `Couldn't read ${file.name}.`, 'warn');
}
