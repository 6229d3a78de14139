/** Makes a file of the design and saves it, or gives it to `sink`. */
import {
  cleanFileName,
  type FileSink,
  isCancel,
  nextFrame,
  saveBlob,
  showToast,
  withBusy,
} from '../../../shell';
import type { DesignExportFormat, ExportChoices } from '../tables/files';
import type { DesignDocument } from '../types';

/**
 * Failures in making or saving don't reach the caller: cancelling stays silent, and other errors
 * become a toast, in the format's own words if it has any.
 */
export async function makeFile(
  doc: DesignDocument,
  format: DesignExportFormat,
  choices: ExportChoices,
  { sink }: { sink?: FileSink } = {},
): Promise<void> {
  const name = cleanFileName(doc.name) || 'Design';
  const title = choices.pages.length > 1 ? 'Preparing your file' : 'Preparing your image';
  const work = async ({ progress }: { progress(fraction: number): void }, signal: AbortSignal) => {
    // Lets the busy display appear before heavy work holds up the page.
    await nextFrame();
    return format.make(doc, name, choices, { progress, signal });
  };
  try {
    const file = await withBusy(format.title ?? title, work, { cancellable: true });
    // Without a file nothing is saved, and a warning is shown only after saving succeeded.
    const isSaved = file && (await saveBlob(file.name, file.blob, { sink }));
    if (isSaved && file.warning) showToast(file.warning, 'warn');
  } catch (error) {
    if (!isCancel(error)) showToast(format.failed?.(error) ?? "Couldn't make the file.", 'warn');
  }
}
