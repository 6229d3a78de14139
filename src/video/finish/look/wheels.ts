/** Three colour wheels: what the dark, the middle and the bright parts of a picture lean towards. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { capturePointer } from '../../../shell';
import {
  dragStep,
  editClip,
  fmtSigned,
  type Inspected,
  inspectedClip,
  keyStep,
  redrawSoon,
  sliderField,
  type TimelineClip,
  type WheelOffset,
} from '../../core';

type Wheel = 'sh' | 'mid' | 'hi';

const WHEELS: readonly (readonly [Wheel, string])[] = [
  ['sh', 'Shadows'],
  ['mid', 'Midtones'],
  ['hi', 'Highlights'],
];
const SIZE = 180;
const RADIUS = SIZE / 2 - 8;
const CENTRE: WheelOffset = { x: 0, y: 0, l: 0 };

function drawWheel(canvas: HTMLCanvasElement, { x, y }: WheelOffset): void {
  const pen = canvas.getContext('2d')!;
  const middle = SIZE / 2;
  pen.clearRect(0, 0, SIZE, SIZE);
  const disc = (style: string | CanvasGradient) => {
    pen.fillStyle = style;
    pen.beginPath();
    pen.arc(middle, middle, RADIUS, 0, 2 * Math.PI);
    pen.fill();
  };
  const hues = pen.createConicGradient(0, middle, middle);
  for (let k = 0; k <= 6; k++) hues.addColorStop(k / 6, `hsl(${-60 * k}, 70%, 50%)`);
  disc(hues);
  const dark = pen.createRadialGradient(middle, middle, 0, middle, middle, RADIUS);
  dark.addColorStop(0, 'rgba(40,44,52,1)');
  dark.addColorStop(1, 'rgba(40,44,52,0)');
  disc(dark);
  pen.strokeStyle = 'rgba(255,255,255,0.5)';
  pen.lineWidth = 1;
  pen.beginPath();
  for (const [dx, dy] of [
    [8, 0],
    [0, 8],
  ] as const) {
    pen.moveTo(middle - dx, middle - dy);
    pen.lineTo(middle + dx, middle + dy);
  }
  pen.stroke();
  pen.fillStyle = '#fff';
  pen.strokeStyle = '#000';
  pen.lineWidth = 3;
  pen.beginPath();
  pen.arc(middle + x * RADIUS, middle - y * RADIUS, 9, 0, 2 * Math.PI);
  pen.fill();
  pen.stroke();
}

/** Where a place on the canvas lies on the wheel, whose rim is 1 from its centre. */
export function wheelPlace(x: number, y: number): { x: number; y: number } {
  return onWheel((x - 0.5) * 2.4, (0.5 - y) * 2.4);
}

/** The nearest place that lies on the wheel, in steps of so many to its rim. */
export function onWheel(x: number, y: number, steps = 100): { x: number; y: number } {
  const over = Math.max(1, Math.hypot(x, y));
  const rounded = (value: number) => Math.round((steps * value) / over) / steps || 0;
  return { x: rounded(x), y: rounded(y) };
}

function moveTo(
  canvas: HTMLCanvasElement,
  clip: TimelineClip,
  wheel: Wheel,
  place: { x: number; y: number },
): void {
  const moved = { ...CENTRE, ...clip.fx.wheels?.[wheel], ...place };
  clip.fx.wheels = { ...clip.fx.wheels, [wheel]: moved };
  clip.fx.look = 'custom';
  drawWheel(canvas, moved);
  redrawSoon();
}

function press(event: PointerEvent, wheel: Wheel): void {
  const canvas = event.currentTarget as HTMLCanvasElement;
  const clip = inspectedClip();
  if (!clip) return;
  capturePointer(canvas, event);
  const apply = ({ clientX, clientY }: PointerEvent) => {
    const { height, left, top, width } = canvas.getBoundingClientRect();
    moveTo(canvas, clip, wheel, wheelPlace((clientX - left) / width, (clientY - top) / height));
  };
  dragStep(event, apply);
  apply(event);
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

function pressKey(event: KeyboardEvent, wheel: Wheel): void {
  const canvas = event.currentTarget as HTMLCanvasElement;
  const clip = inspectedClip();
  const by = clip && arrowMove(event);
  if (!by) return;
  const { x, y } = { ...CENTRE, ...clip.fx.wheels?.[wheel] };
  moveTo(canvas, clip, wheel, onWheel(x + by[0], y + by[1]));
}

function centre(wheel: Wheel): void {
  editClip((clip) => {
    const { l } = clip.fx.wheels?.[wheel] ?? CENTRE;
    clip.fx.wheels = { ...clip.fx.wheels, [wheel]: { ...CENTRE, l } };
  });
}

function reset(): void {
  editClip((clip) => {
    delete clip.fx.wheels;
  });
}

const placeText = ({ x, y }: WheelOffset) => `${fmtSigned(x)} across, ${fmtSigned(y)} up`;

export function wheelsSection({ item }: Inspected): TemplateResult {
  const { wheels } = (item as TimelineClip).fx;
  const offsetOf = (wheel: Wheel) => ({ ...CENTRE, ...wheels?.[wheel] });
  const draw = (wheel: Wheel) => (canvas?: Element) => {
    if (canvas) drawWheel(canvas as HTMLCanvasElement, offsetOf(wheel));
  };
  return html`<div class="vwheels">${WHEELS.map(
    ([wheel, name]) =>
      html`<figure><canvas width=${SIZE} height=${SIZE} data-wheel=${wheel} title=${name} ${ref(draw(wheel))}
        tabindex="0" role="slider" aria-label="${name} colour" aria-valuenow=${offsetOf(wheel).x}
        aria-valuetext=${placeText(offsetOf(wheel))} @keydown=${(event: KeyboardEvent) => pressKey(event, wheel)}
        @pointerdown=${(event: PointerEvent) => press(event, wheel)} @dblclick=${() => centre(wheel)}></canvas><figcaption>${name}</figcaption></figure>`,
  )}</div>
    ${WHEELS.map(([wheel, name]) => {
      const { l } = offsetOf(wheel);
      return sliderField(`fx.wheels.${wheel}.l`, name, -1, 1, 0.01, l, fmtSigned(l));
    })}
    <div class="btnrow"><button class="btn" @click=${reset}>Reset wheels</button></div>`;
}
