/** What all colour wheels share: a canvas whose point is moved by pointer and by keys. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { capturePointer } from '../../../shell';
import { dragStep, edit, fmtSigned, keyStep, type Wheel, type WheelOffset } from '../../core';

/** On a wheel, whose rim is 1 from its centre; y upwards. */
export interface WheelPlace {
  x: number;
  y: number;
}

export const CENTRE: WheelOffset = { x: 0, y: 0, l: 0 };

/** The nearest place that lies on the wheel, in steps of so many to its rim. */
export function onWheel(x: number, y: number, steps = 100): WheelPlace {
  const over = Math.max(1, Math.hypot(x, y));
  const rounded = (value: number) => Math.round((steps * value) / over) / steps || 0;
  return { x: rounded(x), y: rounded(y) };
}

const ARROWS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, 1],
  ArrowDown: [0, -1],
};
const KEY_STEP = 0.02;

/**
 * Where an arrow key moves something that can be dragged, x to the right and y upwards; none for other keys. What is held
 * down is one step to undo.
 */
export function arrowMove(event: KeyboardEvent, small = KEY_STEP): readonly [x: number, y: number] | null {
  const arrow = ARROWS[event.key];
  if (!arrow) return null;
  keyStep(event);
  const step = event.shiftKey ? 5 * small : small;
  return [arrow[0] * step, arrow[1] * step];
}

export interface WheelCanvas {
  wheel: Wheel;
  name: string;
  size: number;
  offset: WheelOffset;
  /** Steps from the centre to the rim. */
  steps: number;
  draw(canvas: HTMLCanvasElement, offset: WheelOffset): void;
  placeAt(event: PointerEvent, canvas: HTMLCanvasElement): WheelPlace;
  /** Changes the wheel and draws it again. */
  move(change: (old: WheelPlace) => WheelPlace): void;
}

export function wheelCanvas(given: WheelCanvas): TemplateResult {
  const { wheel, name, size, offset, steps, draw, placeAt, move } = given;
  const press = (event: PointerEvent) => {
    const canvas = event.currentTarget as HTMLCanvasElement;
    capturePointer(canvas, event);
    const follow = (moved: PointerEvent) => move(() => placeAt(moved, canvas));
    dragStep(event, follow);
    follow(event);
  };
  const pressKey = (event: KeyboardEvent) => {
    const by = arrowMove(event);
    if (!by) return;
    event.stopPropagation();
    move(({ x, y }) => onWheel(x + by[0], y + by[1], steps));
  };
  const drawn = (canvas?: Element) => {
    if (canvas) draw(canvas as HTMLCanvasElement, offset);
  };
  return html`<canvas width=${size} height=${size} data-wheel=${wheel} title=${name} tabindex="0" role="slider"
    aria-label="${name} colour" aria-valuenow=${offset.x}
    aria-valuetext="${fmtSigned(offset.x)} across, ${fmtSigned(offset.y)} up" ${ref(drawn)}
    @pointerdown=${press} @keydown=${pressKey} @dblclick=${() => edit(() => move(() => onWheel(0, 0)))}></canvas>`;
}
