import { publish } from '../../../shell';
import { vExportRun, vOpenExport } from '../operations';
import { exportMenu } from '../tables';
import { clearDownloadedExports } from './destination';
import { openExportDialog } from './dialog';
import { runExport } from './run';

export function installExport(): void {
  vExportRun.provide(runExport);
  vOpenExport.provide(openExportDialog);
  exportMenu.add({
    id: 'video',
    order: 200,
    icon: 'film',
    label: 'Video (MP4 or WebM)…',
    shortcut: 'Ctrl+S',
    run: () => void vOpenExport(),
  });
  publish('__velmoran', { vExportRun, vOpenExport });
  void clearDownloadedExports();
}
