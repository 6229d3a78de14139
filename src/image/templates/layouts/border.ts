/*
 * Centres all the words in one column inside a double frame. The frame, the title and the subtitle
 * depend on the palette and the title font, which is replaced when it isn't one of the known
 * serifs. Wide pages leave out the details and measure the title by the page's height.
 */
import type { DesignLayout } from '../../core';
import { legible, READABLE } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { layoutUnit, letterUnit, shapeLayer } from './kit/layers';
import { lettering } from './kit/lettering';

const SERIF = /Playfair|Cormorant|DM Serif|Abril/;
/** Small letters would be blots in them. */
const HEAVY = /DM Serif|Abril/;
const FINE = 'Cormorant Garamond';

/** Two fine lines around words in a festive letter. */
export const border: DesignLayout = (W, H, { bg, fg, ac, mu }, fonts, { k, t, s, d }) => {
  const unit = layoutUnit(W, H);
  const inset = 0.06 * unit;
  // On small pages the line would get too thin to see, so it is never below 2; the inner one is
  // half as wide.
  const line = Math.max(2, 0.005 * unit);
  const isWide = W / H > 1.6;
  const box = { w: W - 4 * inset, x: 2 * inset };
  // Lines and the diamond need less contrast than small words, hence the lower limit.
  const color = legible(bg, ac, fg, READABLE);
  // Only the first font of the pair is tested; a pair with a sans serif title gets the fine serif
  // for title and subtitle.
  const font = SERIF.test(fonts[0]) ? fonts[0] : FINE;
  const { title, caps, plain } = lettering(fonts);
  const frame = (by: number, w: number) =>
    shapeLayer('rect', [by, by, W - 2 * by, H - 2 * by], null, { stroke: { w, c: color } });
  // The words start at 2 * inset, while the inner line stands at 1.35 * inset, so 0.65 * inset
  // stays free between them on every side.
  const { layers } = placeGroups({ y: 2 * inset, h: H - 4 * inset }, (factor) => {
    const size = factor * unit;
    const gap = 0.04 * size;
    const letter = factor * letterUnit(W, H);
    const small = { ...box, weight: 600, color: mu };
    // The title depends on the factor as the small words and gaps do, so everything shrinks or
    // grows together.
    const large = factor * (isWide ? 0.2 * H : 0.11 * unit);
    return [
      below(0, caps(k, { ...small, size: 0.028 * letter, ls: 0.008 * letter }, 2)),
      below(gap, title(t, { ...box, font, weight: 700, size: large, color: fg, lh: 1.05 }, 2)),
      below(
        gap,
        plain(
          s,
          {
            ...box,
            font: HEAVY.test(font) ? FINE : font,
            weight: 400,
            italic: true,
            size: 0.045 * letter,
            color: fg,
            lh: 1.12,
          },
          2,
        ),
      ),
      below(gap, shapeLayer('diamond', [W / 2 - 0.015 * size, 0, 0.03 * size, 0.03 * size], color)),
      isWide ? null : below(gap, caps(d, { ...small, size: 0.03 * letter, ls: 0.004 * letter, lh: 1.7 }, 3)),
    ];
  });
  return { bg, layers: [frame(inset, line), frame(1.35 * inset, 0.5 * line), ...layers] };
};
