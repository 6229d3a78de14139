/*
 * Hands openPitchEditor the editPitch function, whose module sits behind a dynamic import.
 */
import { later } from '../../../shell';
import { openPitchEditor } from '../../dsp';

const editor = later(() => import('./pitch-editor'));

export function installPitchEditor(): void {
  openPitchEditor.provide(editor.fn('editPitch'));
}
