/** Makes a file of the design and saves it. */
import { cleanFileName, isCancel, nextFrame, saveBlob, showToast, withBusy } from '../../../shell';
import type { DesignExportFormat, ExportChoices } from '../tables/files';
import type { DesignDocument } from '../types';

export async function makeFile(
  doc: DesignDocument,
  { make }: DesignExportFormat,
  choices: ExportChoices,
  [title, failed]: readonly [title: string, failed: string],
): Promise<void> {
  const name = cleanFileName(doc.name) || 'Design';
  const work = async ({ progress }: { progress(fraction: number): void }, signal: AbortSignal) => {
    await nextFrame();
    return make(doc, name, choices, { progress, signal });
  };
  try {
    const file = await withBusy(title, work, { cancellable: true });
    if (file) await saveBlob(file.name, file.blob);
  } catch (error) {
    if (!isCancel(error)) showToast(failed, 'warn');
  }
}
