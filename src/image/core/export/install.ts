/*
 * Registers the export formats, ties Ctrl+S to the export dialog, and publishes that dialog
 * together with the two functions that write PDFs.
 */
import { publish } from '../../../shell';
import { exportFormats } from '../tables/files';
import { designKeys } from '../tables/tools';
import { imExportDialog } from './dialog';
import { FORMATS } from './formats';
import { imPdf, imPdfPages } from './pdf';

export function installExport(): void {
  exportFormats.add(...FORMATS);
  designKeys.add({ id: 'export', keys: ['ctrl+s'], label: 'Export', run: imExportDialog });
  publish('__velmoranImage', { imExportDialog, imPdf, imPdfPages });
}
