import { later, publish } from '../../../shell';
import { vExportRun } from '../operations';
import { exportMenu } from '../tables';

const exporter = later(() => import('./exporter'));

/** Opens the export dialog; completes when it shows. Other rooms put their settings into `exportFields`. */
export const vOpenExport = exporter.fn('openExportDialog');

const openSound = exporter.fn('openSoundInAudioEditor');

export function installExport(): void {
  vExportRun.provide(exporter.fn('runExport'));
  exportMenu.add(
    {
      id: 'video',
      order: 200,
      icon: 'film',
      label: 'Video (MP4 or WebM)…',
      shortcut: 'Ctrl+S',
      run: () => void vOpenExport(),
    },
    {
      id: 'sound',
      order: 600,
      group: 'finishing',
      icon: 'fx_pitch',
      label: 'Sound only…',
      run: () => void openSound(),
    },
  );
  publish('__velmoran', { vExportRun, vOpenExport });
}
