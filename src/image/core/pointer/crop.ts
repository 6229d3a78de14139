/** Cropping the page: a box with edges to drag, and what is outside it in the dark. */
import { html } from 'lit-html';
import { clamp, fitsCanvas, showToast } from '../../../shell';
import { isForWholePage } from '../commands/resize';
import { allLayers, layerById } from '../document';
import type { Box } from '../geometry';
import { editDesign, toastWithUndo } from '../history/undo';
import { imDraw, refreshPanels } from '../operations';
import { IM } from '../state';
import { overlays } from '../tables/drawing';
import { type DesignKey, type DesignTool, designKeys, type Gesture, type StagePoint } from '../tables/tools';
import { imSetTool } from '../view/header';
import { fitView } from '../view/stage';
import { hasMoved } from './design-gesture';

/**
 * In screen pixels, both for taking hold of an edge and for snapping to the page's own: at zoom 2
 * it is 6 page pixels.
 */
const EDGE_REACH_PX = 12;
const LEAST = 4;
/** A smaller box was drawn by accident. */
const LEAST_PAGE = 2;

/**
 * Width divided by height; null leaves both free.
 */
const RATIOS: readonly (readonly [label: string, ratio: number | null])[] = [
  ['Free', null],
  ['1:1', 1],
  ['4:5', 0.8],
  ['9:16', 9 / 16],
  ['16:9', 16 / 9],
  ['3:2', 1.5],
  ['2:3', 2 / 3],
];

/**
 * -1 is the left or top edge, 1 the right or bottom one, 0 neither. Both set at once means a
 * corner.
 */
type Edges = { across: -1 | 0 | 1; down: -1 | 0 | 1 };

/**
 * Compares in screen pixels, so that an edge is as easy to grab at any zoom.
 */
function edgesAt({ sx, sy }: StagePoint, { x, y, w, h }: Box): Edges {
  const [x0, y0] = [IM.ox + x * IM.z, IM.oy + y * IM.z];
  const [x1, y1] = [x0 + w * IM.z, y0 + h * IM.z];
  const near = (value: number, edge: number) => Math.abs(value - edge) <= EDGE_REACH_PX;
  const within = (value: number, from: number, to: number) =>
    value > from - EDGE_REACH_PX && value < to + EDGE_REACH_PX;
  // Without this, a press far below the box but in line with its left edge would grab that edge.
  if (!within(sx, x0, x1) || !within(sy, y0, y1)) return { across: 0, down: 0 };
  // The left and top edges are tried first, so they win when a box is so small that both sides are
  // in reach.
  return {
    across: near(sx, x0) ? -1 : near(sx, x1) ? 1 : 0,
    down: near(sy, y0) ? -1 : near(sy, y1) ? 1 : 0,
  };
}

/** Moves a box back onto the page, whole if it fits. */
function ontoPage(box: Box): Box {
  const page = IM.doc!;
  // Room is negative for a box larger than the page; it may then slide as long as it still covers
  // the page. For a box 300 wide on a page of 400 the room is 100, so x 290 becomes 100.
  const place = (at: number, room: number) => clamp(at, Math.min(0, room), Math.max(0, room));
  return { ...box, x: place(box.x, page.w - box.w), y: place(box.y, page.h - box.h) };
}

/**
 * A hand that goes a little too far means the page's own edge. Further out the page gets larger, but for one of a given
 * shape.
 */
function pulledTo(at: number, end: number): number {
  const nearest = clamp(at, 0, end);
  // On a page 400 wide at zoom 1, 409 becomes 400 but 450 stays. At zoom 2, 409 is already 18
  // screen pixels out and stays, unless a ratio is set.
  return IM.cropRatio || Math.abs(at - nearest) * IM.z <= EDGE_REACH_PX ? nearest : at;
}

/**
 * Works from the box as it was at the press, not from the last move, so that limits met on the way
 * leave no trace.
 */
function dragEdges(start: Box, { across, down }: Edges, at: StagePoint): Box {
  const [page, ratio] = [IM.doc!, IM.cropRatio];
  const right = start.x + start.w;
  const bottom = start.y + start.h;
  const [x, y] = [pulledTo(at.x, page.w), pulledTo(at.y, page.h)];
  let { w, h } = start;
  // The minimum also stops an edge that is pulled past the opposite one from turning the box
  // inside out.
  if (across !== 0) w = Math.max(LEAST, across < 0 ? right - x : x - start.x);
  if (down !== 0) h = Math.max(LEAST, down < 0 ? bottom - y : y - start.y);
  if (ratio) {
    // The room from the side that stays put to the page's edge, which a box with a ratio must not
    // cross.
    const [wide, high] = [across < 0 ? right : page.w - start.x, down < 0 ? bottom : page.h - start.y];
    // A dragged side edge leads and the height follows; for the top or bottom alone the height
    // leads. From 100, 50 with ratio 1, pulling the right edge to 390 asks for 290, but there are
    // 250 below, so both become 250.
    w = Math.min(across !== 0 ? w : h * ratio, wide, high * ratio);
    h = w / ratio;
  }
  // The far side stays where it is.
  return { x: across < 0 ? right - w : start.x, y: down < 0 ? bottom - h : start.y, w, h };
}

