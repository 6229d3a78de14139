/** Level meters with two bars, held peaks and a light that tells of clipping. */
import { clamp, gainToDb, THEME } from '../../../shell';

const HIGHEST_DB = 6;
const RANGE_DB = 66;
const SILENT_DB = -90;

/** How far below the meter's top a level lies, as a part of its height. */
export const meterPos = (db: number) => (HIGHEST_DB - db) / RANGE_DB;
export const METER_MARKS = [6, 0, -6, -12, -18, -24, -36, -48, -60] as const;

/** The canvas in its own pixels, which lie twice as dense as the page's. */
export const METER_SIZE = { width: 30, height: 300 } as const;
const GAP = 4;
const LIGHT = 6;
/** Where the bars begin. */
const METER_TOP = 10;
const SEGMENT = 4;

const HOLD_MS = 1500;
/** For each frame. */
const FALL_DB = 0.4;
const CLIPS_FROM_DB = -0.05;

const ZONES = [
  [SILENT_DB, 'ok'],
  [-18, 'brass'],
  [-6, 'warn'],
  [0, 'head'],
] as const;

interface Hold {
  v: [number, number];
  /** When each was reached, in milliseconds. */
  t: [number, number];
  clip: boolean;
}

const nothingHeld = (): Hold => ({ v: [SILENT_DB, SILENT_DB], t: [0, 0], clip: false });
const holds = new WeakMap<HTMLCanvasElement, Hold>();

export function clearHold(canvas: HTMLCanvasElement): void {
  holds.delete(canvas);
}

/** The held peak after another frame. */
export function heldPeak(
  held: number,
  reached: number,
  db: number,
  now: number,
): [held: number, reached: number] {
  if (db >= held) return [db, now];
  return [now - reached > HOLD_MS ? Math.max(db, held - FALL_DB) : held, reached];
}

export function drawStereoMeter(
  canvas: HTMLCanvasElement,
  ...peaks: readonly [left: number, right: number]
): void {
  const pen = canvas.getContext('2d');
  if (!pen) return;
  const { width, height } = canvas;
  const hold = holds.get(canvas) ?? nothingHeld();
  holds.set(canvas, hold);
  const now = performance.now();
  const bar = Math.floor((width - GAP) / 2);
  const y = (db: number) => METER_TOP + clamp(meterPos(db), 0, 1) * (height - METER_TOP);
  pen.clearRect(0, 0, width, height);
  for (const [c, peak] of peaks.entries()) {
    const x = c * (bar + GAP);
    const db = peak > 1e-5 ? gainToDb(peak) : SILENT_DB;
    pen.fillStyle = THEME.deep;
    pen.fillRect(x, METER_TOP, bar, height - METER_TOP);
    for (const [i, [from, colour]] of ZONES.entries()) {
      if (db <= from) break;
      const top = y(Math.min(db, ZONES[i + 1]?.[0] ?? HIGHEST_DB));
      pen.fillStyle = THEME[colour];
      pen.fillRect(x, top, bar, y(from) - top);
    }
    [hold.v[c], hold.t[c]] = heldPeak(hold.v[c]!, hold.t[c]!, db, now);
    hold.clip ||= db > CLIPS_FROM_DB;
  }
  pen.fillStyle = THEME.panel;
  for (let line = height - SEGMENT; line > METER_TOP; line -= SEGMENT) pen.fillRect(0, line, width, 1);
  for (const [c, held] of hold.v.entries()) {
    if (held <= -60) continue;
    pen.fillStyle = held > -0.1 ? THEME.head : THEME.fg;
    pen.fillRect(c * (bar + GAP), y(held) - 1, bar, 2);
  }
  pen.fillStyle = hold.clip ? THEME.rec : THEME.deep;
  pen.fillRect(0, 0, width, LIGHT);
}
