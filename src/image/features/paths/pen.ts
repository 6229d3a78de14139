/** The pen: presses set corners, drags pull curves out of them, the first point closes the shape. */
import { html, type TemplateResult } from 'lit-html';
import { type Close, hintText } from '../../../shell';
import {
  addLayer,
  beforeEachDesignStep,
  colorField,
  type DesignKey,
  type DesignTool,
  docToScreen,
  editDesign,
  endOpenDesignGestures,
  type Gesture,
  hasMoved,
  IM,
  imDraw,
  type Overlay,
  type PenPoint,
  type PenStroke,
  type Point,
  refreshPanels,
  SELECTED,
  type StagePoint,
  takeDesignSnapshot,
} from '../../core';
import { imPathFromDoc } from './geometry';
import { drawDot, drawSquare, drawThread } from './marks';

/**
 * In stage pixels, so the reach is the same at each zoom; touch doubles it to 22.
 */
const CLOSE_REACH_PX = 11;
/** The first point is drawn in it as soon as it closes the shape. */
const CLOSES = '#ff3ea5';

/**
 * Does nothing until the first line begins, so `drop` can call it at any time.
 */
let stopWaiting: Close = () => {};

/** Whatever changes the design next, or shows another page, ends the line first. */
function begin(): PenStroke {
  endOpenDesignGestures();
  stopWaiting = beforeEachDesignStep(() => imPenFinish(false), takeDesignSnapshot());
  return { pts: [], drag: null };
}

/**
 * Ends the line without making a layer. The waiting is stopped first, so that the design step
 * which follows in `imPenFinish` does not call back into it.
 */
function drop(): void {
  stopWaiting();
  IM.pen = null;
  imDraw();
}

/** Makes a layer of what has been drawn; fewer than two points are nothing. */
export function imPenFinish(closed: boolean): void {
  // Taken before `drop`, which clears the state.
  const stroke = IM.pen;
  drop();
  if (!stroke || stroke.pts.length < 2) return;
  editDesign((doc) => {
    // A shape needs three points; with two, a wish to close it gives an open line without fill.
    // The line is 0.6% of the page's shorter side but at least 2: 6 for a side of 1000, and 2 for
    // one of 200.
    const path = imPathFromDoc(stroke.pts, closed && stroke.pts.length > 2);
    addLayer({
      type: 'path',
      name: path.closed ? 'Shape' : 'Line',
      ...path,
      fill: path.closed ? IM.penFill : null,
      stroke: { w: Math.max(2, Math.round(0.006 * Math.min(doc.w, doc.h))), c: IM.penStroke },
    });
  });
}

const onStage = (x: number, y: number): Point => docToScreen([x, y]);

function closes({ sx, sy, event }: StagePoint): boolean {
  const { pts = [] } = IM.pen ?? {};
  // With fewer than three points there is nothing to close, so a press near the first one just
  // sets another point.
  if (pts.length < 3) return false;
  const [x, y] = onStage(pts[0]!.x, pts[0]!.y);
  return Math.hypot(x - sx, y - sy) < CLOSE_REACH_PX * (event.pointerType === 'touch' ? 2 : 1);
}

function dropLastPoint(): void {
  IM.pen?.pts.pop();
  // Taking back the only point ends the line altogether, so that nothing waits for a design step
  // with an empty stroke.
  if (IM.pen?.pts.length === 0) drop();
  else imDraw();
}

function press(from: StagePoint): Gesture | null {
  if (closes(from)) {
    imPenFinish(true);
    return null;
  }
  IM.pen ??= begin();
  const stroke = IM.pen;
  const { x, y } = from;
  const point: PenPoint = { x, y, ix: x, iy: y, ox: x, oy: y };
  // `push` returns the new length, so this is the index of the new point. While it is set,
  // `drawStroke` leaves out the preview to the cursor.
  stroke.drag = stroke.pts.push(point) - 1;
  imDraw();
  const end = () => {
    stroke.drag = null;
  };
  let isPulled = false;
  return {
    move(at) {
      // Once pulled, it stays pulled, even if the pointer comes back to where it started. Before
      // that, a slight tremble leaves the point a plain corner.
      isPulled ||= hasMoved(from, at);
      // The outgoing handle follows the pointer and the incoming one mirrors it: a press at (100,
      // 100) dragged to (130, 90) gives out (130, 90) and in (70, 110).
      if (isPulled) Object.assign(point, { ox: at.x, oy: at.y, ix: 2 * x - at.x, iy: 2 * y - at.y });
      imDraw();
    },
    release: end,
    cancel() {
      end();
      // The line may have been finished or dropped meanwhile, or have gained points; only the
      // point set by this very press is taken back.
      if (IM.pen === stroke && stroke.pts.at(-1) === point) dropLastPoint();
    },
  };
}

