/**
 * One clock for everything that plays notes by itself: sounds are scheduled a little ahead on the audio clock, so a
 * busy page doesn't move them.
 */
import { getAudioContext } from '../audio/dsp';

/** How far ahead sounds are scheduled, and how soon the first one comes, in seconds. */
const AHEAD = 0.12;
const FIRST = 0.06;
const EVERY_MS = 25;
/** What is later than this, since the page stood still, is left out: it would sound in one heap. */
const TOO_LATE = 0.05;

/**
 * Schedules what is due at that time of the audio clock and answers when the next event is due. What is `missed` makes
 * no sound.
 */
export type PlayNext = (time: number, missed: boolean) => number;

export interface Sequence {
  /** When the first event plays, on the audio clock. */
  readonly began: number;
  stop(): void;
}

const running = new Set<() => void>();
let stopTicks: (() => void) | null = null;

function tick(): void {
  for (const schedule of running) schedule();
}

/** The page's own timer is there at once, but comes once a second while the tab is hidden; a thread's doesn't. */
function startTicks(): () => void {
  const timer = setInterval(tick, EVERY_MS);
  const thread = new Worker(new URL('./tick-worker.ts', import.meta.url), { type: 'module' });
  thread.onmessage = tick;
  thread.onerror = (event) => event.preventDefault();
  return () => {
    clearInterval(timer);
    thread.terminate();
  };
}

/** Plays events one after the other until it is stopped. The tempo may change at any time: each event tells the next. */
export function startSequence(playNext: PlayNext): Sequence {
  const context = getAudioContext();
  const began = context.currentTime + FIRST;
  let next = began;
  const schedule = () => {
    const now = context.currentTime;
    while (running.has(schedule) && next < now + AHEAD) next = playNext(next, next < now - TOO_LATE);
  };
  running.add(schedule);
  stopTicks ??= startTicks();
  schedule();
  return {
    began,
    stop() {
      running.delete(schedule);
      if (running.size > 0) return;
      stopTicks?.();
      stopTicks = null;
    },
  };
}
