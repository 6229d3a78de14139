/**
 * Errors that nobody caught: each is reported once to the site, and the user hears of it when they were waiting
 * for something. Reports carry no address query, no file names and nothing of the user's work.
 */

import { failureCode, isSiteHost, listen, query } from '../base';
import { clearBusy } from './busy';
import { currentView } from './current-view';
import { layers } from './layers';
import { showToast } from './toast';

/** What browsers, extensions and lost connections say; nobody could mend it here. */
const ERROR_NOISE =
  /ResizeObserver|AbortError|aborted|The play\(\) request|play\(\) failed|NotAllowedError|^cancel$|^Script error\.?$|Load failed|Failed to fetch|NetworkError|chrome-extension|moz-extension|safari-extension|safari-web-extension|webkit-masked-url/i;
const EDITOR_FILE = /\/app\.([0-9a-f]+)\.js/;

const MOST_REPORTS = 8;
/** An error this soon after a press or a key is taken for its answer. */
const JUST_ACTED_MS = 4000;
const TOAST_PAUSE_MS = 6000;

const errorReportState = {
  /** When the user last pressed something. */
  act: Number.NEGATIVE_INFINITY,
  /** When the last toast on an error was shown. */
  toast: Number.NEGATIVE_INFINITY,
  sent: new Set<string>(),
  n: 0,
};

const isOwnCode = (text: string) => text.includes(location.origin) || EDITOR_FILE.test(text);

export function handleGlobalError(message = '', file = '', stack = ''): void {
  if (!message || ERROR_NOISE.test(message) || ERROR_NOISE.test(stack)) return;
  if (!isOwnCode(file) && !isOwnCode(stack)) return;
  reportError(message, stack);
  const now = Date.now();
  const wasBusy = layers.busy !== null;
  clearBusy();
  // What still runs hasn't been stopped, and may end well.
  if (layers.busy) return;
  if (!wasBusy && now - errorReportState.act >= JUST_ACTED_MS) return;
  if (now - errorReportState.toast <= TOAST_PAUSE_MS) return;
  errorReportState.toast = now;
  showToast(
    wasBusy
      ? 'Something went wrong, so that was stopped. Your work is safe. Please try again.'
      : "That didn't work. Your work is safe. Please try again.",
    'warn',
  );
}

/** Sends one report; copies of the editor on other hosts send nothing. */
export function reportError(message: string, stack: string): void {
  if (!isSiteHost() || errorReportState.n >= MOST_REPORTS) return;
  const m = message.slice(0, 300);
  const w = errorOrigin(stack);
  const key = `${m}|${w}`;
  if (errorReportState.sent.has(key)) return;
  errorReportState.sent.add(key);
  errorReportState.n++;
  const report = JSON.stringify({ m, w, t: errorPlace(), br: browserName(), v: buildOfPage() });
  if (navigator.sendBeacon?.('/api/err', report)) return;
  fetch('/api/err', { method: 'POST', body: report, keepalive: true }).catch(() => {});
}

/** The first place in the stack that is the editor's own. The lines above the places repeat the message. */
function errorOrigin(stack: string): string {
  const lines = stack.split('\n');
  const places = lines.length > 1 ? lines.filter((line) => /:\d+\)?$/.test(line.trim())) : lines;
  const line = places.find(isOwnCode) ?? '';
  return line
    .trim()
    .replace(/^at /, '')
    .replaceAll(location.origin, '')
    .replace(/[?#][^\s:)]*/g, '')
    .slice(0, 160);
}

/** The view and the open dialog. What stands in quotes in a title may be the name of a file. */
export function errorPlace(): string {
  const title =
    layers.dialog && query('#mTitle', layers.dialog)?.textContent?.replace(/“[^”]*”?|"[^"]*"?/g, '“”');
  return `#${currentView()}${title ? ` · ${title}` : ''}`.slice(0, 40);
}

function buildOfPage(): string {
  const address = query<HTMLScriptElement>('script[src*="/app."]')?.src ?? '';
  return EDITOR_FILE.exec(address)?.[1] ?? '';
}

const BROWSERS = [
  ['Edg/', 'Edge'],
  ['OPR/', 'Opera'],
  ['Firefox/', 'Firefox'],
  ['Chrome/', 'Chrome'],
  ['Safari/', 'Safari'],
] as const;

/** For example "Safari 17 mobile". */
export function browserName(agent = navigator.userAgent): string {
  const name = BROWSERS.find(([mark]) => agent.includes(mark))?.[1] ?? 'Other';
  const version = /(?:Edg|OPR|Firefox|Chrome|Version)\/(\d+)/.exec(agent)?.[1] ?? '';
  const mobile = /Mobi|Android|iPhone|iPad/.test(agent) ? ' mobile' : '';
  return `${name} ${version}${mobile}`.trim();
}

function handleRejection(reason: unknown): void {
  const failed = reason instanceof Event ? reason.target : null;
  const address = (failed as { src?: unknown } | null)?.src;
  handleGlobalError(
    reason instanceof Event ? `${reason.type} event` : failureCode(reason),
    '',
    reason instanceof Error && reason.stack ? reason.stack : typeof address === 'string' ? address : '',
  );
}

export function installErrorReports(): void {
  const acted = () => {
    errorReportState.act = Date.now();
  };
  listen(window, 'pointerdown', acted, { capture: true });
  listen(window, 'keydown', acted, { capture: true });
  listen(window, 'error', (event) => {
    if (event instanceof ErrorEvent) handleGlobalError(event.message, event.filename, event.error?.stack);
  });
  listen(window, 'unhandledrejection', (event) => {
    const { reason } = event as PromiseRejectionEvent;
    // What somebody has given up is no error, not even on the browser's console.
    if (failureCode(reason) === 'cancel') event.preventDefault();
    else handleRejection(reason);
  });
}
