/**
 * The pages of a design. The document itself holds the layers and the background of the page that is edited, so that
 * nothing else needs to know of pages. Its record in the list follows when somebody reads the list.
 */
import { clamp, showToast } from '../../../shell';
import { copiesOf } from '../commands/layers';
import { editDesign, endOpenDesignGestures } from '../history/undo';
import { imAll, refreshSelectionOutline, renderPagesStrip } from '../operations';
import { imSyncPage } from '../page-list';
import { cancelGesture } from '../pointer/gestures';
import { IM } from '../state';
import type { DesignDocument, DesignPage, Drawable } from '../types';

/** Every page as something that can be drawn. The one that is edited is as it stands. */
export function pagesOf(doc: DesignDocument): Drawable[] {
  const { w, h, bg, layers, cur = 0 } = doc;
  const pages = doc.pages ?? [{ layers, bg }];
  return pages.map((page, i) => ({
    w,
    h,
    ...(i === cur ? { bg, layers } : { bg: page.bg, layers: page.layers }),
  }));
}

/** The list as it is from now on. */
function listOf(doc: DesignDocument): DesignPage[] {
  imSyncPage(doc);
  return doc.pages!;
}

function edit(doc: DesignDocument, index: number): void {
  const pages = doc.pages!;
  doc.cur = clamp(index, 0, pages.length - 1);
  const { layers, bg } = pages[doc.cur]!;
  Object.assign(doc, { layers, bg });
  Object.assign(IM, { sel: [], hover: null, inGroup: null, frameCrop: null, guides: [] });
  if (!IM.selMask) return;
  IM.selMask = null;
  refreshSelectionOutline();
}

/** Looking at another page is no change of the design. */
export function imGoPage(index: number): void {
  if (!IM.doc) return;
  cancelGesture();
  endOpenDesignGestures();
  listOf(IM.doc);
  edit(IM.doc, index);
  imAll();
  renderPagesStrip();
}

/** A change of the list: one step to undo. */
function editPages(change: (doc: DesignDocument, pages: DesignPage[], cur: number) => unknown): void {
  cancelGesture();
  editDesign((doc) => change(doc, listOf(doc), doc.cur!));
  if (IM.doc) renderPagesStrip();
}

/** Adds an empty page after the one that is edited, or a copy of that one. */
export function imAddPage(copy = false): void {
  editPages((doc, pages, cur) => {
    const { id: _, ...page } = structuredClone(pages[cur]!);
    const added: DesignPage = copy
      ? { ...page, layers: copiesOf(page.layers, 0) }
      : { layers: [], bg: typeof doc.bg === 'string' ? doc.bg : '#ffffff' };
    pages.splice(cur + 1, 0, added);
    edit(doc, cur + 1);
  });
}

export function deletePage(): void {
  if ((IM.doc?.pages?.length ?? 1) < 2) {
    showToast('A design needs at least one page.');
    return;
  }
  editPages((doc, pages, cur) => {
    pages.splice(cur, 1);
    edit(doc, cur);
  });
}

/** Moves the page that is edited. */
export function movePage(step: 1 | -1): void {
  editPages((doc, pages, cur) => {
    const other = pages[cur + step];
    if (!other) return false;
    [pages[cur + step], pages[cur]] = [pages[cur]!, other];
    doc.cur = cur + step;
    return true;
  });
}
