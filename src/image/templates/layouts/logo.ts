/*
 * Turns a brand and a palette into a logo page. Sizes are mostly shares of the page's width, while
 * the words are stacked within a part of its height by placeGroups. The icon beside the name and
 * the badge stand outside that stack, so they keep their size whatever the factor is. The badge
 * has no tagline.
 */
import type { DesignPalette, FontPair, PageDraft } from '../../core';
import { accentFill, clearGround, inkOn, legible, READABLE } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { centreAcross, iconLayer, shapeLayer } from './kit/layers';
import { lettering } from './kit/lettering';

/**
 * The icon is a name that iconLayer takes, such as 'leaf'.
 */
export type Brand = readonly [name: string, tagline: string, icon: string];

/** Three kinds in turn: an emblem above the name, an icon beside it, both on a badge. */
export function genLogo(
  index: number,
  W: number,
  H: number,
  palette: DesignPalette,
  fonts: FontPair,
  [name, tagline, icon]: Brand,
): PageDraft {
  // The text colours come from the palette that clearGround returns, but accentFill below gets the
  // palette as it was passed in.
  const { bg, fg, ac, mu } = clearGround(palette);
  const { title, caps, plain } = lettering(fonts);
  const ink = inkOn(ac);
  const fill = accentFill(palette, 135);
  const room = { y: 0.1 * H, h: 0.8 * H };
  // Index 7 gives 1, the icon beside the name. Whatever is neither 0 nor 1 ends at the badge.
  const variant = index % 3;
  if (variant === 0) {
    const { layers } = placeGroups(room, (factor) => {
      const size = factor * W;
      return [
        below(
          0,
          shapeLayer('ellipse', [(W - 0.36 * size) / 2, 0, 0.36 * size, 0.36 * size], fill),
          iconLayer(icon, (W - 0.19 * size) / 2, 0.085 * size, 0.19 * size, ink),
        ),
        below(0.09 * size, title(name, { w: 0.86 * W, x: 0.07 * W, size: 0.11 * size, color: fg }, 1)),
        below(
          0.02 * size,
          caps(
            tagline,
            { w: 0.8 * W, x: 0.1 * W, weight: 600, size: 0.036 * size, ls: 0.012 * size, color: mu },
            1,
          ),
        ),
      ];
    });
    return { bg, layers };
  }
  if (variant === 1) {
    const box = { w: 0.6 * W, x: 0.33 * W, align: 'left' } as const;
    const words = placeGroups(room, (factor) => [
      below(0, title(name, { ...box, size: 0.1 * factor * W, color: fg }, 1)),
      below(0.01 * H, plain(tagline, { ...box, weight: 500, size: 0.035 * factor * W, color: mu }, 1)),
    ]);
    // On a 1000×1000 page the icon spans 100 to 300 across and 400 to 600 down; the words start at
    // 330.
    const layers = [
      iconLayer(icon, 0.1 * W, (H - 0.2 * W) / 2, 0.2 * W, legible(bg, ac, fg, READABLE)),
      ...words.layers,
    ];
    centreAcross(layers, W);
    return { bg, layers };
  }
  const badge = shapeLayer('round', [0.2 * W, 0.2 * H, 0.6 * W, 0.6 * H], fill, { radius: 30 });
  // The stack keeps 0.06 of the height clear of the badge's upper and lower edges, which are at
  // 0.2 and 0.8.
  const { layers } = placeGroups({ y: 0.26 * H, h: 0.48 * H }, (factor) => {
    const size = factor * W;
    return [
      below(0, iconLayer(icon, (W - 0.12 * size) / 2, 0, 0.12 * size, ink)),
      below(0.03 * size, title(name, { w: 0.5 * W, x: 0.25 * W, size: 0.085 * size, color: ink }, 2)),
    ];
  });
  return { bg, layers: [badge, ...layers] };
}
