/*
 * Colours the left half of a wide page, or the top half of a square or tall one, and sets the
 * title on it. The other texts go on the plain half. Each half has its own placeGroups call, so
 * the title's factor doesn't touch the other texts. If both `s` and `d` are blank, a button takes
 * their place.
 */
import type { DesignLayout } from '../../core';
import { accentFill, inkOn, legible } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { layoutUnit, letterUnit, shapeLayer } from './kit/layers';
import { lettering } from './kit/lettering';
import { ctaPill } from './kit/pill';

/** Half the page is a block of colour with the title. */
export const split: DesignLayout = (W, H, palette, fonts, { t, s, d, c }) => {
  const { bg, fg, ac, mu } = palette;
  const unit = layoutUnit(W, H);
  const letter = letterUnit(W, H);
  const isWide = W > H;
  const margin = 0.08 * unit;
  // The size of one half: 1200×600 gives 600×600, and a square of 1000 gives 1000×500.
  const [w, h] = isWide ? [0.5 * W, H] : [W, 0.5 * H];
  const box = { w: isWide ? 0.36 * W : 0.84 * W, align: 'left' } as const;
  const { title, caps, plain } = lettering(fonts);
  const fill = accentFill(palette, 160);
  const heading = placeGroups({ y: margin, h: h - 2 * margin }, (factor) => [
    below(
      0,
      title(
        t,
        {
          ...{ ...box, x: isWide ? 0.07 * W : 0.08 * W },
          ...{ size: factor * Math.min(0.17 * box.w, 0.24 * h), color: inkOn(ac) },
        },
        3,
      ),
    ),
  ]);
  const other = { ...box, x: isWide ? 0.57 * W : 0.08 * W };
  // Texts of blanks alone count as empty, too. Both fields must be strings, or `trim` throws.
  const isEmpty = !(s.trim() || d.trim());
  const pill = { size: 0.06 * Math.min(box.w, h), fill: ac, font: fonts[2], align: 'left' } as const;
  // H − h is where the plain half starts: 0 on wide pages, where the halves are side by side, and
  // half the height on others. The button's size doesn't depend on the factor, unlike that of the
  // texts.
  const body = placeGroups({ y: H - h + margin, h: h - 2 * margin }, (factor) => [
    isEmpty ? below(0, ...ctaPill(c, other, pill)) : null,
    below(
      0,
      plain(
        s,
        {
          ...other,
          size: factor * Math.max(0.036 * letter, Math.min(0.065 * box.w, 0.09 * h)),
          color: fg,
          lh: 1.4,
        },
        4,
      ),
    ),
    below(
      factor * 0.04 * unit,
      caps(
        d,
        {
          ...{
            ...other,
            size: factor * Math.max(0.026 * letter, Math.min(0.045 * box.w, 0.06 * h)),
            ls: 0.003 * unit,
            lh: 1.4,
          },
          color: legible(bg, ac === fg ? mu : ac, fg),
        },
        2,
      ),
    ),
  ]);
  return { bg, layers: [shapeLayer('rect', [0, 0, w, h], fill), ...heading.layers, ...body.layers] };
};
