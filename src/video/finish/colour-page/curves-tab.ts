/** The second tab: a tone curve for all colours, and one for each. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import {
  CURVE_CHANNELS,
  type CurveChannel,
  type CurvePoint,
  edit,
  renderInspector,
  type TimelineClip,
} from '../../core';
import {
  CURVE_COLOURS,
  CurvePlane,
  curvePoints,
  dragPoint,
  grabPoint,
  level,
  movePoint,
  STRAIGHT,
} from '../look/curve-plane';
import { COLOUR_PAGE } from './state';
import { changeTarget, colourClip, gradeTarget } from './target';

const LABELS: Readonly<Record<CurveChannel, readonly [label: string, name: string]>> = {
  m: ['Y', 'All colours'],
  r: ['R', 'Red'],
  g: ['G', 'Green'],
  b: ['B', 'Blue'],
};
/**
 * Drawing, hit tests and the canvas size in the markup share this one plane, so a press and the
 * curve are measured on the same grid.
 */
const PLANE = new CurvePlane(640, 420, 18);
/** How near a press must be to a point, in pixels of the canvas. */
const REACH = 14;

/** The point that is held, or was last. */
let held: number | null = null;

/**
 * No clip, no curve for the chosen channel and an empty list all give the straight line, so
 * callers needn't tell these cases apart.
 */
function pointsOf(clip: TimelineClip | null): readonly CurvePoint[] {
  const points = clip && gradeTarget(clip).curves?.[COLOUR_PAGE.ch];
  return points?.length ? points : STRAIGHT;
}

/**
 * Replaces the curve of the chosen channel only and carries the others over. The points are copied
 * into a new array, so the clip never holds the shared STRAIGHT itself.
 */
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
  // The chosen channel is drawn even without a curve of its own, as a straight line; another one
  // appears only if it has one. With curves for r and m and m chosen, r comes first at 0.35
  // opacity, then m on top in full.
  for (const channel of [...shown, COLOUR_PAGE.ch]) {
    const isCurrent = channel === COLOUR_PAGE.ch;
    pen.globalAlpha = isCurrent ? 1 : 0.35;
    PLANE.curve(pen, curves?.[channel] ?? STRAIGHT, CURVE_COLOURS[channel], isCurrent ? 2 : 1.2);
  }
}

/** The ends stay at the sides. */
function shift(points: readonly CurvePoint[], i: number, [x, y]: CurvePoint): CurvePoint[] {
  // Only y of an end point follows the pointer. If the last of three points is dragged to [0.8,
  // 0.9], it becomes [1, 0.9]; the middle one may take any x that movePoint allows.
  const end = i === 0 ? 0 : i === points.length - 1 ? 1 : x;
  return movePoint(points, i, [end, y]);
}

/**
 * The points are passed as a function, because each change stores a new list on the clip and the
 * drag has to go on from that one.
 */
function press(event: PointerEvent): void {
  const points = () => pointsOf(colourClip());
  held = dragPoint(event, { plane: PLANE, reach: REACH, points, change: setPoints, move: shift });
  renderInspector();
}

function removePoint(i: number): void {
  edit(() => {
    const points = pointsOf(colourClip());
    // The two ends can't go, so a curve of two points loses none. An index of -1 is refused here
    // as well.
    if (i <= 0 || i >= points.length - 1) return false;
    // The points after the removed one move down by one, so a kept index could mean a different
    // point.
    held = null;
    setPoints(points.toSpliced(i, 1));
    return true;
  });
}

function removeUnder(event: MouseEvent): void {
  const before = pointsOf(colourClip());
  const at = PLANE.pointAt(event, event.currentTarget as HTMLCanvasElement);
  const { points, index } = grabPoint(before, at, REACH, PLANE);
  // A list of the same length means that the press met a point that was already there. Otherwise
  // the index belongs to a longer list than the stored one and nothing is removed.
  if (points.length === before.length) removePoint(index);
}

function moveByKeys(points: readonly CurvePoint[], i: number): void {
  held = i;
  setPoints(points);
}

function reset(): void {
  edit(() => {
    const clip = colourClip();
    // Takes the channel out of the object instead of storing a straight line; pointsOf then falls
    // back to STRAIGHT. Without a clip or a stored curve there is nothing to reset.
    const { [COLOUR_PAGE.ch]: gone, ...others } = (clip && gradeTarget(clip).curves) ?? {};
    if (!gone) return false;
    held = null;
    changeTarget({ curves: others });
    return true;
  });
}

export function curvesTab(clip: TimelineClip): TemplateResult {
  const points = pointsOf(clip);
  const choose = (channel: CurveChannel) => {
    COLOUR_PAGE.ch = channel;
    // The index was one in the list of the former channel.
    held = null;
    renderInspector();
  };
  // After a change of clip the index may lie beyond the end of the list; the point is then
  // undefined and the readout stays empty.
  const point = held === null ? undefined : points[held];
  // This function is a new one at each render, so lit calls it again each time and the canvas is
  // redrawn. For the former function it passes undefined, hence the check.
  const draw = (canvas?: Element) => {
    if (canvas) drawCurveEditor(canvas as HTMLCanvasElement, clip);
  };
  return html`<div class="cpcurve">
      <canvas width=${PLANE.width} height=${PLANE.height} id="cpCurve" ${ref(draw)} @pointerdown=${press} @dblclick=${removeUnder}
        aria-label="Curve: click to add a point, drag to move, double-click to remove"></canvas>
      ${curvePoints({ plane: PLANE, points, held, change: moveByKeys, remove: removePoint, move: shift })}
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
