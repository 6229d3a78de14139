/** Nobody loses sound by closing the page. */
import { listen } from '../../shell';
import { hasUnsavedEdits } from './backup';
import { isRecording } from './record';

export function installLeaving(): void {
  listen(window, 'beforeunload', (event) => {
    if (isRecording() || hasUnsavedEdits()) event.preventDefault();
  });
}
