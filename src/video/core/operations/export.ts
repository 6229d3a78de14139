/** Finished videos. */
import { operation } from '../../../shell';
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

/** The frame rates that are offered, with their labels. */
export const exportRates = operation('exportRates', (): readonly (readonly [rate: number, label: string])[] => [
  [24, '24 fps (film)'],
  [25, '25 fps'],
  [30, '30 fps'],
  [50, '50 fps'],
  [60, '60 fps (smooth)'],
]);
