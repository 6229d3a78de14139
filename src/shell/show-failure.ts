/** The one way to tell that something failed which needs a part of the program: that part may not be there. */
import { isUnreachable } from '../base';
import { showToast } from './toast';

export const PART_MISSING = "A part of the program couldn't be loaded. Check your connection and try again.";

/**
 * A part that can't be fetched was never loaded here before the connection went, or has left the site with a newer version
 * of the program; then only a reload helps.
 */
export function showMissingPart(): void {
  showToast(PART_MISSING, 'warn', { label: 'Reload', fn: () => location.reload() });
}

/** `otherwise` is what the caller knows. */
export function showFailure(error: unknown, otherwise: string): void {
  if (isUnreachable(error)) showMissingPart();
  else showToast(otherwise, 'warn');
}
