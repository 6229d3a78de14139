import { later, publish } from '../../../shell';
import { vExportRun, vOpenExport } from '../operations';
import { exportMenu } from '../tables';

const exporter = later(() => import('./exporter'));

const openSound = exporter.fn('openSoundInAudioEditor');

export function installExport(): void {
  vExportRun.provide(exporter.fn('runExport'));
  vOpenExport.provide(exporter.fn('openExportDialog'));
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
