/** Levels and the tone curve of photos and adjustment layers. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { capturePointer, clamp, hintText } from '../../../shell';
import { setLayerProp } from '../commands/layers';
import { layerById } from '../document';
import { endLiveEdit } from '../history/live-edit';
import { imCurveLut } from '../photo/levels';
import type { RightSection, Shown } from '../tables/panels';
import type { AdjustLayer, PhotoAdjust, PixelLayer } from '../types';
import { editField, layerSlider } from './fields';

type Toned = PixelLayer | AdjustLayer;
type Curve = NonNullable<PhotoAdjust['curve']>;

const SIDE = 240;
/**
 * A part of the side, as are all places on the curve: 0.06 of 240 is a little over 14 units of the
 * canvas.
 */
const REACH = 0.06;
/** Points keep this far apart, so that the line stays a line. */
const APART = 0.01;
const KEY_STEP = 0.01;

/**
 * Up is positive, as on the curve and unlike on the screen, so `pressKey` can add these to a point
 * as they are.
 */
const ARROWS: Readonly<Record<string, readonly [right: number, up: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowDown: [0, -1],
  ArrowUp: [0, 1],
};

/**
 * Output equals input. It stands in for a missing curve, is the target of "Reset" and is drawn as
 * the line to compare with. Being shared, it must not be changed in place.
 */
const STRAIGHT: Curve = [
  [0, 0],
  [1, 1],
];

const PRESETS: readonly (readonly [label: string, curve: Curve])[] = [
  [
    'More contrast',
    [
      [0, 0],
      [0.25, 0.18],
      [0.75, 0.84],
      [1, 1],
    ],
  ],
  [
    'Faded',
    [
      [0, 0.1],
      [1, 0.92],
    ],
  ],
  [
    'Brighter',
    [
      [0, 0],
      [0.5, 0.62],
      [1, 1],
    ],
  ],
  [
    'Darker',
    [
      [0, 0],
      [0.5, 0.4],
      [1, 1],
    ],
  ],
  ['Reset', STRAIGHT],
];

/**
 * An empty list counts as no curve, so callers can rely on a first and a last point. The layer
 * itself is left as it is.
 */
const curveOf = ({ adj }: Toned): Curve => (adj?.curve?.length ? adj.curve : STRAIGHT);

function drawCurve(canvas: HTMLCanvasElement, points: Curve): void {
  const context = canvas.getContext('2d')!;
  context.clearRect(0, 0, SIDE, SIDE);
  // Places run from 0 to 1 with y upwards, while a canvas counts y downwards; hence `1 - y`. On an
  // empty path the first `lineTo` only sets the start, so no `moveTo` is needed.
  const line = (colour: string, width: number, places: Iterable<readonly [number, number]>) => {
    context.strokeStyle = colour;
    context.lineWidth = width;
    context.beginPath();
    for (const [x, y] of places) context.lineTo(x * SIDE, (1 - y) * SIDE);
    context.stroke();
  };
  for (const at of [0.25, 0.5, 0.75]) {
    line('#2a323d', 1, [
      [at, 0],
      [at, 1],
    ]);
    line('#2a323d', 1, [
      [0, at],
      [1, at],
    ]);
  }
  line('#3a4552', 1, STRAIGHT);
  // The line is drawn from the lookup table that `imCurveLut` makes of the points, not from point
  // to point. Index and level are both divided by 255 to fit the 0 to 1 scale.
  line(
    '#e3c58c',
    2,
    Array.from(imCurveLut(points), (level, n) => [n / 255, level / 255] as const),
  );
  context.fillStyle = '#fff';
  for (const [x, y] of points) {
    context.beginPath();
    context.arc(x * SIDE, (1 - y) * SIDE, 4.5, 0, 2 * Math.PI);
    context.fill();
  }
}

/**
 * Measures against the size on screen, which may differ from the 240 of the canvas. In a box 200
 * high, 50 from the top gives y = 0.75. Clamping keeps a drag that leaves the box on its edge.
 */
function placeOf({ currentTarget, clientX, clientY }: MouseEvent): [x: number, y: number] {
  const { left, top, width, height } = (currentTarget as Element).getBoundingClientRect();
  return [clamp((clientX - left) / width, 0, 1), clamp(1 - (clientY - top) / height, 0, 1)];
}

/**
 * Gives the first point within reach, not the nearest one, and -1 if there is none.
 */
const pointNear = (curve: Curve, [x, y]: [number, number]) =>
  curve.findIndex(([px, py]) => Math.hypot(px - x, py - y) < REACH);

/** The point in the hand. */
let held = -1;

/**
 * Goes through `editField`, so the many changes of one drag stay a single live edit until
 * `endLiveEdit` is called.
 */
function setCurve({ id }: Toned, curve: Curve): void {
  editField(id, 'adj.curve', curve);
}

/**
 * The ends keep x at 0 and 1 and move only up and down. A point between them stops 0.01 short of
 * its neighbours: with x at 0, 0.25, 0.75 and 1, the second may go from 0.01 to 0.74. The order of
 * points thus never changes, so an index stays valid during a drag. Callers must limit y
 * themselves.
 */
