/** Another page size for the whole design. */
import { html } from 'lit-html';
import { openDialog, optionsHtml, showToast } from '../../../shell';
import { DESIGN_SIZES } from '../content/sizes';
import { allLayers } from '../document';
import { scaleLengths } from '../fields';
import { editDesign } from '../history/undo';
import { imSaveNow, refreshSelectionOutline } from '../operations';
import { IM } from '../state';
import { continueAsCopy } from '../store/open';
import { typeOf } from '../tables/layer-types';
import type { DesignLayer } from '../types';
import { fitView } from '../view/stage';

/** Shows the whole page; what was selected on it had the size of the page before. */
export function afterPageResize(): void {
  fitView();
  if (!IM.selMask) return;
  IM.selMask = null;
  refreshSelectionOutline();
}

/** Others stay where they are on what is below them: their masks lie over that. */
export function isForWholePage(layer: DesignLayer): boolean {
  return typeOf(layer)?.untouchable === true && !layer.mask;
}

/** All pages get the size, and what is on them stays in the middle: scaled to fit, or as large as it was. */
export function imResizeDoc(width: number, height: number, scale: boolean): void {
  const isDone = editDesign((doc) => {
    const [w, h] = [Math.round(width), Math.round(height)];
    if (w === doc.w && h === doc.h) return false;
    const factor = scale ? Math.min(w / doc.w, h / doc.h) : 1;
    const [dx, dy] = [(w - doc.w * factor) / 2, (h - doc.h * factor) / 2];
    for (const layer of allLayers(doc)) {
      if (isForWholePage(layer)) {
        Object.assign(layer, { x: 0, y: 0, w, h });
        continue;
      }
      layer.x = layer.x * factor + dx;
      layer.y = layer.y * factor + dy;
      layer.w *= factor;
      layer.h *= factor;
      if (factor === 1) continue;
      scaleLengths(layer, factor);
      typeOf(layer)?.layOut?.(layer);
    }
    Object.assign(doc, { w, h });
    return true;
  });
  if (isDone) afterPageResize();
}

async function resizeTo([name, w, h]: (typeof DESIGN_SIZES)[number], asCopy: boolean): Promise<void> {
  if (asCopy && !(await continueAsCopy(`${IM.doc?.name} (${name})`))) return;
  if (asCopy) {
    // The steps belong to the design that stays as it is.
    IM.undo = [];
    IM.redo = [];
  }
  imResizeDoc(w, h, true);
  if (asCopy && !(await imSaveNow())) return;
  showToast(asCopy ? `Made a ${name} copy.` : `Resized to ${name}.`);
}

export function openResizeDesignDialog(): void {
  const { ov } = openDialog({
    title: 'Resize design',
    sub: 'Pick a new size. Everything is scaled to fit, so you can turn one design into posts for every platform.',
    body: html`<select id="irS" aria-label="New size">${optionsHtml(
      DESIGN_SIZES.map(([name, w, h], i) => [i, `${name} · ${w} × ${h}`] as const),
      0,
    )}</select>
    <label class="check"><input type="checkbox" id="irC" checked>Make a copy (keep this one as it is)</label>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Resize',
        cls: 'primary',
        onClick(close) {
          const size = DESIGN_SIZES[Number(ov.querySelector<HTMLSelectElement>('#irS')!.value)]!;
          const asCopy = ov.querySelector<HTMLInputElement>('#irC')!.checked;
          close();
          void resizeTo(size, asCopy);
        },
      },
    ],
  });
}
