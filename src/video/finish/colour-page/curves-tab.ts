/** The second tab: a tone curve for all colours, and one for each. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { capturePointer, clamp } from '../../../shell';
import {
  CURVE_CHANNELS,
  type CurveChannel,
  type CurvePoint,
  curvePts,
  dragStep,
  edit,
  renderInspector,
  type TimelineClip,
} from '../../core';
import { grabPoint, movePoint } from '../look/curves';
import { arrowMove } from '../look/wheels';
import { COLOUR_PAGE } from './state';
import { changeTarget, colourClip, gradeTarget } from './target';

const LABELS: Readonly<Record<CurveChannel, readonly [label: string, name: string, colour: string]>> = {
  m: ['Y', 'All colours', '#e8e8e8'],
  r: ['R', 'Red', '#ff6b6b'],
  g: ['G', 'Green', '#6bdc8b'],
  b: ['B', 'Blue', '#6ba8ff'],
};
const [WIDTH, HEIGHT, MARGIN] = [640, 420, 18];
const [INNER_WIDTH, INNER_HEIGHT] = [WIDTH - 2 * MARGIN, HEIGHT - 2 * MARGIN];
/** Canvas pixels within which a press takes the point that is there. */
const REACH = 14;
const STRAIGHT: readonly CurvePoint[] = [
  [0, 0],
  [1, 1],
];

/** The point that is held, or was last. */
let held: number | null = null;

const placed = ([x, y]: CurvePoint) => [MARGIN + x * INNER_WIDTH, MARGIN + (1 - y) * INNER_HEIGHT] as const;

function pointsOf(clip: TimelineClip | null): readonly CurvePoint[] {
  const points = clip && gradeTarget(clip).curves?.[COLOUR_PAGE.ch];
  return points?.length ? points : STRAIGHT;
}

function setPoints(points: readonly CurvePoint[]): void {
  const clip = colourClip();
  if (clip) changeTarget({ curves: { ...gradeTarget(clip).curves, [COLOUR_PAGE.ch]: [...points] } });
}

function drawCurveEditor(canvas: HTMLCanvasElement, clip: TimelineClip): void {
  const pen = canvas.getContext('2d')!;
  const { curves } = gradeTarget(clip);
  const line = (style: string, width: number, points: Iterable<CurvePoint>) => {
    pen.strokeStyle = style;
    pen.lineWidth = width;
    pen.beginPath();
    for (const point of points) pen.lineTo(...placed(point));
    pen.stroke();
  };
  pen.fillStyle = '#0d1014';
  pen.fillRect(0, 0, WIDTH, HEIGHT);
  for (const at of [0, 0.25, 0.5, 0.75, 1]) {
    line('rgba(255,255,255,.1)', 1, [
      [at, 0],
      [at, 1],
    ]);
    line('rgba(255,255,255,.1)', 1, [
      [0, at],
      [1, at],
    ]);
  }
  line('rgba(255,255,255,.18)', 1, STRAIGHT);
  // The one that is worked on lies over the others.
  const shown = CURVE_CHANNELS.filter((channel) => channel !== COLOUR_PAGE.ch && curves?.[channel]);
  for (const channel of [...shown, COLOUR_PAGE.ch]) {
    const isCurrent = channel === COLOUR_PAGE.ch;
    pen.globalAlpha = isCurrent ? 1 : 0.35;
    const table = curvePts(curves?.[channel] ?? STRAIGHT);
    line(
      LABELS[channel][2],
      isCurrent ? 2 : 1.2,
      Array.from(table, (y, i): CurvePoint => [i / 255, y]),
    );
  }
}

/** In parts of the curve's area, and how far a press reaches there. */
function pointerOn(canvas: HTMLCanvasElement, { clientX, clientY }: MouseEvent): CurvePoint {
  const { left, top, width, height } = canvas.getBoundingClientRect();
  const x = (((clientX - left) / width) * WIDTH - MARGIN) / INNER_WIDTH;
  const y = (((clientY - top) / height) * HEIGHT - MARGIN) / INNER_HEIGHT;
  return [clamp(x, 0, 1), clamp(1 - y, 0, 1)];
}

