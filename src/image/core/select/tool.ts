/** The tool that selects pixels, with its ways to do so. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { hintText, icon, isTouchScreen } from '../../../shell';
import { imSelectSubject } from '../ai/subject';
import { followPage } from '../document';
import { docToScreen, type Point } from '../geometry';
import { imDraw, refreshPanels } from '../operations';
import { inTurn } from '../paint/away';
import { firstPixelLayer } from '../paint/layer-pixels';
import { checkRow, optionSlider } from '../paint/settings';
import { chipRow } from '../panels/fields';
import { placesOf } from '../pointer/gestures';
import { IM } from '../state';
import { type DesignTool, type Gesture, type SelectMode, type StagePoint, selectModes } from '../tables/tools';
import type { Drawable } from '../types';
import { selectionBlock } from './panel';
import { imSelAll, imSelNone, imSetSel, imShapeMask, imWand, type SelectHow, traceArea } from './selection';

/**
 * No key or button here stands for 'both', though imSetSel accepts it.
 */
export type PressHow = Exclude<SelectHow, 'both'>;

/** Fingers hold no keys, so they choose it beforehand. */
let usualHow: PressHow = 'new';

const HOWS = [
  ['new', 'New'],
  ['add', 'Add'],
  ['sub', 'Take away'],
] as const;

/** How what is pressed now goes with the selected pixels. */
export function howFor({ shiftKey, altKey }: Pick<PointerEvent, 'shiftKey' | 'altKey'>): PressHow {
  // Shift wins when both keys are held, and either key overrides what was chosen by finger.
  if (shiftKey) return 'add';
  return altKey ? 'sub' : usualHow;
}

function chooseHow(how: PressHow): void {
  usualHow = how;
  refreshPanels();
}

/** The shape that is being drawn. */
let drawn: { kind: string; points: readonly Point[] } | null = null;

/** Less is a click. */
const LEAST_PX = 3;

/** Shift, pressed after the beginning, makes both sides equal. */
function squared([x, y]: Point, to: Point): Point {
  // From 10, 10 to 40, -5 the distances are 30 and -15, so the side is 30 and the corner becomes
  // 40, -20. The direction of the drag is kept.
  const [dx, dy] = [to[0] - x, to[1] - y];
  const side = Math.max(Math.abs(dx), Math.abs(dy));
  return [x + (dx < 0 ? -side : side), y + (dy < 0 ? -side : side)];
}

const pressBox =
  (kind: 'rect' | 'ellipse') =>
  (from: StagePoint): Gesture => {
    // Settled at the press, so keys pressed or let go during the drag don't change how the result
    // is combined.
    const how = howFor(from.event);
    const start: Point = [from.x, from.y];
    const end = () => {
      drawn = null;
    };
    // Shift held at the press already means 'add', so it must not force a square as well. Only a
    // drag that began as 'new' is squared.
    const to = ({ x, y, event }: StagePoint): Point =>
      event.shiftKey && how === 'new' ? squared(start, [x, y]) : [x, y];
    return {
      move(at) {
        drawn = { kind, points: [start, to(at)] };
        imDraw();
      },
      release(at) {
        // Cleared first, because imSetSel and imSelNone redraw the stage and would otherwise paint
        // the finished shape once more.
        end();
        // Measured by sx and sy instead of page coordinates, and only between press and release: a
        // drag that returns to its start counts as a click.
        const isClick = Math.hypot(at.sx - from.sx, at.sy - from.sy) < LEAST_PX;
        if (!isClick) imSetSel(imShapeMask(kind, [start, to(at)]), how);
        else if (how === 'new') imSelNone();
      },
      cancel: end,
    };
  };

function pressLasso(from: StagePoint): Gesture {
  const how = howFor(from.event);
  // The same array grows through the whole gesture and is also what `drawn` points to, so it must
  // not be replaced midway.
  const points: Point[] = [[from.x, from.y]];
  const end = () => {
    drawn = null;
  };
  return {
    move(at) {
      // One move can bring several places, and taking them all keeps a quick stroke from being cut
      // into long straight pieces.
      for (const { x, y } of placesOf(at)) points.push([x, y]);
      drawn = { kind: 'lasso', points };
      imDraw();
    },
    release() {
      end();
      // Two points enclose nothing, so a mere click with the lasso leaves the selection as it was.
      if (points.length >= 3) imSetSel(imShapeMask('lasso', points), how);
    },
    cancel: end,
  };
}