/** What begins on the page ends there, however far the hand goes. */
function roomFor(from: number, at: number, end: number): number {
  // A start beside the page sets no limit. With a ratio this does not occur, as pulledTo has
  // already put the start on the page.
  if (from < 0 || from > end) return Number.POSITIVE_INFINITY;
  return at < from ? from : end - from;
}

function drawNew(from: StagePoint, at: StagePoint): Box {
  const [page, ratio] = [IM.doc!, IM.cropRatio];
  const [x, y] = [pulledTo(from.x, page.w), pulledTo(from.y, page.h)];
  const high = roomFor(y, at.y, page.h);
  let w = Math.min(Math.abs(at.x - x), roomFor(x, at.x, page.w));
  // With a ratio the width decides: from 100, 200 to 350, 250 at ratio 1 asks for 250, but 100 are
  // left below, so the box is 100 by 100.
  if (ratio) w = Math.min(w, high * ratio);
  const h = ratio ? w / ratio : Math.min(Math.abs(at.y - y), high);
  return { x: at.x < x ? x - w : x, y: at.y < y ? y - h : y, w, h };
}

/** Nothing was chosen yet, but for what rounding leaves off. */
function isWholePage({ x, y, w, h }: Box): boolean {
  const page = IM.doc!;
  return [x, y, w - page.w, h - page.h].every((gap) => Math.round(gap) === 0);
}

/**
 * What the drag does is settled at the press: an edge comes first, then moving a chosen part, then
 * drawing a new box. Moves replace IM.crop and never change the start box, so cancel can put it
 * back.
 */
function press(from: StagePoint): Gesture {
  const start = IM.crop;
  const edges = start ? edgesAt(from, start) : { across: 0 as const, down: 0 as const };
  // A box that still is the whole page cannot be moved, so a press inside it draws a new one.
  const isMove =
    start &&
    !isWholePage(start) &&
    from.x > start.x &&
    from.x < start.x + start.w &&
    from.y > start.y &&
    from.y < start.y + start.h;
  return {
    move(at) {
      if (start && (edges.across || edges.down)) IM.crop = dragEdges(start, edges, at);
      else if (isMove) IM.crop = ontoPage({ ...start, x: start.x + at.x - from.x, y: start.y + at.y - from.y });
      else IM.crop = hasMoved(from, at) ? drawNew(from, at) : start;
      imDraw();
    },
    release: refreshPanels,
    cancel() {
      IM.crop = start;
    },
  };
}

/** Makes the page what the box holds; a box that reaches over the page makes it larger. */
export function cropPage(box: Box | null): void {
  // Checked before the tool changes, so that the box is still there to be made smaller.
  if (box && !fitsCanvas(box.w, box.h)) {
    showToast('That page would be larger than this browser can edit.', 'warn');
    return;
  }
  // The box came in as an argument, so it outlives leave(), which clears IM.crop.
  imSetTool('move');
  if (!box || box.w < LEAST_PAGE || box.h < LEAST_PAGE) return;
  const [w, h] = [Math.round(box.w), Math.round(box.h)];
  editDesign((doc) => {
    // What ends with the page does so in whole pixels, too.
    const x = Math.min(Math.round(box.x), Math.max(doc.w, Math.round(box.x + box.w)) - w);
    // With y 50.5 and height 249.5 on a page of 300, rounding gives 51 and 250, which would end at
    // 301. The limit makes y 50.
    const y = Math.min(Math.round(box.y), Math.max(doc.h, Math.round(box.y + box.h)) - h);
    // All pages share one size.
    for (const layer of allLayers(doc)) {
      // The box's corner becomes the new origin, so a box that begins left of the page moves its
      // layers to the right.
      const place = isForWholePage(layer) ? { x: 0, y: 0, w, h } : { x: layer.x - x, y: layer.y - y };
      Object.assign(layer, place);
    }
    Object.assign(doc, { w, h });
    IM.selMask = null;
  });
  fitView();
  const pages = IM.doc?.pages?.length ?? 1;
  if (pages > 1) toastWithUndo(`All ${pages} pages were cropped.`);
}

const applyCrop = () => cropPage(IM.crop);

function chooseRatio(ratio: number | null): void {
  IM.cropRatio = ratio;
  const { doc, crop } = IM;
  if (ratio && doc && crop) {
    // Keeps the box's width as far as the page has room, then centres it: the whole of 400 by 300
    // at ratio 1 becomes 300 by 300 at x 50.
    const h = Math.min(Math.min(crop.w, doc.w) / ratio, doc.h);
    const w = h * ratio;
    IM.crop = { x: (doc.w - w) / 2, y: (doc.h - h) / 2, w, h };
  }
  refreshPanels();
  imDraw();
}

