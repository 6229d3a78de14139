/**
 * What covers the page while a long job runs: the busy overlay and the progress dialog with Cancel. Jobs may
 * lie inside each other; the innermost shows, and the one around it returns when that has ended.
 */
import { html, nothing, render } from 'lit-html';
import { askBeforeClosing, type Close, cancelled, clamp, fmtPercent, query, yieldToEventLoop } from '../base';
import { coverPage, layers } from './layers';

export interface BusyJob {
  progress(fraction: number): void;
  title(text: string): void;
  /** Ends the job's turn. */
  close(): void;
}

export interface ProgressModal {
  set(fraction: number, status?: string): void;
  close(): void;
}

interface Shown {
  title: string;
  fraction: number;
  cancel?: () => void;
  isWait?: boolean;
  /** The line over the bar; only the progress dialog has one. */
  status?: string;
  stopping?: boolean;
  /** Something has failed meanwhile, so it may never end by itself. */
  doubtful?: boolean;
  /** Too young to be shown. */
  waiting?: boolean;
  /** Shows in place of its status. */
  heldUp?: HeldUp | null;
}

/** Why a job doesn't get on just now, with a way round it. */
export interface HeldUp {
  text: string;
  skip(): void;
}

/** Outermost first. */
const jobs: Shown[] = [];

function end(job: Shown): void {
  const at = jobs.indexOf(job);
  if (at < 0) return;
  jobs.splice(at, 1);
  draw();
}

function begin(job: Shown): () => void {
  jobs.push(job);
  draw();
  return () => end(job);
}

export interface BusyOptions {
  /** A job that ends within so many milliseconds shows nothing. */
  after?: number;
  /** Nothing is lost by giving it up: Escape does so as well as Cancel, and the page may be closed. */
  isWait?: boolean;
}

/** Shows a job; with `cancel`, its overlay has a Cancel button. */
export function showBusy(title: string, options: BusyOptions & { cancel?: () => void } = {}): BusyJob {
  const { cancel, after, isWait } = options;
  const job: Shown = { title, fraction: 0, cancel, isWait, waiting: Boolean(after) };
  const close = begin(job);
  if (job.waiting) {
    setTimeout(() => {
      job.waiting = false;
      draw();
    }, after);
  }
  return {
    progress(fraction) {
      job.fraction = fraction;
      draw();
    },
    title(text) {
      job.title = text;
      draw();
    },
    close,
  };
}

export function setBusyProgress(fraction: number): void {
  const job = jobs.at(-1);
  if (!job) return;
  job.fraction = fraction;
  draw();
}

export function setBusyTitle(title: string): void {
  const job = jobs.at(-1);
  if (!job) return;
  job.title = title;
  draw();
}

/**
 * Says in the dialog of the running job what that waits for; `null` once it goes on. Answers whether somebody can read it,
 * and cancel.
 */
export function holdJobUp(heldUp: HeldUp | null): boolean {
  const job = heldUp ? jobs.at(-1) : jobs.find((each) => each.heldUp);
  if (!job?.cancel || job.stopping) return false;
  if (job.heldUp?.text !== heldUp?.text) {
    job.heldUp = heldUp;
    draw();
  }
  return true;
}

/**
 * Sees to it that no job covers the page for ever; only for the handler of errors that nobody else caught. The error may
 * have been another's, so a job that can be cancelled goes on, and its Cancel then frees the page at once.
 */
export function clearBusy(): void {
  const lasting = jobs.filter(({ cancel, stopping }) => cancel && !stopping);
  for (const job of lasting) job.doubtful = true;
  jobs.splice(0, jobs.length, ...lasting);
  draw();
}

/**
 * Runs a job under the overlay and takes it away on every way out. The signal is aborted by the overlay's
 * Cancel button, which shows when `cancellable` or `isWait` is set.
 */
export async function withBusy<T>(
  title: string,
  work: (job: BusyJob, signal: AbortSignal) => Promise<T>,
  options: BusyOptions & { cancellable?: boolean } = {},
): Promise<T> {
  const controller = new AbortController();
  const { cancellable, ...others } = options;
  const cancel = cancellable || options.isWait ? () => controller.abort(cancelled()) : undefined;
  const job = showBusy(title, { cancel, ...others });
  try {
    return await work(job, controller.signal);
  } finally {
    job.close();
  }
}