function penPanel(): TemplateResult {
  const colour = (key: 'penFill' | 'penStroke', label: string, name: string) =>
    colorField(
      `im-${key}`,
      IM[key],
      label,
      (picked) => {
        // Kept in the state, not in a layer: the colours are read when a line is finished, so a
        // change midway applies to the whole of it.
        IM[key] = picked;
        refreshPanels();
      },
      name,
    );
  return html`<h3>Pen</h3>
    <p class="note">${hintText('Click to add corners. Click and drag to make a curve. Click the first point to close the shape, or double-click or press Enter to finish a line.')}</p>
    ${colour('penFill', 'Fill colour', 'Fill for closed shapes')}
    ${colour('penStroke', 'Line colour', 'Line')}
    <p class="note">${hintText('Esc cancels. Double-click a path later to move its points.')}</p>`;
}

export const penTool: DesignTool = {
  id: 'pen',
  order: 350,
  icon: 'pen',
  title: 'Pen (P)',
  key: 'p',
  cursor: 'crosshair',
  panel: penPanel,
  press,
  doublePress() {
    // The second press has set a point where the first one did.
    dropLastPoint();
    // A double press on an empty page leaves a single point here, and so makes no layer.
    imPenFinish(false);
  },
  leave(next) {
    // Choosing the pen again while it is active keeps the line going.
    if (next !== 'pen') imPenFinish(false);
  },
};

/**
 * Enter, Escape and Backspace belong to the pen only while this holds.
 */
const isDrawing = () => IM.pen !== null && IM.tool === 'pen';

export const PEN_KEYS: readonly DesignKey[] = [
  {
    id: 'pen finish',
    order: -30,
    keys: ['enter'],
    label: 'Finish the line of the pen',
    when: isDrawing,
    run: () => imPenFinish(false),
  },
  {
    id: 'pen drop',
    order: -30,
    keys: ['escape'],
    label: 'Drop the line of the pen',
    when: isDrawing,
    run: drop,
  },
  {
    id: 'pen back',
    order: -30,
    keys: ['backspace'],
    label: 'Take back the last point of the pen',
    when: isDrawing,
    run: dropLastPoint,
  },
];

function drawStroke(context: CanvasRenderingContext2D): void {
  const { pts, drag } = IM.pen ?? { pts: [], drag: null };
  const [first] = pts;
  const last = pts.at(-1);
  if (!first || !last) return;
  context.strokeStyle = SELECTED;
  context.lineWidth = 1.5;
  context.beginPath();
  context.moveTo(...onStage(first.x, first.y));
  for (const [i, { ix, iy, x, y }] of pts.slice(1).entries()) {
    // The slice begins at the second point, so index i in the full list is the point before.
    const { ox, oy } = pts[i]!;
    context.bezierCurveTo(...onStage(ox, oy), ...onStage(ix, iy), ...onStage(x, y));
  }
  // Previews the next segment as if a corner were set at the cursor, with both of its later
  // control points there. During a drag the pointer places a handle instead.
  if (IM.cursor && drag === null) {
    const to: Point = [IM.cursor.x, IM.cursor.y];
    context.bezierCurveTo(...onStage(last.ox, last.oy), ...to, ...to);
  }
  context.stroke();
  for (const { x, y, ix, iy, ox, oy } of pts) {
    // Exact comparison is enough, since an unpulled corner holds copies of its own coordinates.
    if (ox === x && oy === y) continue;
    const ends = [onStage(ix, iy), onStage(ox, oy)];
    drawThread(context, ...ends);
    for (const end of ends) drawDot(context, end, 3.5);
  }
  for (const point of pts) {
    // The colour changes at three points, the same count from which `closes` accepts a press.
    drawSquare(context, onStage(point.x, point.y), 9, point === first && pts.length > 2 ? CLOSES : '#fff');
  }
}

export const PEN_OVERLAY: Overlay = { id: 'pen', order: 600, draw: drawStroke };