/** What the wand looks at: the page as it is, or the selected layer alone. */
function wandSource(page: Drawable): Drawable {
  // With no pixel layer to be found, the wand falls back to the whole page.
  const layer = IM.opt.sample === 'layer' ? firstPixelLayer() : null;
  return layer ? { ...page, bg: null, layers: [layer] } : page;
}

/**
 * There is no drag to follow, hence null. Mode and options are read at the press, so changing them
 * while the job waits its turn has no effect on it.
 */
function pressWand({ x, y, event }: StagePoint): null {
  const how = howFor(event);
  const { tol, contig } = IM.opt;
  const isSamePage = followPage();
  void inTurn(async () => {
    // The page is checked here because the turn may come late, and again after the wand because
    // that takes time too. A mask made for one page must not end up on another.
    if (!IM.doc || !isSamePage()) return;
    const mask = await imWand(x, y, tol, contig, wandSource(IM.doc));
    if (isSamePage()) imSetSel(mask, how);
  });
  return null;
}

const wandPanel = () => html`${optionSlider('tol', 'Tolerance', [0, 100])}
  ${checkRow('Only connected areas', IM.opt.contig, (isOn) => {
    IM.opt.contig = isOn;
  })}
  ${checkRow('Only the selected layer', IM.opt.sample === 'layer', (isOn) => {
    IM.opt.sample = isOn ? 'layer' : 'all';
  })}`;

export const SELECT_MODES: readonly SelectMode[] = [
  { id: 'rect', order: 100, label: 'Rectangle', key: 'm', press: pressBox('rect') },
  { id: 'ellipse', order: 200, label: 'Ellipse', press: pressBox('ellipse') },
  { id: 'lasso', order: 300, label: 'Lasso', key: 'l', press: pressLasso },
  { id: 'wand', order: 400, label: 'Magic wand', key: 'w', press: pressWand, panel: wandPanel },
];

function chooseMode(mode: string): void {
  IM.selMode = mode;
  refreshPanels();
}

const HOW_WITH_KEYS = 'Shift adds to the selection, Alt takes away. Ctrl+A selects everything.';

function selectPanel(): TemplateResult {
  // The mode may be missing from the table, which is why it is read with `?.` below.
  const mode = selectModes.find(IM.selMode);
  const byFinger = isTouchScreen();
  const modes = selectModes
    .rows()
    .map(({ id, label, icon: sign }) => [id, html`${sign ? icon(sign) : nothing}${hintText(label)}`] as const);
  // A mode's own note is always shown. The hint about keys stands in for a missing one, but not on
  // a touch screen, where the row of HOWS does that work.
  return html`<h3>Select</h3>${chipRow(modes, IM.selMode, chooseMode)}
    ${mode?.panel?.()}
    ${mode?.note || !byFinger ? html`<p class="note">${hintText(mode?.note ?? HOW_WITH_KEYS)}</p>` : nothing}
    ${byFinger ? chipRow(HOWS, usualHow, chooseHow) : nothing}
    <button class="btn" @click=${imSelAll}>Select all</button>
    <button class="btn" id="imSubj" @click=${imSelectSubject}>${icon('fx_ainr')}Select subject (AI)</button>${selectionBlock()}`;
}

export const selectTool: DesignTool = {
  id: 'select',
  order: 150,
  icon: 'all',
  title: 'Select (M), magic wand (W)',
  name: 'Select',
  cursor: 'crosshair',
  // Null comes back both for an unknown mode and for a mode, like the wand, that is finished at
  // the press.
  press: (at) => selectModes.find(IM.selMode)?.press(at) ?? null,
  leave(next) {
    // Every mode is told, not just the current one, since the mode may have been switched while
    // the tool was in use.
    if (next !== selectTool.id) for (const mode of selectModes.rows()) mode.leave?.();
  },
  panel: selectPanel,
};

/** Dashes in white with black ones between them. */
export function drawShape(context: CanvasRenderingContext2D): void {
  if (!drawn) return;
  context.beginPath();
  // The points are converted before tracing, so the dashes keep their length at any zoom. A lasso
  // stays open here, while the fill in imShapeMask closes it.
  traceArea(context, drawn.kind, drawn.points.map(docToScreen));
  for (const [offset, colour] of [
    [0, '#fff'],
    [5, '#000'],
  ] as const) {
    // Dash and gap make a pattern of 10, so the offset of 5 puts the black dashes exactly into the
    // gaps of the white ones. Stroking keeps the path, so it is traced only once.
    context.setLineDash([5, 5]);
    context.lineDashOffset = offset;
    context.strokeStyle = colour;
    context.stroke();
  }
}
