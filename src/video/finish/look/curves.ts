/** The tone curve of a clip, for all colours or one of them. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { capturePointer, clamp } from '../../../shell';
import {
  CURVE_CHANNELS,
  type CurveChannel,
  type CurvePoint,
  curvePts,
  dragStep,
  editClip,
  type Inspected,
  inspectedClip,
  redrawSoon,
  renderInspector,
  type TimelineClip,
} from '../../core';

const TABS: Readonly<Record<CurveChannel, readonly [label: string, colour: string]>> = {
  m: ['All', '#e8e8e8'],
  r: ['Red', '#ff6b6b'],
  g: ['Green', '#6bdc8b'],
  b: ['Blue', '#6ba8ff'],
};
const SIZE = 480;
/** Around the curve, as a part of the canvas: its ends lie in the corners, and their points would be cut off. */
const MARGIN = 0.03;
const INNER = 1 - 2 * MARGIN;
const STRAIGHT: readonly CurvePoint[] = [
  [0, 0],
  [1, 1],
];

let channel: CurveChannel = 'm';

const pointsOf = (clip: TimelineClip) => clip.fx.curves?.[channel] ?? STRAIGHT;

export function drawCurve(canvas: HTMLCanvasElement, points: readonly CurvePoint[], colour: string): void {
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = '#0d1014';
  pen.fillRect(0, 0, SIZE, SIZE);
  const placed = (x: number, y: number) =>
    [(MARGIN + x * INNER) * SIZE, (MARGIN + (1 - y) * INNER) * SIZE] as const;
  const line = (style: string, width: number, ...places: (readonly [number, number])[]) => {
    pen.strokeStyle = style;
    pen.lineWidth = width;
    pen.beginPath();
    for (const [x, y] of places) pen.lineTo(...placed(x, y));
    pen.stroke();
  };
  for (const at of [0.25, 0.5, 0.75]) {
    line('rgba(255,255,255,0.08)', 1, [at, 0], [at, 1]);
    line('rgba(255,255,255,0.08)', 1, [0, at], [1, at]);
  }
  line('rgba(255,255,255,0.15)', 1, [0, 0], [1, 1]);
  line(colour, 3, ...Array.from(curvePts(points), (y, i) => [i / 255, y] as const));
  pen.fillStyle = colour;
  for (const [x, y] of points) {
    pen.beginPath();
    pen.arc(...placed(x, y), 9, 0, 2 * Math.PI);
    pen.fill();
  }
}

function curvePoint({ clientX, clientY }: MouseEvent, canvas: HTMLCanvasElement): CurvePoint {
  const { height, left, top, width } = canvas.getBoundingClientRect();
  const inside = (part: number) => clamp((part - MARGIN) / INNER, 0, 1);
  return [inside((clientX - left) / width), 1 - inside((clientY - top) / height)];
}

/** Points with one of them moved; it can't pass its neighbours, and the ends stick to the sides. */
export function movePoint(points: readonly CurvePoint[], i: number, [x, y]: CurvePoint): CurvePoint[] {
  const last = points.length - 1;
  let to = clamp(x, i > 0 ? points[i - 1]![0] + 0.01 : 0, i < last ? points[i + 1]![0] - 0.01 : 1);
  if (i === 0 && to < 0.05) to = 0;
  if (i === last && to > 0.95) to = 1;
  return points.map((point, k) => (k === i ? [to, y] : point));
}

/** The point under the pointer, or a new one there. */
export function grabPoint(
  points: readonly CurvePoint[],
  at: CurvePoint,
  reach: number,
): { points: readonly CurvePoint[]; index: number } {
  const index = points.findIndex(([x, y]) => Math.hypot(x - at[0], y - at[1]) <= reach);
  if (index >= 0) return { points, index };
  const more = [...points, at].sort(([a], [b]) => a - b);
  return { points: more, index: more.indexOf(at) };
}

/** In pixels, how near a press must be. */
const REACH = 21;

function press(event: PointerEvent): void {
  const canvas = event.currentTarget as HTMLCanvasElement;
  const clip = inspectedClip();
  if (!clip) return;
  capturePointer(canvas, event);
  const grabbed = grabPoint(pointsOf(clip), curvePoint(event, canvas), REACH / canvas.clientWidth);
  const show = (points: readonly CurvePoint[]) => {
    clip.fx.curves = { ...clip.fx.curves, [channel]: [...points] };
    clip.fx.look = 'custom';
    drawCurve(canvas, points, TABS[channel][1]);
    redrawSoon();
  };
  dragStep(event, (moved) => show(movePoint(pointsOf(clip), grabbed.index, curvePoint(moved, canvas))));
  if (grabbed.points.length !== pointsOf(clip).length) show(grabbed.points);
}

function removePoint(event: MouseEvent): void {
  const canvas = event.currentTarget as HTMLCanvasElement;
  const [x, y] = curvePoint(event, canvas);
  editClip((clip) => {
    const points = pointsOf(clip);
    const gone = points.findIndex(
      ([px, py], i) => i > 0 && i < points.length - 1 && Math.hypot(px - x, py - y) <= 0.05,
    );
    if (gone < 0) return false;
    clip.fx.curves = { ...clip.fx.curves, [channel]: points.filter((_, i) => i !== gone) };
    return true;
  });
}

function reset(): void {
  editClip((clip) => {
    const { [channel]: _, ...others } = clip.fx.curves ?? {};
    clip.fx.curves = others;
  });
}

export function curvesSection({ item }: Inspected): TemplateResult {
  const points = pointsOf(item as TimelineClip);
  const draw = (canvas?: Element) => {
    if (canvas) drawCurve(canvas as HTMLCanvasElement, points, TABS[channel][1]);
  };
  const choose = (wanted: CurveChannel) => {
    channel = wanted;
    renderInspector();
  };
  return html`<div class="seg">${CURVE_CHANNELS.map(
    (one) =>
      html`<button aria-pressed=${String(one === channel)} @click=${() => choose(one)}>${TABS[one][0]}</button>`,
  )}</div>
    <canvas id="vCurve" width=${SIZE} height=${SIZE} ${ref(draw)} @pointerdown=${press} @dblclick=${removePoint}
      aria-label="Tone curve. Click to add a point, drag to move, double-click to remove."></canvas>
    <div class="btnrow"><button class="btn" @click=${reset}>Reset curve</button></div>`;
}
