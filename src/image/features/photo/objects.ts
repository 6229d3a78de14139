/** Selects a whole object with one click. The page is looked at once; from then on each click is quick. */
import { findObject, loadObjectFinder, type SeenPicture, seeObjects } from '../../../models';
import { hintText, isCancel, showToast, withProgress } from '../../../shell';
import {
  type DesignDocument,
  type DesignLayer,
  drawBlurred,
  followPage,
  howFor,
  IM,
  imSetSel,
  inTurn,
  loading,
  newCanvas,
  type PressHow,
  pageCanvas,
  type SelectMode,
  smallPage,
} from '../../core';

/** Of the outline's longer side. On larger pages it is stretched, which nobody sees. */
const MOST_PIXELS = 1600;
const SOFT_EDGE = 0.6;

/** What decides where things are on the page. Other colours don't move them. */
const LOOK = [
  ...['id', 'x', 'y', 'w', 'h', 'rot', 'flipX', 'flipY', 'crop', 'warp'],
  ...['src', 'mask', 'hidden', 'opacity', 'text', 'adj'],
];

function lookOf({ w, h, bg, layers }: DesignDocument): string {
  const looks = layers.map((layer) =>
    LOOK.map((field) => (layer as unknown as Record<string, unknown>)[field]),
  );
  return JSON.stringify([w, h, bg, looks]);
}

let last: { look: string; seen: SeenPicture } | null = null;

async function seePage(doc: DesignDocument): Promise<SeenPicture> {
  const look = lookOf(doc);
  if (last?.look === look) return last.seen;
  const seen = await withProgress('Finding objects', async (dialog, signal) => {
    const status = 'Loading the object finder (about 40 MB, one time)…';
    await loadObjectFinder(loading(dialog, signal, 0.62, status));
    dialog.set(0.7, 'Looking at the picture…');
    return seeObjects(await smallPage(doc), { signal });
  });
  last = { look, seen };
  return seen;
}

async function outline(doc: DesignDocument, points: typeof IM.objPts): Promise<HTMLCanvasElement> {
  const { w, h } = doc;
  const seen = await seePage(doc);
  const scale = Math.min(1, MOST_PIXELS / Math.max(w, h));
  const soft = newCanvas(w * scale, h * scale);
  const found = await findObject({
    seen,
    points: points.map(([x, y, label]) => [x / w, y / h, label === 1]),
    width: soft.width,
    height: soft.height,
  });
  const scratch = (width: number, height: number) => newCanvas(width, height).getContext('2d')!;
  drawBlurred(soft.getContext('2d')!, found, SOFT_EDGE, scratch);
  found.close();
  return soft;
}

/** What was selected in other ways before the object, and stays selected with it. */
let beneath: HTMLCanvasElement | null = null;

async function select(x: number, y: number, how: PressHow, only?: DesignLayer): Promise<void> {
  const { doc } = IM;
  if (!doc || x < 0 || y < 0 || x >= doc.w || y >= doc.h) return;
  const before = how === 'new' ? [] : IM.objPts;
  // Of what isn't selected, nothing can be taken away.
  if (how === 'sub' && before.length === 0) return;
  const isSamePage = followPage();
  const points = [...before, [x, y, how === 'sub' ? 0 : 1] as const];
  const object = await outline(only ? { ...doc, layers: [only] } : doc, points);
  if (!isSamePage()) return;
  const others = before.length > 0 ? beneath : how === 'add' ? IM.selMask : null;
  const selection = pageCanvas();
  const context = selection.getContext('2d')!;
  if (others) context.drawImage(others, 0, 0);
  context.imageSmoothingQuality = 'high';
  context.drawImage(object, 0, 0, doc.w, doc.h);
  imSetSel(selection);
  if (!IM.selMask) return;
  IM.objPts = points;
  beneath = others;
  if (IM.objHint) return;
  IM.objHint = true;
  showToast(hintText('Selected. Shift-click to add more, Alt-click to take parts away.'));
}

/**
 * Selects the object at a point of the page, or changes the selected one by it. Answers whether it could look: what
 * fails, it tells by itself.
 *
 * @param only Looks at that layer alone, whatever lies over it.
 */
export async function imObjSelect(
  x: number,
  y: number,
  how: PressHow = 'new',
  only?: DesignLayer,
): Promise<boolean> {
  const isSamePage = followPage();
  try {
    await inTurn(async () => {
      if (isSamePage()) await select(x, y, how, only);
    });
    return true;
  } catch (error) {
    if (!isCancel(error)) {
      showToast("Couldn't load the object finder. Check your connection and try again.", 'warn');
    }
    return false;
  }
}

/** The selection was changed in another way, or another tool is on: the next click begins a new object. */
export function endObject(): void {
  IM.objPts = [];
  beneath = null;
}

export const CLICK_OBJECTS: SelectMode = {
  id: 'obj',
  order: 50,
  icon: 'fx_ainr',
  label: 'Click an object',
  key: 'q',
  note: 'Click any thing in the picture to select it. Shift-click adds, Alt-click takes away. Runs on your device.',
  press({ x, y, event }) {
    const how = howFor(event);
    // Only at its end is it sure that no second finger joins in to zoom.
    return { move() {}, release: () => void imObjSelect(x, y, how), cancel() {} };
  },
  leave: endObject,
};
