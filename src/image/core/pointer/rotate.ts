/** Turning a layer by its knob, which lies below it. */
import { centreOf } from '../geometry';
import type { StagePoint } from '../tables/tools';
import type { DesignLayer } from '../types';

/** Horizons are off by little more, and are straightened by hand. */
const SNAP_DEGREES = 1;
const EIGHTH = 45;

export function rotateTo(layer: DesignLayer, start: DesignLayer, at: StagePoint): void {
  const [cx, cy] = centreOf(start);
  const angle = (Math.atan2(at.y - cy, at.x - cx) * 180) / Math.PI - 90;
  const nearest = Math.round(angle / EIGHTH) * EIGHTH;
  const degrees = at.event.shiftKey
    ? Math.round(angle / 15) * 15
    : Math.abs(angle - nearest) <= SNAP_DEGREES
      ? nearest
      : angle;
  layer.rot = Math.round(degrees * 10) / 10;
}
