/** What the page knows of sound before any editor that works with it is open. */
import { wingParts } from '../../shell';
import { installExporting } from './ui/exporting';

/** Page scripts call these functions beside each editor of sound. */
const EDITORS = ['audio', 'mix', 'batch', 'music', 'video'] as const;

export function addSoundRows(): void {
  installExporting();
  wingParts.add(...EDITORS.map((wing) => ({ id: `sound-${wing}`, wing, load: () => import('./hooks') })));
}