/** The ends stay at the sides. */
function shift(points: readonly CurvePoint[], i: number, [x, y]: CurvePoint): void {
  const end = i === 0 ? 0 : i === points.length - 1 ? 1 : x;
  setPoints(movePoint(points, i, [end, y]));
}

function press(event: PointerEvent): void {
  const canvas = event.currentTarget as HTMLCanvasElement;
  capturePointer(canvas, event);
  const { points, index } = grabPoint(pointsOf(colourClip()), pointerOn(canvas, event), REACH / INNER_WIDTH);
  held = index;
  dragStep(event, (moved) => shift(pointsOf(colourClip()), index, pointerOn(canvas, moved)));
  if (points.length !== pointsOf(colourClip()).length) setPoints(points);
  else renderInspector();
}

function removePoint(i: number): void {
  edit(() => {
    const points = pointsOf(colourClip());
    if (i <= 0 || i >= points.length - 1) return false;
    held = null;
    setPoints(points.toSpliced(i, 1));
    return true;
  });
}

function removeUnder(event: MouseEvent): void {
  const before = pointsOf(colourClip());
  const at = pointerOn(event.currentTarget as HTMLCanvasElement, event);
  const { points, index } = grabPoint(before, at, REACH / INNER_WIDTH);
  if (points.length === before.length) removePoint(index);
}

function pressKey(event: KeyboardEvent, i: number): void {
  if (event.key === 'Delete' || event.key === 'Backspace') {
    event.preventDefault();
    event.stopPropagation();
    removePoint(i);
    return;
  }
  const by = arrowMove(event, 0.01);
  const points = pointsOf(colourClip());
  const point = points[i];
  if (!by || !point) return;
  event.stopPropagation();
  held = i;
  shift(points, i, [point[0] + by[0], clamp(point[1] + by[1], 0, 1)]);
}

function reset(): void {
  edit(() => {
    const clip = colourClip();
    const { [COLOUR_PAGE.ch]: gone, ...others } = (clip && gradeTarget(clip).curves) ?? {};
    if (!gone) return false;
    held = null;
    changeTarget({ curves: others });
    return true;
  });
}

/** As the scopes count: in tenths of a thousand, as ten bits do. */
const level = (part: number) => Math.round(part * 1023);

export function curvesTab(clip: TimelineClip): TemplateResult {
  const points = pointsOf(clip);
  const choose = (channel: CurveChannel) => {
    COLOUR_PAGE.ch = channel;
    held = null;
    renderInspector();
  };
  const point = held === null ? undefined : points[held];
  const draw = (canvas?: Element) => {
    if (canvas) drawCurveEditor(canvas as HTMLCanvasElement, clip);
  };
  return html`<div class="cpcurve">
      <canvas width=${WIDTH} height=${HEIGHT} id="cpCurve" ${ref(draw)} @pointerdown=${press} @dblclick=${removeUnder}
        aria-label="Curve: click to add a point, drag to move, double-click to remove"></canvas>
      ${points.map((one, i) => {
        const [x, y] = placed(one);
        return html`<i role="slider" tabindex="0" class=${i === held ? 'cur' : ''} aria-label="Point ${i + 1}" aria-valuenow=${level(one[1])}
          aria-valuetext="In ${level(one[0])}, out ${level(one[1])}" style="left:${(100 * x) / WIDTH}%;top:${(100 * y) / HEIGHT}%"
          @keydown=${(event: KeyboardEvent) => pressKey(event, i)}></i>`;
      })}
    </div>
    <div class="cpside">
      <div class="seg" role="group" aria-label="Channel">${CURVE_CHANNELS.map((channel) => {
        const [label, name] = LABELS[channel];
        return html`<button title=${name} aria-label=${name} aria-pressed=${String(channel === COLOUR_PAGE.ch)}
          @click=${() => choose(channel)}>${label}</button>`;
      })}</div>
      <button class="btn" @click=${reset}>Reset curve</button>
      <p class="hint">Click to add a point, drag to shape it, double-click a point to remove it. Hold the outer points to set black and white.</p>
      <output>${point ? `In ${level(point[0])} → out ${level(point[1])}` : ''}</output>
    </div>`;
}
