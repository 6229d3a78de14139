/** Why speech couldn't be read, as the user hears of it. */
import { embeddedHost, Failure, failureCode, isUnreachable, PART_MISSING } from '../../../shell';

/** The model itself failed, whatever happened before it was asked. */
export const MODEL_FAILED = 'speech model';

/** How browsers and the models' library say that a file can't be had. */
const NO_FILE = /fetch|network|load failed|to load file|locate file|access to file/i;
const NO_MEMORY = /memory|alloc/i;

/** `otherwise` is said where something else failed than the model, and the reason isn't known. */
export function speechFailureText(
  error: unknown,
  otherwise = "The sound couldn't be read. The file may be damaged.",
): string {
  if (embeddedHost) return 'Reading speech works on the Velmoran website.';
  if (!(error instanceof Failure && error.code === MODEL_FAILED)) {
    return isUnreachable(error) ? PART_MISSING : otherwise;
  }
  const said = failureCode(error.cause);
  if (isUnreachable(error) || NO_FILE.test(said)) {
    return "The speech model couldn't be downloaded. Check your connection and try again.";
  }
  return NO_MEMORY.test(said)
    ? "The speech couldn't be read: there is too little free memory. Close other tabs and try again."
    : "The speech model doesn't work on this device. Try another one.";
}
