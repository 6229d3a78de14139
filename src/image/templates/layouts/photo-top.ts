/*
 * Puts a photo frame and three texts into areas that don't overlap. `photo` and `room` must agree
 * on the line between them: half the width on wide pages, 0.55 of the height on others. Change one
 * and the other has to follow.
 */
import type { DesignLayout } from '../../core';
import { legible } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { frameLayer, layoutUnit } from './kit/layers';
import { lettering } from './kit/lettering';

/** On wide pages the photo stands beside the words. */
export const photoTop: DesignLayout = (W, H, { bg, fg, ac, mu }, fonts, { k, t, d }) => {
  const margin = 0.07 * layoutUnit(W, H);
  const isWide = W / H > 1.2;
  const photo = isWide
    ? frameLayer([0, 0, 0.5 * W, H])
    : frameLayer([margin, margin, W - 2 * margin, 0.55 * H - margin], { radius: 4 });
  // Below a photo, the room ends one margin above the page's edge: 0.55 H + 0.6 margin + 0.45 H −
  // 1.6 margin = H − margin.
  const room = isWide
    ? { x: 0.5 * W + margin, y: margin, w: 0.5 * W - 2 * margin, h: H - 2 * margin }
    : { x: margin, y: 0.55 * H + 0.6 * margin, w: W - 2 * margin, h: 0.45 * H - 1.6 * margin };
  const box = { x: room.x, w: room.w, align: isWide ? 'left' : 'center' } as const;
  // The scarcer side decides: a room of 500×100 gives min(80, 32) = 32.
  const largest = Math.min(0.16 * room.w, 0.32 * room.h);
  const { title, caps, plain } = lettering(fonts);
  const { layers } = placeGroups(room, (factor) => {
    const size = factor * largest;
    return [
      below(0, caps(k, { ...box, size: 0.3 * size, ls: 0.05 * size, color: legible(bg, ac, fg) }, 1)),
      below(0.2 * size, title(t, { ...box, size, color: fg, lh: 1.05 }, 2)),
      below(0.2 * size, plain(d, { ...box, size: 0.32 * size, color: mu, lh: 1.4 }, 2)),
    ];
  });
  return { bg, layers: [photo, ...layers] };
};
