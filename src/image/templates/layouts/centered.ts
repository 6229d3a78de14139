import { type DesignLayout, isDarkColor } from '../../core';
import { bgIsDark, fitText, layoutUnit, stackHeight, stackLayers } from './kit/layers';
import { pillLayers } from './kit/pill';

export const centered: DesignLayout = (W, H, palette, [title, titleWeight, body, bodyWeight], topic) => {
  const { bg, fg, ac, mu } = palette;
  const unit = layoutUnit(W, H);
  const isWide = W / H > 1.7;
  const w = isWide ? 0.7 * W : W - 0.18 * unit;
  const x = (W - w) / 2;
  const size = isWide ? H * (W / H > 2.4 ? 0.26 : 0.2) : 0.12 * unit;
  const texts = [
    fitText(
      topic.k,
      { font: body, weight: 700, size: 0.26 * size, color: ac, upper: true, ls: 0.05 * size, w, x },
      1,
    ),
    fitText(topic.t, { font: title, weight: titleWeight, size, color: fg, lh: 1.02, w, x }, isWide ? 1 : 3),
    isWide
      ? null
      : fitText(
          topic.s,
          {
            ...{ font: body, weight: bodyWeight, size: 0.3 * size, color: mu, lh: 1.35 },
            ...{ w: 0.85 * w, x: (W - 0.85 * w) / 2 },
          },
          3,
        ),
  ];
  const gap = 0.16 * size;
  const height = stackHeight(texts, gap) + 0.4 * size + 0.24 * 2.3 * size;
  const below = stackLayers(texts, (H - height) / 2, gap) - gap;
  const ink = bgIsDark(palette) && !isDarkColor(ac) ? '#111111' : '#ffffff';
  const pill = pillLayers(topic.c, {
    ...{ x: W / 2, y: below + 0.4 * size, size: 0.24 * size, fill: ac, ink, font: body },
  });
  return { bg, layers: [...texts.filter((text) => text !== null), ...pill] };
};
