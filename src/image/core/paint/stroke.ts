/** Strokes of all painting tools: dabs along the way of the pointer, and one undo step for all of them. */
import type { Box, Point } from '../geometry';
import {
  endDesignGesture,
  endOpenDesignGestures,
  restoreDesignSnapshot,
  takeDesignSnapshot,
} from '../history/undo';
import { imDraw, refreshPanels } from '../operations';
import { drawnBitmaps } from '../pixels/design-bitmaps';
import { placesOf } from '../pointer/gestures';
import { IM, IMB } from '../state';
import type { Gesture, StagePoint } from '../tables/tools';
import { dabsAlong } from './steps';

export interface Stroke {
  /** Between two dabs, in page pixels. */
  readonly step: number;
  /** The same for a pen that is pressed as it is there. */
  stepAt?(at: StagePoint): number;
  dabs(places: readonly Point[], at: StagePoint): void;
  end(): void;
  /** Everything is as it was before the stroke. */
  undone?(): void;
}

/** `begin` may change the design already; it answers null when there is nothing to paint on. */
export function strokeGesture(from: StagePoint, begin: () => Stroke | null): Gesture | null {
  endOpenDesignGestures();
  const before = takeDesignSnapshot();
  const stroke = begin();
  if (!stroke) return null;
  const next = dabsAlong(stroke.step);
  const dabs = (way: readonly StagePoint[], at: StagePoint): void => {
    const places = way.flatMap((point) => next(point.x, point.y, stroke.stepAt?.(point)));
    if (places.length > 0) stroke.dabs(places, at);
  };
  const go = (at: StagePoint): void => {
    const way = placesOf(at);
    // A pen is pressed differently at each place.
    if (stroke.stepAt && at.event.pointerType === 'pen') for (const point of way) dabs([point], point);
    else dabs(way, at);
    imDraw();
  };
  go(from);
  return {
    move: go,
    release() {
      stroke.end();
      endDesignGesture(before);
      refreshPanels();
    },
    cancel() {
      stroke.end();
      const painted = drawnBitmaps(IM.doc!);
      restoreDesignSnapshot(before);
      const needed = drawnBitmaps(IM.doc!);
      for (const id of painted) if (!needed.has(id)) IMB.delete(id);
      stroke.undone?.();
    },
  };
}

export const brushRadius = () => IM.brush.size / 2;

/** The box around discs at these places. */
export function boxOfDabs(places: readonly Point[], radius = brushRadius()): Box {
  const xs = places.map(([x]) => x);
  const ys = places.map(([, y]) => y);
  const [x, y] = [Math.min(...xs) - radius, Math.min(...ys) - radius];
  return { x, y, w: Math.max(...xs) + radius - x, h: Math.max(...ys) + radius - y };
}