function cropPanel() {
  return html`<h3>Crop</h3>
    <p class="note">Drag on the page to choose the part to keep.</p>
    <div class="chips">${RATIOS.map(
      ([label, ratio]) =>
        html`<button class="chip ${IM.cropRatio === ratio ? 'on' : ''}" aria-pressed=${IM.cropRatio === ratio}
          @click=${() => chooseRatio(ratio)}>${label}</button>`,
    )}</div>
    <div class="btnrow">
      <button class="btn" id="imCropX" @click=${() => imSetTool('move')}>Cancel</button>
      <button class="btn primary" id="imCropOk" @click=${applyCrop}>Crop</button>
    </div>`;
}

/** What was selected before, and will be again. */
let selected: typeof IM.sel = [];

export const cropTool: DesignTool = {
  id: 'crop',
  order: 700,
  line: true,
  icon: 'crop',
  title: 'Crop (C)',
  key: 'c',
  cursor: 'crosshair',
  panel: cropPanel,
  press,
  // Each visit starts with the whole page and no ratio. The selection is set aside for leave() to
  // restore.
  enter() {
    selected = IM.sel;
    IM.sel = [];
    IM.cropRatio = null;
    if (IM.doc) IM.crop = { x: 0, y: 0, w: IM.doc.w, h: IM.doc.h };
  },
  leave() {
    IM.crop = null;
    // Layers may have gone meanwhile, and their ids must not come back.
    IM.sel = selected.filter((id) => layerById(id));
  },
};

function drawCrop(context: CanvasRenderingContext2D): void {
  if (!IM.crop) return;
  const { clientWidth: width, clientHeight: height } = context.canvas;
  const [x, y] = [IM.ox + IM.crop.x * IM.z, IM.oy + IM.crop.y * IM.z];
  const [w, h] = [IM.crop.w * IM.z, IM.crop.h * IM.z];
  context.fillStyle = 'rgba(0,0,0,.55)';
  context.beginPath();
  context.rect(0, 0, width, height);
  // Under the even-odd rule this second rectangle is a hole in the first, so the box itself stays
  // bright.
  context.rect(x, y, w, h);
  context.fill('evenodd');
  context.strokeStyle = 'rgba(255,255,255,.35)';
  context.beginPath();
  for (const third of [1 / 3, 2 / 3]) {
    context.moveTo(x + w * third, y);
    context.lineTo(x + w * third, y + h);
    context.moveTo(x, y + h * third);
    context.lineTo(x + w, y + h * third);
  }
  context.stroke();
  context.strokeStyle = '#fff';
  context.lineWidth = 1.5;
  context.strokeRect(x, y, w, h);
  context.fillStyle = '#fff';
  for (const [cx, cy] of [
    [x, y],
    [x + w, y],
    [x, y + h],
    [x + w, y + h],
  ] as const) {
    // Corner marks keep their size at any zoom.
    context.fillRect(cx - 5, cy - 5, 10, 10);
  }
}

/** The box by keys: arrows move it, with Ctrl they change its size. */
function nudge(event: KeyboardEvent): void {
  const { doc, crop } = IM;
  if (!doc || !crop) return;
  const step = event.shiftKey ? 10 : 1;
  const dx = { ArrowLeft: -step, ArrowRight: step }[event.key] ?? 0;
  const dy = { ArrowUp: -step, ArrowDown: step }[event.key] ?? 0;
  if (event.ctrlKey || event.metaKey) {
    // With a ratio the width must also leave room for its height: at ratio 1 on 400 by 300 it ends
    // at 300.
    const w = clamp(crop.w + dx, LEAST, Math.min(doc.w, doc.h * (IM.cropRatio ?? Infinity)));
    IM.crop = ontoPage({ ...crop, w, h: IM.cropRatio ? w / IM.cropRatio : clamp(crop.h + dy, LEAST, doc.h) });
  } else IM.crop = ontoPage({ ...crop, x: crop.x + dx, y: crop.y + dy });
  imDraw();
}

const isCropping = () => IM.tool === 'crop';
const arrows = ['arrowleft', 'arrowright', 'arrowup', 'arrowdown'];
/**
 * These rows count only while the crop tool is chosen.
 */
const KEYS: readonly DesignKey[] = [
  { id: 'crop apply', order: -10, keys: ['enter'], label: 'Crop the page', when: isCropping, run: applyCrop },
  {
    id: 'crop leave',
    order: -10,
    keys: ['escape'],
    label: 'Leave cropping',
    when: isCropping,
    run: () => imSetTool('move'),
  },
  {
    id: 'crop nudge',
    order: -10,
    keys: arrows.flatMap((key) => [key, `shift+${key}`, `ctrl+${key}`, `ctrl+shift+${key}`]),
    label: 'Move the crop box; with Ctrl change its size',
    help: 'Arrows',
    when: isCropping,
    run: nudge,
  },
];

export function installCrop(): void {
  designKeys.add(...KEYS);
  overlays.add({ id: 'crop', order: 400, draw: drawCrop });
}
