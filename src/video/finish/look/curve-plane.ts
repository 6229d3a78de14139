/** What every editor of tone curves shares: the plane that they lie on, and points that are taken and dragged there. */
import { html, type TemplateResult } from 'lit-html';
import { capturePointer, clamp } from '../../../shell';
import { type CurveChannel, type CurvePoint, curvePts, dragStep } from '../../core';
import { arrowMove } from './wheel-canvas';

export const STRAIGHT: readonly CurvePoint[] = [
  [0, 0],
  [1, 1],
];

export const CURVE_COLOURS: Readonly<Record<CurveChannel, string>> = {
  m: '#e8e8e8',
  r: '#ff6b6b',
  g: '#6bdc8b',
  b: '#6ba8ff',
};

const faint = (strength: number) => `rgba(255,255,255,${strength})`;

export class CurvePlane {
  /** In pixels of the canvas. A curve's ends lie in the corners: without a margin their points would be cut off. */
  constructor(
    readonly width: number,
    readonly height: number,
    private readonly margin: number,
  ) {}

  /** Where a point lies on the canvas. */
  placed([x, y]: CurvePoint): readonly [x: number, y: number] {
    const { height, margin, width } = this;
    return [margin + x * (width - 2 * margin), margin + (1 - y) * (height - 2 * margin)];
  }

  /** The point under the pointer. */
  pointAt({ clientX, clientY }: MouseEvent, canvas: HTMLCanvasElement): CurvePoint {
    const { left, top, width, height } = canvas.getBoundingClientRect();
    const inside = (part: number, size: number) =>
      clamp((part * size - this.margin) / (size - 2 * this.margin), 0, 1);
    return [inside((clientX - left) / width, this.width), 1 - inside((clientY - top) / height, this.height)];
  }

  private line(
    pen: CanvasRenderingContext2D,
    style: string,
    width: number,
    points: Iterable<CurvePoint>,
  ): void {
    pen.strokeStyle = style;
    pen.lineWidth = width;
    pen.beginPath();
    for (const point of points) pen.lineTo(...this.placed(point));
    pen.stroke();
  }

  /** An empty plane with lines at these places, and the one on which nothing changes. */
  clear(pen: CanvasRenderingContext2D, lines: readonly number[], strength: number, straight: number): void {
    pen.fillStyle = '#0d1014';
    pen.fillRect(0, 0, this.width, this.height);
    for (const at of lines) {
      this.line(pen, faint(strength), 1, [
        [at, 0],
        [at, 1],
      ]);
      this.line(pen, faint(strength), 1, [
        [0, at],
        [1, at],
      ]);
    }
    this.line(pen, faint(straight), 1, STRAIGHT);
  }

  curve(pen: CanvasRenderingContext2D, points: readonly CurvePoint[], colour: string, width: number): void {
    this.line(
      pen,
      colour,
      width,
      Array.from(curvePts(points), (y, i): CurvePoint => [i / 255, y]),
    );
  }
}

/** Points with one of them moved; it can't pass its neighbours, and the ends stick to the sides. */
export function movePoint(points: readonly CurvePoint[], i: number, [x, y]: CurvePoint): CurvePoint[] {
  const last = points.length - 1;
  let to = clamp(x, i > 0 ? points[i - 1]![0] + 0.01 : 0, i < last ? points[i + 1]![0] - 0.01 : 1);
  if (i === 0 && to < 0.05) to = 0;
  if (i === last && to > 0.95) to = 1;
  return points.map((point, k) => (k === i ? [to, y] : point));
}

/** The point that is near enough, in pixels of the canvas, or a new one there. */
export function grabPoint(
  points: readonly CurvePoint[],
  at: CurvePoint,
  reach: number,
  plane: CurvePlane,
): { points: readonly CurvePoint[]; index: number } {
  const [x, y] = plane.placed(at);
  const index = points.findIndex((point) => {
    const [px, py] = plane.placed(point);
    return Math.hypot(px - x, py - y) <= reach;
  });
  if (index >= 0) return { points, index };
  const more = [...points, at].sort(([a], [b]) => a - b);
  return { points: more, index: more.indexOf(at) };
}

export interface DraggedCurve {
  plane: CurvePlane;
  /** How near a press must be to a point, in pixels of the canvas. */
  reach: number;
  points(): readonly CurvePoint[];
  change(points: readonly CurvePoint[]): void;
  move?: typeof movePoint;
}

/** Takes the point under a press, or a new one, until the pointer is let go; answers its place among the points. */
export function dragPoint(
  event: PointerEvent,
  { plane, reach, points, change, move = movePoint }: DraggedCurve,
): number {
  const canvas = event.currentTarget as HTMLCanvasElement;
  capturePointer(canvas, event);
  const { index, points: held } = grabPoint(points(), plane.pointAt(event, canvas), reach, plane);
  dragStep(event, (moved) => change(move(points(), index, plane.pointAt(moved, canvas))));
  if (held.length !== points().length) change(held);
  return index;
}

/** As the scopes count: in tenths of a thousand, as ten bits do. */
export const level = (part: number) => Math.round(part * 1023);

export interface CurveByKeys {
  plane: CurvePlane;
  points: readonly CurvePoint[];
  /** The one that is marked. */
  held?: number | null;
  change(points: readonly CurvePoint[], i: number): void;
  remove(i: number): void;
  move?: typeof movePoint;
}

const KEY_STEP = 0.01;

/** The points over their canvas, where keys find them: arrows move one, Delete removes it. */
export function curvePoints(given: CurveByKeys): TemplateResult[] {
  const { plane, points, held, change, remove, move = movePoint } = given;
  const press = (event: KeyboardEvent, i: number) => {
    if (event.key === 'Delete' || event.key === 'Backspace') {
      event.preventDefault();
      event.stopPropagation();
      remove(i);
      return;
    }
    const by = arrowMove(event, KEY_STEP);
    if (!by) return;
    event.stopPropagation();
    const [x, y] = points[i]!;
    change(move(points, i, [x + by[0], clamp(y + by[1], 0, 1)]), i);
  };
  return points.map((point, i) => {
    const [x, y] = plane.placed(point);
    return html`<i role="slider" tabindex="0" class=${i === held ? 'cur' : ''} aria-label="Point ${i + 1}" aria-valuenow=${level(point[1])}
      aria-valuetext="In ${level(point[0])}, out ${level(point[1])}" style="left:${(100 * x) / plane.width}%;top:${(100 * y) / plane.height}%"
      @keydown=${(event: KeyboardEvent) => press(event, i)}></i>`;
  });
}
