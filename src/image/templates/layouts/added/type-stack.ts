/*
 * Fills the page with a title as large as its box takes, over a shifted faint copy of itself, with
 * a coloured bar at the foot. The words are laid out first, and the copy is made from the title
 * layer found among them. It is painted beneath the words, and only for heavy letters.
 */
import type { DesignLayout } from '../../../core';
import { buttonOf } from '../kit/colours';
import { PATTERN, shapeLayer, type Text } from '../kit/layers';
import { begin, boxOf, oneLine } from './begin';

/** Thinner letters would only look doubled. */
const HEAVY = 800;
/**
 * Matches parts of a font's name, for faces that count as heavy even when their weight is below
 * HEAVY.
 */
const HEAVY_FONTS = /Anton|Archivo Black|Bebas|Black|Bangers|Luckiest|Russo|Shrikhand|Abril|Righteous/;

/** Nothing but words, as large as the page takes them. */
export const typeStack: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, bg, faint, block, caps } = begin(...given);
  const [, , { ac }, [font, weight], { t, d, c, k }] = given;
  const isWide = cls === 'wide' || cls === 'ultra';
  const footer = { tall: 0.11, sq: 0.14, wide: 0.2, ultra: 0.2 }[cls] * H;
  // Room for the bar is kept even if no foot text is found and the bar is left out.
  const words = boxOf(pad, 1.1 * pad, (isWide ? 0.8 : 1) * W - 2 * pad, H - footer - 2.2 * pad);
  const { layers } = block(words, {
    ...{ on: faint.startsWith('#') ? faint : bg, f: 'kts', tu: true, tml: 4, tlh: 0.92 },
    ts: Math.min(0.24 * words.w, 0.4 * words.h),
  });
  const title = layers.find((layer) => layer.type === 'text' && layer.upper && layer.font === font) as Text;
  // The shift grows with the letters: at size 200 the copy stands 10 to the right and 12 down.
  const echo: Text = {
    ...title,
    ...{ name: PATTERN, color: faint },
    ...{ x: title.x + 0.05 * title.size, y: title.y + 0.06 * title.size },
  };
  const { fill, ink } = buttonOf(ac);
  const foot = caps(
    oneLine(d || c || k),
    { w: W - 2 * pad, x: pad, align: 'left', size: 0.24 * footer, ls: 0.025 * footer, color: ink },
    1,
  );
  if (foot) foot.y += H - footer + (footer - foot.h) / 2;
  const isHeavy = t !== '' && (weight >= HEAVY || HEAVY_FONTS.test(font));
  return {
    bg,
    layers: [
      ...(isHeavy ? [echo] : []),
      ...layers,
      ...(foot ? [shapeLayer('rect', [0, H - footer, W, footer], fill), foot] : []),
      ...(cls === 'tall' ? [] : [shapeLayer('sparkle', [W - pad - 0.12 * m, pad, 0.12 * m, 0.12 * m], ac)]),
    ],
  };
};
