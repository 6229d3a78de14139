/** Finished videos. */
import { operation, optionalOperation } from '../../../shell';
import type { ExportOptions, VideoDocument } from '../types';

/**
 * Renders a project to a file: true when it is saved, the file itself when `returnBlob` asks for it, "cancel" when
 * it was stopped, and nothing when it failed, which the user has been told.
 */
export const vExportRun =
  operation<(options: ExportOptions, project?: VideoDocument) => Promise<true | Blob | 'cancel' | null>>(
    'vExportRun',
  );

/** Opens the export dialog; completes when it shows. Other rooms put their settings into `exportFields`. */
export const vOpenExport = operation<() => Promise<void>>('vOpenExport');

/**
 * Runs when the user wants the video out of the editor in any way. Whoever shows something in the preview that isn't on
 * the timeline yet puts it there.
 */
export const beforeExport = optionalOperation<() => void>('beforeExport');
