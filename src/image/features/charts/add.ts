/** New charts and tables, in the middle of the page. */
import {
  addLayer,
  addToPage,
  type ChartLayer,
  centerBox,
  editDesign,
  isDarkColor,
  type TableLayer,
} from '../../core';
import {
  CHART_KINDS,
  CHART_SAMPLES,
  type ChartKind,
  isRound,
  TABLE_SAMPLE,
  USUAL_HEADER,
  USUAL_INK,
} from './content';

const LIGHT_INK = '#f1f5f9';
/** Width to height of a chart with axes. */
const WIDE = 1.35;

/**
 * `added` is set inside the callback, so the answer is undefined if the page never calls it.
 */
export function imAddChart(kind: ChartKind): ChartLayer | undefined {
  let added: ChartLayer | undefined;
  addToPage((doc) => {
    const side = Math.round(0.6 * Math.min(doc.w, doc.h));
    // On a page of 1080 by 1920 the side is 648: a pie gets 648 by 648, bars get 875 by 648. On a
    // square page of 1000, bars are 810 by 600. The 0.9 keeps a margin on narrow pages.
    const w = Math.min(isRound(kind) ? side : Math.round(WIDE * side), 0.9 * doc.w);
    const h = Math.min(side, 0.9 * doc.h);
    added = addLayer({
      type: 'chart',
      name: CHART_KINDS.find((row) => row.kind === kind)?.name ?? 'Chart',
      kind,
      csv: CHART_SAMPLES[kind],
      ...centerBox(w, h, doc),
      w,
      h,
      pal: 0,
      fg: isDarkColor(doc.bg) ? LIGHT_INK : USUAL_INK,
      font: 'Inter',
      ...(kind === 'donut' ? { center: '' } : {}),
    });
  });
  return added;
}

export function imAddTable(): TableLayer | undefined {
  let added: TableLayer | undefined;
  addToPage((doc) => {
    const w = Math.round(0.7 * doc.w);
    // Follows the width unless the page is low: on a square page of 1000 the table is 700 by 385,
    // and never more than half the page high.
    const h = Math.round(Math.min(0.5 * doc.h, 0.55 * w));
    const isDark = isDarkColor(doc.bg);
    added = addLayer({
      type: 'table',
      csv: TABLE_SAMPLE,
      ...centerBox(w, h, doc),
      w,
      h,
      header: true,
      stripe: true,
      fg: isDark ? LIGHT_INK : USUAL_INK,
      hdr: isDark ? '#e3c58c' : USUAL_HEADER,
      font: 'Inter',
    });
  });
  return added;
}

/** Round charts are as wide as high, the others wider; the middle stays where it is. */
export function switchChart(layer: ChartLayer, kind: ChartKind): void {
  // Choosing the same kind again makes no edit.
  if (layer.kind === kind) return;
  editDesign(() => {
    // Only a change between round and wide touches the box, and its height stays. Bars of 810 by
    // 600 become a pie 600 wide and move right by 105; switching back gives 810 again.
    if (isRound(layer.kind) !== isRound(kind)) {
      const w = Math.min(layer.w, layer.h) * (isRound(kind) ? 1 : WIDE);
      layer.x += (layer.w - w) / 2;
      layer.w = w;
    }
    layer.kind = kind;
  });
}