function movePoint(layer: Toned, at: number, [x, y]: [number, number]): void {
  const curve = curveOf(layer);
  const last = curve.length - 1;
  const low = at === 0 ? 0 : at === last ? 1 : curve[at - 1]![0] + APART;
  const high = at === 0 ? 0 : at === last ? 1 : curve[at + 1]![0] - APART;
  setCurve(layer, curve.with(at, [clamp(x, low, high), y]));
}

function press(layer: Toned, event: PointerEvent): void {
  if (event.button !== 0) return;
  capturePointer(event.currentTarget as Element, event);
  const place = placeOf(event);
  const curve = curveOf(layer);
  // A press near a point only takes hold of it. Elsewhere it adds a point and holds that one, so
  // the same gesture can go on to drag it.
  held = pointNear(curve, place);
  if (held >= 0) return;
  const more = [...curve, place].toSorted(([a], [b]) => a - b);
  // `indexOf` compares by identity and sorting keeps the very same array, so this finds the new
  // point even if another has equal numbers.
  held = more.indexOf(place);
  setCurve(layer, more);
}

/**
 * Both ends must stay, and the test also turns away the -1 that `pointNear` gives for a
 * double-click with no point near.
 */
function removePoint(layer: Toned, at: number): void {
  const curve = curveOf(layer);
  if (at > 0 && at < curve.length - 1) setLayerProp(layer, 'adj.curve', curve.toSpliced(at, 1));
}

function pressKey(layer: Toned, at: number, event: KeyboardEvent): void {
  const arrow = ARROWS[event.key];
  const isDelete = event.key === 'Delete' || event.key === 'Backspace';
  if (!arrow && !isDelete) return;
  // Only reached for arrows and the delete keys, so Tab and the rest keep their meaning. These
  // keys must neither scroll nor reach handlers further up.
  event.preventDefault();
  event.stopPropagation();
  if (!arrow) {
    removePoint(layer, at);
    return;
  }
  const [x, y] = curveOf(layer)[at]!;
  const step = event.shiftKey ? 5 * KEY_STEP : KEY_STEP;
  // Only y is limited here, as `movePoint` limits x. Shift and the up arrow take a point from 0.62
  // to 0.67.
  movePoint(layer, at, [x + step * arrow[0], clamp(y + step * arrow[1], 0, 1)]);
}

function curveEditor(layer: Toned): TemplateResult {
  // A gesture goes on while the panel is drawn again, and undo puts another record in the layer's place.
  const current = () => (layerById(layer.id) as Toned | undefined) ?? layer;
  // A new function at each rendering, which makes lit-html call it again and so redraws the canvas
  // with the present points. It is also called with undefined when the old one is let go.
  const draw = (canvas?: Element) => canvas && drawCurve(canvas as HTMLCanvasElement, curveOf(layer));
  // Serves a cancelled pointer as well; otherwise `held` would stay set and later moves without a
  // press would go on dragging.
  const release = () => {
    held = -1;
    endLiveEdit();
  };
  const percent = (part: number) => `${Math.round(100 * part)}%`;
  // The canvas shows the points; those over it are for the keyboard.
  const forKeys = ([x, y]: Curve[number], at: number) =>
    html`<i role="slider" tabindex="0" aria-label="Point ${at + 1}" aria-valuenow=${Math.round(100 * y)}
      aria-valuetext="In ${percent(x)}, out ${percent(y)}" style="left:${100 * x}%;bottom:${100 * y}%"
      @keydown=${(event: KeyboardEvent) => pressKey(current(), at, event)} @keyup=${endLiveEdit}></i>`;
  return html`<div class="imcurve"><canvas width=${SIDE} height=${SIDE} role="img" aria-label="Curve" ${ref(draw)}
      @pointerdown=${(event: PointerEvent) => press(current(), event)}
      @pointermove=${(event: PointerEvent) => held >= 0 && movePoint(current(), held, placeOf(event))}
      @pointerup=${release} @pointercancel=${release}
      @dblclick=${(event: MouseEvent) => removePoint(current(), pointNear(curveOf(current()), placeOf(event)))}></canvas>
      ${curveOf(layer).map(forKeys)}</div>
    <div class="chips">${PRESETS.map(
      ([label, curve]) =>
        html`<button class="chip" @click=${() => setLayerProp(layer, 'adj.curve', curve)}>${label}</button>`,
    )}</div>
    <p class="note">${hintText('Drag the line. Double-click a point to remove it.')}</p>`;
}

/**
 * Lets through just the types that `Toned` stands for, on which the cast in the body of "Curves"
 * relies.
 */
const hasTones = ({ layer }: Shown) =>
  layer?.type === 'image' || layer?.type === 'raster' || layer?.type === 'adjust';

export const TONES: readonly RightSection[] = [
  {
    id: 'levels',
    order: 600,
    title: 'Levels',
    folded: true,
    when: hasTones,
    // A layer without these values shows 0, 255 and 1, the last argument of each slider or its
    // default.
    body: ({ layer }) => html`${layerSlider(layer!, 'adj.lvB', 'Black point', [0, 200])}
      ${layerSlider(layer!, 'adj.lvW', 'White point', [55, 255], 255)}
      ${layerSlider(layer!, 'adj.gam', 'Midtones', [0.3, 3, 0.01], 1)}`,
  },
  {
    id: 'curves',
    order: 700,
    title: 'Curves',
    folded: true,
    when: hasTones,
    body: ({ layer }) => curveEditor(layer as Toned),
  },
];
