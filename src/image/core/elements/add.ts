/** New icons, codes and places for photos, in the middle of the page. */
import { promptText, SITE_HOST, showToast } from '../../../shell';
import { isDarkColor } from '../content/colours';
import { addLayer, centerBox } from '../document';
import { IM } from '../state';
import type { FrameLayer } from '../types';
import { addToPage } from '../view/add-to-page';
import { type Cell, isEmptyFrame } from './frames';
import { USUAL_LINE } from './icons';

/**
 * The side is a fifth of the page's shorter side: on 1080 by 1920 it is 216, placed at x 432 and y
 * 852. The colour is chosen once, from the background of that moment.
 */
export function addIcon(icon: string): void {
  addToPage((doc) => {
    const side = Math.round(Math.min(doc.w, doc.h) * 0.2);
    addLayer({
      type: 'icon',
      icon,
      name: `Icon ${icon}`,
      ...centerBox(side, side, doc),
      w: side,
      h: side,
      color: isDarkColor(doc.bg) ? '#ffffff' : '#111111',
      sw: USUAL_LINE,
    });
  });
}

/** Asks what it says first. */
export async function addQr(): Promise<void> {
  // Another design may be open by the time the question is answered; the code must not land there.
  const { pid } = IM;
  const text = await promptText('QR code link or text', `https://${SITE_HOST}`, { longest: 2400 });
  if (!text || IM.pid !== pid) return;
  addToPage((doc) => {
    const side = Math.round(Math.min(doc.w, doc.h) * 0.3);
    const colours = { color: '#000000', bg: '#ffffff' };
    addLayer({ type: 'qr', text, ...centerBox(side, side, doc), w: side, h: side, ...colours });
  });
}

export type FrameShape = 'square' | 'circle' | 'round' | 'wide' | 'tall';

const PROPORTIONS: Partial<Record<FrameShape, readonly [w: number, h: number]>> = {
  wide: [1.5, 1],
  tall: [0.75, 1.2],
};

/**
 * Measures from half of the page's shorter side: on 1000 by 1000, "wide" becomes 750 by 500 and
 * "tall" 375 by 600. Returns undefined when nothing was added.
 */
export function imAddFrame(shape: FrameShape): FrameLayer | undefined {
  let added: FrameLayer | undefined;
  addToPage((doc) => {
    const side = Math.round(Math.min(doc.w, doc.h) * 0.5);
    const [across, down] = PROPORTIONS[shape] ?? [1, 1];
    const [w, h] = [side * across, side * down];
    added = addLayer({
      type: 'frame',
      ...centerBox(w, h, doc),
      w,
      h,
      clip: shape === 'circle' ? 'ellipse' : null,
      radius: shape === 'round' ? 18 : 0,
    });
  });
  if (added) showToast('Drop a photo on the frame, or pick one in Photos.');
  return added;
}

/**
 * One frame for each cell, in place of those that are still empty: somebody tries another grid. The first is selected, so
 * that the next photo goes there.
 */
export function imAddGrid(cells: readonly Cell[]): void {
  // Each cell gives up half the gap on every side. On a page 1000 wide the gap is 12, so two
  // columns span 6 to 494 and 506 to 994.
  addToPage((doc) => {
    const gap = Math.round(Math.min(doc.w, doc.h) * 0.012);
    const replaced = doc.layers.findIndex(isEmptyFrame);
    const others = doc.layers.filter((layer) => !isEmptyFrame(layer));
    // No empty frame lies below the first one, so its index is also right in the filtered list.
    // From photo, empty frame, text, the text is set aside here and goes back on top of the new
    // frames.
    const above = replaced < 0 ? [] : others.splice(replaced);
    doc.layers = others;
    const [first] = cells.map(([x, y, w, h]) =>
      addLayer({
        type: 'frame',
        x: x * doc.w + gap / 2,
        y: y * doc.h + gap / 2,
        w: w * doc.w - gap,
        h: h * doc.h - gap,
        clip: null,
        radius: 0,
      }),
    );
    doc.layers.push(...above);
    // addLayer has selected each frame in turn, which would leave the last one selected.
    IM.sel = first ? [first.id] : [];
  });
}