/** The progress dialog of work that tells how it goes: "12% · about 40 s left". */
export function showProgressModal(title: string, onCancel: () => void): ProgressModal {
  const job: Shown = { title, fraction: 0, status: 'Preparing…', cancel: onCancel };
  const close = begin(job);
  return {
    set(fraction, status) {
      job.fraction = fraction;
      if (status !== undefined && !job.stopping) job.status = status;
      draw();
    },
    close,
  };
}

/**
 * Runs a job under the progress dialog and takes that away on every way out. Its Cancel aborts the signal; however the job
 * ends then, it was cancelled.
 */
export async function withProgress<T>(
  title: string,
  work: (dialog: Omit<ProgressModal, 'close'>, signal: AbortSignal) => Promise<T>,
): Promise<T> {
  const controller = new AbortController();
  const dialog = showProgressModal(title, () => controller.abort(cancelled()));
  try {
    const result = await work(dialog, controller.signal);
    controller.signal.throwIfAborted();
    return result;
  } catch (error) {
    controller.signal.throwIfAborted();
    throw error;
  } finally {
    dialog.close();
  }
}

const waitingForEnd: (() => void)[] = [];

/** Completes when no job covers the page, and what the last one made is in its place. */
export async function jobsEnded(): Promise<void> {
  while (layers.busy) {
    await new Promise<void>((resolve) => waitingForEnd.push(resolve));
    await yieldToEventLoop();
  }
}

let uncover: Close | null = null;
let stay: Close | null = null;

/** Whoever could cancel a job would also lose it by closing the page. */
function askBeforeLeaving(): void {
  const isWorking = jobs.some(({ cancel, isWait, stopping }) => cancel && !isWait && !stopping);
  if (isWorking) stay ??= askBeforeClosing();
  else {
    stay?.();
    stay = null;
  }
}

function draw(): void {
  askBeforeLeaving();
  const job = jobs.findLast(({ waiting }) => !waiting);
  if (!job) {
    uncover?.();
    uncover = null;
    for (const go of waitingForEnd.splice(0)) go();
    return;
  }
  const overlay = layers.busy ?? document.createElement('div');
  const fraction = clamp(job.fraction, 0, 1);
  const { heldUp } = job;
  const status = heldUp && !job.stopping ? heldUp.text : job.status;
  const told = job.status !== undefined;
  // The bar tells how far it is; read out each second, nothing else could be heard.
  const isCounting = /^\d/.test(status ?? '');
  const cancel = () => {
    if (job.stopping) return;
    job.stopping = true;
    if (told) job.status = 'Stopping…';
    if (job.doubtful) end(job);
    else draw();
    job.cancel?.();
  };
  const giveUp = ({ key }: KeyboardEvent) => {
    if (job.isWait && key === 'Escape') cancel();
  };
  render(
    html`<div class="modal" role="alertdialog" aria-busy="true" aria-labelledby="busyTitle" tabindex="-1" style="--w:${told ? 420 : 360}px"
      @keydown=${giveUp}>
      <h3 id="busyTitle">${job.title}</h3>
      ${status === undefined ? nothing : html`<p id="vpTxt" class="muted" role="status" aria-live=${isCounting ? 'off' : 'polite'}>${status}</p>`}
      <div class="bar" role="progressbar" aria-labelledby="busyTitle" aria-valuenow=${Math.round(100 * fraction)}>
        <i id=${told ? 'vpBar' : 'busyBar'} style="transform:translateX(${100 * fraction - 100}%)"></i></div>
      ${told ? nothing : html`<output id="busyPct" aria-live="off">${fmtPercent(fraction)}</output>`}
      ${
        job.cancel
          ? html`<div class="bfoot">${
              heldUp
                ? html`<button class="btn" ?disabled=${job.stopping ?? false} @click=${heldUp.skip}>Go on without</button>`
                : nothing
            }<button class="btn" id=${told ? 'vpCancel' : nothing}
              ?disabled=${job.stopping ?? false} @click=${cancel}>Cancel</button></div>`
          : nothing
      }
    </div>`,
    overlay,
  );
  if (uncover) return;
  overlay.className = 'overlay busy';
  uncover = coverPage('busy', overlay);
  // Nothing beneath may hear keys, and Tab leads on to Cancel.
  query('.modal', overlay)?.focus({ preventScroll: true });
}
