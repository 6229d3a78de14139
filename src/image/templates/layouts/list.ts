/*
 * Lays out a checklist: a heading, a ticked row for each point, a line of facts and, on narrower
 * pages, a button. The builders `heading`, `facts` and `row` take a factor and return groups, so
 * both arrangements share them. On pages wider than 1.4:1 the words and the rows are two columns,
 * placed by separate calls with factors of their own. Otherwise all groups go through one call and
 * shrink or grow together.
 */
import type { DesignLayout } from '../../core';
import { inkOn, legible } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { centreAcross, iconLayer, layoutUnit, letterUnit, shapeLayer, shiftLayers } from './kit/layers';
import { lettering } from './kit/lettering';
import { ctaPill } from './kit/pill';

export const list: DesignLayout = (W, H, { bg, fg, ac }, fonts, { k, t, l, c, a = '' }) => {
  const unit = layoutUnit(W, H);
  const letter = letterUnit(W, H);
  const margin = 0.09 * unit;
  const isWide = W / H > 1.4;
  const room = { y: margin, h: H - 2 * margin };
  const { title, caps, plain } = lettering(fonts);
  const box = { w: isWide ? 0.42 * W : W - 2 * margin, x: margin, align: 'left' } as const;
  const heading = (factor: number) => [
    below(
      0,
      caps(
        k,
        { ...box, size: factor * 0.03 * letter, ls: factor * 0.005 * letter, color: legible(bg, ac, fg) },
        1,
      ),
    ),
    below(
      factor * 0.03 * unit,
      title(t, { ...box, size: factor * (isWide ? 0.13 * H : 0.1 * unit), color: fg }, 3),
    ),
  ];
  const facts = (factor: number) =>
    below(factor * 0.05 * unit, plain(a, { ...box, weight: 700, size: factor * 0.034 * letter, color: fg }, 2));
  const column = isWide ? { x: 0.52 * W, w: 0.48 * W - margin } : { x: margin, w: W - 2 * margin };
  // Vertical positions inside a row count from the row's own top; the gap given to `below` sets it
  // apart from what precedes it.
  const row = (factor: number) => (point: string, i: number) => {
    const disc = factor * (isWide ? 0.07 : 0.06) * letter;
    const text = plain(
      point,
      {
        ...{ x: column.x + 1.5 * disc, w: column.w - 1.5 * disc, align: 'left', lh: 1.25 },
        ...{ weight: 600, size: factor * (isWide ? 0.042 : 0.04) * letter, color: fg },
      },
      2,
    );
    // A point that yields no text layer gets no disc and tick either.
    if (!text) return null;
    // The lower of disc and text is centred on the higher. With a disc of 40, a text of 100 stays
    // put and the disc starts at 30; a text of 30 moves by 5 and the disc starts at 0.
    const height = Math.max(disc, text.h);
    shiftLayers([text], (height - text.h) / 2);
    const top = (height - disc) / 2;
    return below(
      factor * (i > 0 ? 0.05 : 0.07) * unit,
      shapeLayer('ellipse', [column.x, top, disc, disc], ac),
      iconLayer('check', column.x + 0.2 * disc, top + 0.2 * disc, 0.6 * disc, inkOn(ac)),
      text,
    );
  };
  if (isWide) {
    const words = placeGroups(room, (factor) => [...heading(factor), facts(factor)]);
    const rows = placeGroups(room, (factor) => l.map(row(factor)));
    const layers = [...words.layers, ...rows.layers];
    // The result isn't used: the layers themselves are moved, so both columns must be in the array
    // by now to keep their distance.
    centreAcross(layers, W);
    return { bg, layers };
  }
  const { layers } = placeGroups(room, (factor) => [
    ...heading(factor),
    ...l.map(row(factor)),
    facts(factor),
    below(
      factor * 0.08 * unit,
      ...ctaPill(c, box, { size: factor * 0.032 * unit, fill: fg, font: fonts[2], align: 'left' }),
    ),
  ]);
  return { bg, layers };
};
