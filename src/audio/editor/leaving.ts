/** Nobody loses a recording by closing the page. */
import { listen } from '../../shell';
import { isRecording } from './record';

export function installLeaving(): void {
  listen(window, 'beforeunload', (event) => {
    if (isRecording()) event.preventDefault();
  });
}
