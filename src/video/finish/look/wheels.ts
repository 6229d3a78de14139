/** Three colour wheels: what the dark, the middle and the bright parts of a picture lean towards. */
import { html, type TemplateResult } from 'lit-html';
import {
  editClip,
  fmtSigned,
  type Inspected,
  inspectedClip,
  redrawSoon,
  renderInspector,
  sliderField,
  type TimelineClip,
  type Wheel,
  type WheelOffset,
} from '../../core';
import { CENTRE, onWheel, type WheelPlace, wheelCanvas } from './wheel-canvas';

const WHEELS: readonly (readonly [Wheel, string])[] = [
  ['sh', 'Shadows'],
  ['mid', 'Midtones'],
  ['hi', 'Highlights'],
];
const SIZE = 180;
const RADIUS = SIZE / 2 - 8;

/**
 * The order of painting matters, as each layer covers the one before: hues, the dark middle, the
 * cross, then the handle on top.
 */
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
  // Canvas angles run clockwise from the right, so falling hues make them rise anticlockwise. The
  // seventh stop, at -360, is the same red as the first and closes the ring without a seam.
  for (let k = 0; k <= 6; k++) hues.addColorStop(k / 6, `hsl(${-60 * k}, 70%, 50%)`);
  disc(hues);
  // Opaque in the middle and clear at the rim, so the hues get stronger outwards.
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
  // The wheel counts y upwards and the canvas downwards, hence the minus. At x = 1 the handle's
  // centre is at 90 + 82 = 172.
  pen.arc(middle + x * RADIUS, middle - y * RADIUS, 9, 0, 2 * Math.PI);
  pen.fill();
  pen.stroke();
}

/** Where a place on the canvas lies on the wheel. */
export function wheelPlace(x: number, y: number): WheelPlace {
  // Takes shares of the canvas from its top left corner. Its edges lie at 1.2 and onWheel pulls
  // them to the rim: the top right corner gives 1.2 and 1.2, and becomes 0.71 and 0.71.
  return onWheel((x - 0.5) * 2.4, (0.5 - y) * 2.4);
}

function placeAt({ clientX, clientY }: PointerEvent, canvas: HTMLCanvasElement): WheelPlace {
  // Measured as shown on the page, so the result holds when styles give the canvas another size
  // than 180.
  const { height, left, top, width } = canvas.getBoundingClientRect();
  return wheelPlace((clientX - left) / width, (clientY - top) / height);
}

/**
 * Unlike reset, this doesn't go through editClip: wheelCanvas calls dragStep, keyStep or edit
 * around it. The clip is looked up anew on each call, and without one nothing happens.
 */
function move(wheel: Wheel, change: (old: WheelPlace) => WheelPlace): void {
  const clip = inspectedClip();
  if (!clip) return;
  const old = { ...CENTRE, ...clip.fx.wheels?.[wheel] };
  // The change brings only x and y, so the brightness l stays as it was. New objects are made,
  // which leaves CENTRE untouched.
  clip.fx.wheels = { ...clip.fx.wheels, [wheel]: { ...old, ...change(old) } };
  clip.fx.look = 'custom';
  // This also repaints the wheel: each rendering hands wheelCanvas the new offset and a new ref
  // callback, which draws it.
  renderInspector();
  redrawSoon();
}

function reset(): void {
  // The brightness of all three goes with the offsets, and offsetOf then falls back to CENTRE.
  editClip((clip) => {
    delete clip.fx.wheels;
  });
}

export function wheelsSection({ item }: Inspected): TemplateResult {
  const { wheels } = (item as TimelineClip).fx;
  const offsetOf = (wheel: Wheel) => ({ ...CENTRE, ...wheels?.[wheel] });
  const canvas = (wheel: Wheel, name: string) =>
    wheelCanvas({
      ...{ wheel, name, size: SIZE, offset: offsetOf(wheel), steps: 100, draw: drawWheel, placeAt },
      move: (change) => move(wheel, change),
    });
  return html`<div class="vwheels">${WHEELS.map(
    ([wheel, name]) => html`<figure>${canvas(wheel, name)}<figcaption>${name}</figcaption></figure>`,
  )}</div>
    ${WHEELS.map(([wheel, name]) => {
      const { l } = offsetOf(wheel);
      return sliderField(`fx.wheels.${wheel}.l`, `${name} brightness`, -1, 1, 0.01, l, fmtSigned(l));
    })}
    <div class="btnrow"><button class="btn" @click=${reset}>Reset wheels</button></div>`;
}
