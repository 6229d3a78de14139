/** Painting over what shall go: the marked place shows in red until the work on it is done. */
import type { Box, Point } from '../geometry';
import { imDraw } from '../operations';
import { placesOf } from '../pointer/gestures';
import { IM } from '../state';
import type { Gesture, StagePoint } from '../tables/tools';
import { boxOfDabs, brushRadius } from './stroke';

/** A place on the page, and how to fill it there with the colour that is set. */
export interface PageMark {
  readonly box: Box;
  draw(context: CanvasRenderingContext2D): void;
}

const RED = 'rgb(255,80,80)';
const SHOWN = 0.45;

const shown = new Set<PageMark>();

/** Shows the marked place until the work on it has ended. */
export async function showMark<T>(mark: PageMark, work: () => Promise<T>): Promise<T> {
  shown.add(mark);
  try {
    return await work();
  } finally {
    shown.delete(mark);
    imDraw();
  }
}

function markOf(points: readonly Point[], radius: number): PageMark {
  return {
    get box() {
      return boxOfDabs(points, radius);
    },
    draw(context) {
      context.lineWidth = 2 * radius;
      context.lineCap = 'round';
      context.lineJoin = 'round';
      context.beginPath();
      for (const point of points) context.lineTo(...point);
      // A line that goes nowhere isn't drawn.
      if (points.length === 1) context.lineTo(points[0]![0] + 0.01, points[0]![1]);
      context.stroke();
    },
  };
}

/** Marks where the brush goes, and hands the mark over when the hand lets go. */
export function pressMark(from: StagePoint, work: (mark: PageMark) => Promise<unknown>): Gesture {
  const points: Point[] = [[from.x, from.y]];
  const mark = markOf(points, brushRadius());
  shown.add(mark);
  imDraw();
  const cancel = () => {
    shown.delete(mark);
  };
  return {
    move(at) {
      for (const { x, y } of placesOf(at)) points.push([x, y]);
      imDraw();
    },
    release() {
      void showMark(mark, () => work(mark));
    },
    cancel,
  };
}

export function drawMarks(context: CanvasRenderingContext2D): void {
  if (shown.size === 0) return;
  context.globalAlpha = SHOWN;
  context.strokeStyle = RED;
  context.translate(IM.ox, IM.oy);
  context.scale(IM.z, IM.z);
  for (const mark of shown) mark.draw(context);
}
