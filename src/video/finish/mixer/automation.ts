/** Recorded moves of faders and pans, which playing and files follow. */
import { clamp, firstPlace } from '../../../shell';
import { VX } from '../../core';
import { setStrip, trackStrip } from './model';
import type { AutomationPoint } from './types';

export type MovedParam = 'vol' | 'pan';
const LIST = { vol: 'av', pan: 'ap' } as const;

/** A control that is held while its moves are recorded. */
interface Held {
  key: string;
  param: MovedParam;
  value: number;
}

export const AUTOMATION_REC = {
  /** The panel's switch. */
  on: false,
  drag: null as Held | null,
  /** By track and parameter, the time of the gesture's last point. */
  last: new Map<string, number>(),
};

/** What a list of moves says at a time; `fallback` where there are none. */
export function automationAt(
  points: readonly AutomationPoint[] | undefined,
  t: number,
  fallback: number,
): number {
  const first = points?.[0];
  if (!points || !first) return fallback;
  const next = firstPlace(points.length, (i) => points[i]!.t > t);
  const [before, after] = [points[next - 1], points[next]];
  if (!before) return first.v;
  if (!after) return before.v;
  return before.v + ((after.v - before.v) * (t - before.t)) / (after.t - before.t || 1);
}

const SAME_MOMENT = 0.001;
const inMilliseconds = (t: number) => Math.round(t * 1000) / 1000;

/** Records where a control stands now. What the gesture has passed since its last point is overwritten. */
export function writeAutomation(key: string, param: MovedParam, value: number): void {
  const place = key + param;
  const now = VX.time;
  const last = AUTOMATION_REC.last.get(place) ?? now;
  AUTOMATION_REC.last.set(place, now);
  // The last point itself stays: from there the move goes on.
  const from = last < now ? inMilliseconds(last) : now - SAME_MOMENT;
  const to = Math.max(last, now) + SAME_MOMENT;
  const known = trackStrip(key)[LIST[param]] ?? [];
  const before = known.filter(({ t }) => t <= from);
  const after = known.filter(({ t }) => t > to);
  // Of a control that stands still, both ends are enough.
  if (before.at(-1)?.v === value && before.at(-2)?.v === value) before.pop();
  setStrip(key, { [LIST[param]]: [...before, { t: inMilliseconds(now), v: value }, ...after] });
}

/** Called for each frame that plays: a control that is held still is a move, too. */
export function recordHeld(): void {
  const { drag, on } = AUTOMATION_REC;
  if (on && drag) writeAutomation(drag.key, drag.param, drag.value);
}

export function endRecordedMove(): void {
  AUTOMATION_REC.drag = null;
  AUTOMATION_REC.last.clear();
}

export const panOf = (value: number) => clamp(value, -1, 1);
