/** Finished videos. */
import { operation } from '../../../shell';
import type { ExportOptions, VideoDocument } from '../types';
import { VX } from '../vx';

/**
 * Renders a project to a file: true when it is saved, the file itself when `returnBlob` asks for it, "cancel" when
 * it was stopped, and nothing when it failed, which the user has been told.
 */
export const vExportRun =
  operation<(options: ExportOptions, project?: VideoDocument) => Promise<true | Blob | 'cancel' | null>>(
    'vExportRun',
  );

/**
 * The project as it leaves the editor in any way. Whoever shows something in the preview that isn't on the timeline yet puts
 * it into this copy; the open project stays as it is.
 */
export const exportedDocument = operation('exportedDocument', (): VideoDocument => VX);
