/** The mixer's knobs and faders: what they are called, what they say, and how a hand moves them. */
import { html, svg, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { capturePointer, clamp, listen, setRangeValue } from '../../../shell';
import type { VideoMixTrack } from './types';

/** Beside a fader or a meter: "+6". */
export const scaleMark = (mark: number) => `${mark > 0 ? '+' : ''}${mark}`;

/**
 * A minus comes with the number itself, so just the plus is added.
 */
export const signed = (value: number) => `${value > 0 ? '+' : ''}${value.toFixed(1)}`;
const decibels = (value: number) => `${signed(value)} dB`;

interface Knob {
  param: 'lo' | 'mid' | 'hi' | 'comp' | 'pan';
  label: string;
  range: readonly [min: number, max: number, step: number];
  text(value: number): string;
}

/**
 * Half a step of the knob still counts as the centre; -0.5 reads L50.
 */
function panText(value: number): string {
  return Math.abs(value) < 0.025 ? 'C' : `${value < 0 ? 'L' : 'R'}${Math.round(Math.abs(value) * 100)}`;
}

/** A double click sets each back to 0. */
export const KNOB_PARAMS: readonly Knob[] = [
  { param: 'lo', label: 'Low', range: [-12, 12, 0.5], text: decibels },
  { param: 'mid', label: 'Mid', range: [-12, 12, 0.5], text: decibels },
  { param: 'hi', label: 'High', range: [-12, 12, 0.5], text: decibels },
  { param: 'comp', label: 'Comp', range: [0, 1, 0.05], text: (value) => `${Math.round(value * 100)}%` },
  { param: 'pan', label: 'Pan', range: [-1, 1, 0.05], text: panText },
];

/** Where a control's value goes: into a track, a bus or the master. */
export interface Place {
  /** A track's key, a bus's, or "master". */
  of: string;
  kind: 'track' | 'bus' | 'master';
  param: keyof VideoMixTrack;
}

/**
 * Written into data-mx and split again by placeOf, so a key must not contain a space.
 */
const placeData = ({ kind, of, param }: Place) => `${kind} ${of} ${param}`;

/**
 * Null for targets without data-mx, so one listener can serve a whole panel. The parts are cast,
 * not checked: they are expected to come from placeData.
 */
export function placeOf(target: EventTarget | null): Place | null {
  const data = target instanceof HTMLElement ? target.dataset['mx'] : undefined;
  if (!data) return null;
  const [kind, of, param] = data.split(' ') as [Place['kind'], string, Place['param']];
  return { kind, of, param };
}

// ---------------------------------------------------------------- Knobs

/** A knob turns from half past seven to half past four. */
const TURN = 270;
const RADIUS = 13;

/**
 * A point on the rim for a share of the range, in the 32 × 32 drawing. 0 lies at -135° (6.81
 * 25.19), 0.5 at the top (16.00 3.00), and 1 at +135°.
 */
function rim(part: number): string {
  const angle = ((part - 0.5) * TURN * Math.PI) / 180;
  return `${(16 + RADIUS * Math.sin(angle)).toFixed(2)} ${(16 - RADIUS * Math.cos(angle)).toFixed(2)}`;
}

/**
 * The ends are sorted because the arc is drawn clockwise. Beyond 180°, which is two thirds of the
 * turn, SVG needs the large-arc flag, or it would take the short way round.
 */
function arc(from: number, to: number): string {
  const [a, b] = from < to ? [from, to] : [to, from];
  return `M${rim(a)}A${RADIUS} ${RADIUS} 0 ${(b - a) * TURN > 180 ? 1 : 0} 1 ${rim(b)}`;
}

/** Pixels that go through a knob's whole range; more with Shift. */
const FULL_DRAG = 150;
const FINE_DRAG = 600;

/**
 * A drag with the main button. Each movement counts from the previous one, so pressing Shift
 * midway changes the pace without a jump.
 */
function turn(event: PointerEvent): void {
  const knob = event.currentTarget as HTMLElement;
  const slider = knob.querySelector('input');
  if (!slider || event.button !== 0) return;
  event.preventDefault();
  slider.focus({ preventScroll: true });
  capturePointer(knob, event);
  const span = Number(slider.max) - Number(slider.min);
  // Kept apart from the slider, which rounds to its steps. On a range of 24 one pixel is 0.16,
  // less than half a step of 0.5; read back from the slider, slow drags would never get anywhere.
  let value = Number(slider.value);
  let { clientY } = event;
  const stopMoving = listen(knob, 'pointermove', (move) => {
    value += ((clientY - move.clientY) / (move.shiftKey ? FINE_DRAG : FULL_DRAG)) * span;
    // Without this, a hand that went past the end would have to come all the way back before the
    // knob moved again.
    value = clamp(value, Number(slider.min), Number(slider.max));
    ({ clientY } = move);
    setRangeValue(slider, value);
  });
  for (const type of ['pointerup', 'pointercancel'] as const) listen(knob, type, stopMoving, { once: true });
}

function reset({ currentTarget }: Event): void {
  const slider = (currentTarget as HTMLElement).querySelector('input');
  if (slider) setRangeValue(slider, 0);
}

/** One notch is two steps, with Shift one. */
function wheel(event: WheelEvent): void {
  const slider = (event.currentTarget as HTMLElement).querySelector('input');
  // With Shift, browsers turn the wheel sideways.
  const way = Math.sign(event.deltaY || event.deltaX);
  // Left before preventDefault, so the page keeps wheel events that the knob has no use for.
  if (!slider || way === 0) return;
  event.preventDefault();
  // Turning down lowers the value: one notch on Low takes off 1 dB, with Shift 0.5.
  setRangeValue(slider, Number(slider.value) - way * Number(slider.step) * (event.shiftKey ? 1 : 2));
}

/**
 * The range input holds the value and the drawing follows it. `live` compares with what the input
 * holds now, not with the last rendering, because a drag changes it in between.
 */
export function knob(track: string, name: string, row: Knob, value: number): TemplateResult {
  const { label, param, range, text } = row;
  const [min, max, step] = range;
  const part = (value - min) / (max - min);
  // The lit arc starts where the value is 0: in the middle for ranges around zero, at the left end
  // for Comp. Low at -6 has the part 0.25 and lights from there to 0.5.
  const middle = min < 0 ? 0.5 : 0;
  return html`<div class="mxk" title="${label}: drag up or down, double-click to reset"
      @pointerdown=${turn} @dblclick=${reset} @wheel=${wheel}>
    <svg viewBox="0 0 32 32" aria-hidden="true">${svg`<path d=${arc(0, 1)}></path>
      <path class="on" d=${Math.abs(part - middle) > 0.001 ? arc(middle, part) : ''}></path>
      <path class="at" d="M16 16L${rim(part)}"></path>`}</svg>
    <input type="range" class="raw" min=${min} max=${max} step=${step} .value=${live(String(value))}
      data-mx=${placeData({ kind: 'track', of: track, param })} aria-label="${name} ${label}" aria-valuetext=${text(value)}>
    <span>${label}</span><output>${text(value)}</output>
  </div>`;
}

// ---------------------------------------------------------------- Faders

const FADER_MARKS = [12, 6, 0, -6, -12, -24, -40, -60] as const;
const STEP_DB = 0.5;

/**
 * Marks are placed by their share of the range from the top: with a lowest of -60, the 0 stands at
 * 12 / 72, or 16.7%.
 */
export function fader(place: Place, name: string, lowest: number, value: number): TemplateResult {
  const top = 12;
  // Lower marks would land below 100%, outside the scale.
  const marks = FADER_MARKS.filter((mark) => mark >= lowest);
  return html`<input type="range" class="mxv" min=${lowest} max=${top} step=${STEP_DB} .value=${live(String(value))}
      data-mx=${placeData(place)} aria-label=${name} aria-valuetext=${decibels(value)}>
    <div class="mxscale of-fader" aria-hidden="true">${marks.map(
      (mark) =>
        html`<i class=${mark === 0 ? 'zero' : ''} style="top:${(100 * (top - mark)) / (top - lowest)}%">${scaleMark(mark)}</i>`,
    )}</div>`;
}
