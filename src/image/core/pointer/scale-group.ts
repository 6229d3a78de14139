/** A selected group has corners of its own, which scale all that is in it. */
import { groupLayers, selectedGroup } from '../commands/groups';
import { layerById } from '../document';
import { scaleLengths } from '../fields';
import { type Box, boundsOf, centreOf, docToScreen, type Point } from '../geometry';
import { IM } from '../state';
import { overlays } from '../tables/drawing';
import { typeOf } from '../tables/layer-types';
import { type Gesture, pressTakers, type StagePoint } from '../tables/tools';
import type { DesignLayer } from '../types';
import { SELECTED } from '../view/overlays';
import { designGesture } from './design-gesture';
import { handleInReach } from './reach';

const SQUARE_PX = 9;
const GAP_PX = 3;
/**
 * Of the size at the press. It keeps the group from shrinking to nothing when the pointer reaches
 * the corner that stays.
 */
const LEAST_FACTOR = 0.02;

/**
 * Holds places of two kinds: the corner itself is compared with the pointer on the stage, while
 * scaling is reckoned on the page.
 */
interface Corner {
  /** On the stage. */
  readonly x: number;
  readonly y: number;
  /** On the page: the corner across, which stays where it is. */
  readonly across: Point;
  readonly cursor: string;
}

/**
 * Null unless the move tool is on and a group with layers is selected. Drawing, cursor and press
 * all go through here, so a corner can be taken only while its frame is there to be drawn.
 */
function groupBox(): Box | null {
  const members = IM.tool === 'move' ? groupLayers(selectedGroup()) : [];
  return members.length > 0 ? boundsOf(members) : null;
}

function groupCorners(box: Box): Corner[] {
  const [left, top, right, bottom] = [box.x, box.y, box.x + box.w, box.y + box.h];
  const corner = (at: Point, across: Point, cursor: string) => {
    const [x, y] = docToScreen(at);
    return { x, y, across, cursor };
  };
  return [
    corner([left, top], [right, bottom], 'nwse-resize'),
    corner([right, top], [left, bottom], 'nesw-resize'),
    corner([right, bottom], [left, top], 'nwse-resize'),
    corner([left, bottom], [right, top], 'nesw-resize'),
  ];
}

function cornerAt(at: StagePoint): Corner | undefined {
  const box = groupBox();
  // Near the middle of the box no corner is taken, so a small group can still be pressed to move
  // it.
  return box ? handleInReach(at, docToScreen(centreOf(box)), groupCorners(box)) : undefined;
}

/** Scales a layer as it was at the start, away from a point that stays. */
export function scaleFrom(layer: DesignLayer, start: DesignLayer, [x, y]: Point, factor: number): void {
  // With the fixed point at x 100, a layer that started at 40 goes to -20 for a factor of 2. One
  // factor for both directions keeps turned layers in their places among the others.
  Object.assign(layer, structuredClone(start), {
    x: x + (start.x - x) * factor,
    y: y + (start.y - y) * factor,
    w: start.w * factor,
    h: start.h * factor,
  });
  // The lengths were just set back to those at the start, so they are scaled once and not again
  // with each move. The layout follows, as it needs the new letter size.
  scaleLengths(layer, factor);
  typeOf(layer)?.layOut?.(layer);
}

function scale(from: StagePoint, { across }: Corner): Gesture {
  // Copies from the press, so every move scales the original sizes and a group made tiny comes
  // back exactly.
  const starts = groupLayers(selectedGroup()).map((layer) => structuredClone(layer));
  const distance = (at: StagePoint) => Math.hypot(at.x - across[0], at.y - across[1]);
  // A press right on the fixed corner has distance 0, which can't be divided by.
  const first = distance(from) || 1;
  return designGesture(from, {
    move(at) {
      // Only the distance to the fixed corner counts, not the direction: 200 at the press and 300
      // now gives 1.5. Past that corner the group grows again, without flipping.
      const factor = Math.max(LEAST_FACTOR, distance(at) / first);
      for (const start of starts) {
        const layer = layerById(start.id);
        if (layer) scaleFrom(layer, start, across, factor);
      }
    },
  });
}

function drawGroup(context: CanvasRenderingContext2D): void {
  const box = groupBox();
  if (!box) return;
  const [x, y] = docToScreen([box.x, box.y]);
  context.strokeStyle = SELECTED;
  context.lineWidth = 1.5;
  context.setLineDash([5, 4]);
  // The gap is added on the stage, after the zoom, so the frame stands off by the same width at
  // any zoom.
  context.strokeRect(x - GAP_PX, y - GAP_PX, box.w * IM.z + 2 * GAP_PX, box.h * IM.z + 2 * GAP_PX);
  // Without this the outlines of the corner squares would be dashed too.
  context.setLineDash([]);
  context.fillStyle = '#fff';
  for (const corner of groupCorners(box)) {
    const square = [corner.x - SQUARE_PX / 2, corner.y - SQUARE_PX / 2, SQUARE_PX, SQUARE_PX] as const;
    context.fillRect(...square);
    context.strokeRect(...square);
  }
}

export function installGroupScaling(): void {
  pressTakers.add({
    id: 'group corners',
    press(at) {
      const corner = cornerAt(at);
      return corner ? scale(at, corner) : null;
    },
    cursor: (at) => cornerAt(at)?.cursor ?? null,
  });
  overlays.add({ id: 'group', order: 150, draw: drawGroup });
}
