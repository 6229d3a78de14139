import { publish } from '../../../shell';
import { imExportDialog } from '../operations';
import { exportFormats } from '../tables/files';
import { designKeys } from '../tables/tools';
import { openDesignExport } from './dialog';
import { FORMATS } from './formats';
import { imPdf, imPdfPages } from './pdf';

export function installExport(): void {
  imExportDialog.provide(openDesignExport);
  exportFormats.add(...FORMATS);
  designKeys.add({ id: 'export', keys: ['ctrl+s'], label: 'Export', run: () => imExportDialog() });
  publish('__velmoranImage', { imExportDialog, imPdf, imPdfPages });
}
