/** Waiting for what an editor does by itself after a press. */
import { waitMs } from '../shell';

/** Looks so many times, with a pause between; false when it hasn't happened by then. */
export async function happens(isSo: () => boolean, looks: number, pauseMs: number): Promise<boolean> {
  for (let look = 0; look < looks; look++) {
    if (isSo()) return true;
    await waitMs(pauseMs);
  }
  return isSo();
}
