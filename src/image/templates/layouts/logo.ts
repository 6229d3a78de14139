import { type DesignPalette, type FontPair, isDarkColor, type PageDraft } from '../../core';
import { fitText, iconLayer, shapeLayer, stackHeight, stackLayers } from './kit/layers';

export type Brand = readonly [name: string, tagline: string, icon: string];

/** Three kinds in turn: an emblem above the name, an icon beside it, both on a badge. */
export function genLogo(
  index: number,
  W: number,
  H: number,
  { bg, fg, ac, ac2, mu }: DesignPalette,
  [font, weight, body]: FontPair,
  [name, tagline, icon]: Brand,
): PageDraft {
  const ink = isDarkColor(ac) ? '#ffffff' : '#111111';
  const fill = { a: ac, b: ac2, ang: 135 };
  const title = { font, weight, color: fg };
  const variant = index % 3;
  if (variant === 0) {
    const top = 0.14 * H;
    const heading = fitText(name, { ...title, size: 0.11 * W, w: 0.86 * W, x: 0.07 * W, y: 0.6 * H }, 1);
    const line = fitText(
      tagline,
      {
        ...{ font: body, weight: 600, size: 0.036 * W, color: mu, upper: true, ls: 0.012 * W },
        ...{ w: 0.8 * W, x: 0.1 * W, y: 0.6 * H + heading.h + 0.02 * H },
      },
      1,
    );
    const disc = shapeLayer('ellipse', [0.32 * W, top, 0.36 * W, 0.36 * W], fill);
    return { bg, layers: [disc, iconLayer(icon, 0.405 * W, top + 0.085 * W, 0.19 * W, ink), heading, line] };
  }
  if (variant === 1) {
    const box = { w: 0.6 * W, x: 0.33 * W, align: 'left' } as const;
    const texts = [
      fitText(name, { ...title, ...box, size: 0.1 * W }, 1),
      fitText(tagline, { ...box, font: body, weight: 500, size: 0.035 * W, color: mu }, 1),
    ];
    const gap = 0.01 * H;
    stackLayers(texts, (H - stackHeight(texts, gap)) / 2, gap);
    return { bg, layers: [iconLayer(icon, 0.1 * W, (H - 0.2 * W) / 2, 0.2 * W, ac), ...texts] };
  }
  const badge = shapeLayer('round', [0.2 * W, 0.2 * H, 0.6 * W, 0.6 * H], fill, { radius: 30 });
  const content = [
    iconLayer(icon, 0.44 * W, 0, 0.12 * W, ink),
    fitText(name, { ...title, color: ink, size: 0.085 * W, w: 0.5 * W, x: 0.25 * W }, 2),
  ];
  const gap = 0.03 * H;
  stackLayers(content, (H - stackHeight(content, gap)) / 2, gap);
  return { bg, layers: [badge, ...content] };
}
