/** The second tab: a tone curve for all colours, and one for each. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { clamp } from '../../../shell';
import {
  CURVE_CHANNELS,
  type CurveChannel,
  type CurvePoint,
  edit,
  renderInspector,
  type TimelineClip,
} from '../../core';
import { CURVE_COLOURS, CurvePlane, dragPoint, grabPoint, movePoint, STRAIGHT } from '../look/curve-plane';
import { arrowMove } from '../look/wheel-canvas';
import { COLOUR_PAGE } from './state';
import { changeTarget, colourClip, gradeTarget } from './target';

const LABELS: Readonly<Record<CurveChannel, readonly [label: string, name: string]>> = {
  m: ['Y', 'All colours'],
  r: ['R', 'Red'],
  g: ['G', 'Green'],
  b: ['B', 'Blue'],
};
const PLANE = new CurvePlane(640, 420, 18);
/** How near a press must be to a point, in parts of the plane. */
const REACH = 14 / 604;

/** The point that is held, or was last. */
let held: number | null = null;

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
  PLANE.clear(pen, [0, 0.25, 0.5, 0.75, 1], 0.1, 0.18);
  // The one that is worked on lies over the others.
  const shown = CURVE_CHANNELS.filter((channel) => channel !== COLOUR_PAGE.ch && curves?.[channel]);
  for (const channel of [...shown, COLOUR_PAGE.ch]) {
    const isCurrent = channel === COLOUR_PAGE.ch;
    pen.globalAlpha = isCurrent ? 1 : 0.35;
    PLANE.curve(pen, curves?.[channel] ?? STRAIGHT, CURVE_COLOURS[channel], isCurrent ? 2 : 1.2);
  }
}

/** The ends stay at the sides. */
function shift(points: readonly CurvePoint[], i: number, [x, y]: CurvePoint): CurvePoint[] {
  const end = i === 0 ? 0 : i === points.length - 1 ? 1 : x;
  return movePoint(points, i, [end, y]);
}

function press(event: PointerEvent): void {
  const points = () => pointsOf(colourClip());
  held = dragPoint(event, { plane: PLANE, reach: REACH, points, change: setPoints, move: shift });
  renderInspector();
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
  const at = PLANE.pointAt(event, event.currentTarget as HTMLCanvasElement);
  const { points, index } = grabPoint(before, at, REACH);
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
  setPoints(shift(points, i, [point[0] + by[0], clamp(point[1] + by[1], 0, 1)]));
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
      <canvas width=${PLANE.width} height=${PLANE.height} id="cpCurve" ${ref(draw)} @pointerdown=${press} @dblclick=${removeUnder}
        aria-label="Curve: click to add a point, drag to move, double-click to remove"></canvas>
      ${points.map((one, i) => {
        const [x, y] = PLANE.placed(one);
        return html`<i role="slider" tabindex="0" class=${i === held ? 'cur' : ''} aria-label="Point ${i + 1}" aria-valuenow=${level(one[1])}
          aria-valuetext="In ${level(one[0])}, out ${level(one[1])}" style="left:${(100 * x) / PLANE.width}%;top:${(100 * y) / PLANE.height}%"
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
