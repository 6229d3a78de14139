/**
 * The free catalogue answers about 20 searches a minute and 200 a day to one address. This looks after them for all who
 * search: people's own searches go first, cards and previews have what is left over, and after a refusal nobody asks
 * before its time is up.
 */
import * as v from 'valibot';
import { cancelled, Failure, holdJobUp, readSetting, waitMs, writeSetting } from '../../shell';

export interface SearchManner {
  /** Only for something nice to look at, which fails with `BUSY` when no search is left over for it. */
  spare?: keyof typeof SPARE;
  /** Ends the waiting. */
  signal?: AbortSignal;
  /** Hears why it takes so long, and when it goes on. */
  onWait?: (text: string) => void;
}

/** The code of a search that the catalogue takes later. */
export const BUSY = 'busy catalogue';

const SECOND_MS = 1000;
const MINUTE_MS = 60 * SECOND_MS;
const DAY_MS = 24 * 60 * MINUTE_MS;
/** They search only while fewer were sent within a minute, by whomever: a preview is of what somebody makes just now. */
const SPARE = { card: 4, preview: 12 };
const SPARE_A_DAY = 100;
/** Nobody is kept waiting for longer. */
const LONGEST_WAIT_MS = 2 * MINUTE_MS;
/** People read how long it takes; more often they would hear nothing else from a screen reader. */
const STEP_S = 10;

const time = v.fallback(v.pipe(v.number(), v.finite()), 0);
const State = v.object({
  /** When the catalogue may be asked again. */
  until: time,
  /** In a row: after the second one nobody knows when it goes on. */
  refusals: time,
  /** When the last searches were sent. */
  sent: v.fallback(v.array(v.number()), []),
});
type State = v.InferOutput<typeof State>;

/** All tabs share it. */
const KEY = 'velmoran.catalogue';
/** Where settings are blocked or full, this page looks after itself. */
let state: State = { until: 0, refusals: 0, sent: [] };
let isShared = true;
const now = () => (isShared ? readSetting(KEY, State, state) : state);

function change(next: Partial<State>): void {
  state = { ...now(), ...next };
  isShared = writeSetting(KEY, state);
}

export function noteSearch(): void {
  change({ sent: [...now().sent, Date.now()].slice(-SPARE_A_DAY) });
}

/** Answers to what was sent before a refusal say nothing about it. */
export function noteAnswer(): void {
  if (now().refusals > 0 && untilNext() === 0) change({ refusals: 0 });
}

/** @param retryAfter What the refusal says about it, in seconds; other sites' pages often can't read it. */
export function noteRefusal(retryAfter: string | null): void {
  const { until, refusals } = now();
  const isKnown = until > Date.now();
  const wait = Number(retryAfter) > 0 ? Math.min(Number(retryAfter) * SECOND_MS, DAY_MS) : MINUTE_MS;
  change({ until: Math.max(until, Date.now() + wait), refusals: isKnown ? refusals : refusals + 1 });
}

/** Milliseconds. Somebody may have set the clock back: nobody is refused for longer than a day. */
function untilNext(): number {
  const left = now().until - Date.now();
  return left > 0 && left <= DAY_MS ? left : 0;
}

/** Whether there is no use in waiting. */
const isOver = () => untilNext() > LONGEST_WAIT_MS || now().refusals > 1;

/** Why nothing can be searched, and when it goes on. */
export function busyText(what: 'photo' | 'sound' = 'photo'): string {
  const left = untilNext();
  const start = `The free ${what} catalogue is busy.`;
  if (left > LONGEST_WAIT_MS) {
    const at = new Date(now().until).toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' });
    return `${start} It goes on at ${at}.`;
  }
  if (isOver()) return `${start} Try again later.`;
  return `${start} It goes on in ${Math.max(1, Math.ceil(left / SECOND_MS / STEP_S)) * STEP_S} s.`;
}

function spareTurn(most: number): void {
  const { sent } = now();
  const within = (span: number) => sent.filter((at) => Math.abs(Date.now() - at) < span).length;
  const isLeft = within(MINUTE_MS) < most && within(DAY_MS) < SPARE_A_DAY;
  if (!isLeft || untilNext() > 0) throw new Failure(BUSY);
}

/** Until when somebody would rather go on without. */
let skipped = 0;

/**
 * Completes when the catalogue may be asked. Nobody waits without knowing: where there is neither `onWait` nor the dialog of
 * a running job to tell it, a busy catalogue is a failure, which says when it goes on.
 */
export async function catalogueTurn({ spare, signal, onWait }: SearchManner, what?: 'photo' | 'sound') {
  if (spare) {
    spareTurn(SPARE[spare]);
    return;
  }
  const skip = () => {
    skipped = now().until;
  };
  const tell = (text: string) => {
    if (!onWait) return holdJobUp({ text, skip });
    onWait(text);
    return true;
  };
  try {
    while (untilNext() > 0) {
      const isTold = tell(busyText(what));
      if (!isTold || isOver() || skipped >= now().until) throw new Failure(BUSY);
      await waitMs(Math.min(untilNext(), SECOND_MS));
      if (signal?.aborted) throw cancelled();
    }
  } finally {
    holdJobUp(null);
  }
}
