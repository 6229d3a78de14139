/** Failures travel as short fixed codes until the place that tells the user, once, in plain words. */

export class Failure extends Error {
  override readonly name = 'Failure';
  constructor(
    /** For example "cancel", "network", "quota", "model". */
    readonly code: string,
    options?: ErrorOptions,
  ) {
    super(code, options);
  }
}

/** Stopping a job on purpose; never reported as a failure. */
export function cancelled(): Failure {
  return new Failure('cancel');
}

export function failureCode(error: unknown): string {
  if (error instanceof Failure) return error.code;
  return error instanceof Error ? error.message : String(error);
}

export function isCancel(error: unknown): boolean {
  return failureCode(error) === 'cancel' || (error instanceof DOMException && error.name === 'AbortError');
}

/** How browsers say that a module can't be had. */
const NO_MODULE = /dynamically imported module|importing a module script/i;

/** Whether something failed only because a part of the program couldn't be fetched, whatever it was needed for. */
export function isUnreachable(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  return failureCode(error) === 'network' || NO_MODULE.test(error.message) || isUnreachable(error.cause);
}

/** Whether the browser has no room to keep something: each has its own name for that. */
export function isNoRoom(error: unknown): boolean {
  return error instanceof Error && /quota|space/i.test(`${error.name} ${error.message}`);
}
