/** Why speech couldn't be read, as the user hears of it. */
import { embeddedHost, Failure, failureCode, isUnreachable } from '../../../shell';

/** The model itself failed, whatever happened before it was asked. */
export const MODEL_FAILED = 'speech model';

/** How browsers and the models' library say that a file can't be had. */
const NO_FILE = /fetch|network|load failed|to load file|locate file|access to file/i;
const NO_MEMORY = /memory|alloc/i;

export function speechFailureText(error: unknown): string {
  if (embeddedHost) return 'Reading speech works on the Velmoran website.';
  const isModel = error instanceof Failure && error.code === MODEL_FAILED;
  const said = isModel ? failureCode(error.cause) : '';
  if (isUnreachable(error) || NO_FILE.test(said)) {
    return "The speech model couldn't be downloaded. Check your connection and try again.";
  }
  if (NO_MEMORY.test(said)) {
    return "The speech couldn't be read: there is too little free memory. Close other tabs and try again.";
  }
  return isModel
    ? "The speech model doesn't work on this device. Try another one."
    : "The sound couldn't be read. The file may be damaged.";
}
