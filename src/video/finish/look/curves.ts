/** The tone curve of a clip, for all colours or one of them. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import {
  CURVE_CHANNELS,
  type CurveChannel,
  type CurvePoint,
  editClip,
  type Inspected,
  inspectedClip,
  redrawSoon,
  renderInspector,
  type TimelineClip,
} from '../../core';
import { CURVE_COLOURS, CurvePlane, curvePoints, dragPoint, STRAIGHT } from './curve-plane';

const TABS: Readonly<Record<CurveChannel, string>> = { m: 'All', r: 'Red', g: 'Green', b: 'Blue' };
const SIZE = 480;
/**
 * The margin is 14.4 pixels of the canvas, more than the radius of 9 that drawCurve gives a point,
 * so the ends in the corners are drawn whole.
 */
const PLANE = new CurvePlane(SIZE, SIZE, 0.03 * SIZE);

/**
 * One choice for the whole module, not for each clip: it stays when another clip is inspected, and
 * reading, writing and resetting a curve all go by its value at that moment.
 */
let channel: CurveChannel = 'm';

/**
 * A channel without a curve answers the shared STRAIGHT, so callers must copy the points before
 * they change them.
 */
const pointsOf = (clip: TimelineClip) => clip.fx.curves?.[channel] ?? STRAIGHT;

function drawCurve(canvas: HTMLCanvasElement, points: readonly CurvePoint[]): void {
  const pen = canvas.getContext('2d')!;
  const colour = CURVE_COLOURS[channel];
  PLANE.clear(pen, [0.25, 0.5, 0.75], 0.08, 0.15);
  PLANE.curve(pen, points, colour, 3);
  pen.fillStyle = colour;
  for (const point of points) {
    pen.beginPath();
    pen.arc(...PLANE.placed(point), 9, 0, 2 * Math.PI);
    pen.fill();
  }
}

/** In pixels, how near a press must be. */
const REACH = 21;

/**
 * Writes straight to the clip, without editClip, and doesn't render the inspector: during a drag,
 * press draws the canvas itself, and the keys' handler calls renderInspector afterwards.
 */
function setPoints(clip: TimelineClip, points: readonly CurvePoint[]): void {
  clip.fx.curves = { ...clip.fx.curves, [channel]: [...points] };
  clip.fx.look = 'custom';
  redrawSoon();
}

function press(event: PointerEvent): void {
  const canvas = event.currentTarget as HTMLCanvasElement;
  const clip = inspectedClip();
  if (!clip) return;
  dragPoint(event, {
    plane: PLANE,
    reach: (REACH * SIZE) / canvas.clientWidth,
    // A function, since dragPoint asks again on each step and must find the points that the last
    // step stored. The reach above is turned from screen to canvas pixels: on a canvas shown 240
    // wide, 21 becomes 42.
    points: () => pointsOf(clip),
    change(points) {
      setPoints(clip, points);
      drawCurve(canvas, points);
    },
  });
}

/** The ends stay. */
function removePoint(isIt: (point: CurvePoint, i: number) => boolean): void {
  editClip((clip) => {
    const points = pointsOf(clip);
    // With only two points nothing qualifies, and the edit answers false.
    const gone = points.findIndex((point, i) => i > 0 && i < points.length - 1 && isIt(point, i));
    if (gone < 0) return false;
    clip.fx.curves = { ...clip.fx.curves, [channel]: points.toSpliced(gone, 1) };
    return true;
  });
}

function removeUnder(event: MouseEvent): void {
  const [x, y] = PLANE.pointAt(event, event.currentTarget as HTMLCanvasElement);
  // Measured in parts of the plane, not in pixels as REACH is.
  removePoint(([px, py]) => Math.hypot(px - x, py - y) <= 0.05);
}

function reset(): void {
  editClip((clip) => {
    // Leaves out this channel's key and keeps the others; pointsOf then falls back to the straight
    // line.
    const { [channel]: _, ...others } = clip.fx.curves ?? {};
    clip.fx.curves = others;
  });
}

export function curvesSection({ item }: Inspected): TemplateResult {
  const clip = item as TimelineClip;
  const points = pointsOf(clip);
  // A new function on each render, so lit calls it again and the canvas is redrawn with the
  // current points. It is also called without an element when the old reference is let go.
  const draw = (canvas?: Element) => {
    if (canvas) drawCurve(canvas as HTMLCanvasElement, points);
  };
  const choose = (wanted: CurveChannel) => {
    channel = wanted;
    renderInspector();
  };
  return html`<div class="seg">${CURVE_CHANNELS.map(
    (one) =>
      html`<button aria-pressed=${String(one === channel)} @click=${() => choose(one)}>${TABS[one]}</button>`,
  )}</div>
    <div class="vcurve">
      <canvas id="vCurve" width=${SIZE} height=${SIZE} ${ref(draw)} @pointerdown=${press} @dblclick=${removeUnder}
        aria-label="Tone curve. Click to add a point, drag to move, double-click to remove."></canvas>
      ${curvePoints({
        plane: PLANE,
        points,
        change(moved) {
          setPoints(clip, moved);
          renderInspector();
        },
        remove: (gone) => removePoint((_, i) => i === gone),
      })}
    </div>
    <div class="btnrow"><button class="btn" @click=${reset}>Reset curve</button></div>`;
}
