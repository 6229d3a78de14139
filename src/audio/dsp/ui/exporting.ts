/** The way out for every sound; the dialog and the encoders are loaded when it is taken for the first time. */
import { later } from '../../../shell';
import { openAudioExportDialog } from './export-operation';

const exporter = later(() => import('./exporter'));

export const encodeAs = exporter.fn('encodeAs');
export const encodeMp3 = exporter.fn('encodeMp3');

export function installExporting(): void {
  openAudioExportDialog.provide(exporter.fn('openExportDialog'));
}
