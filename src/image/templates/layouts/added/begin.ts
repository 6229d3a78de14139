/** What each of these layouts begins with: its page, its chance, and its words in one block. */
import type { Box, DesignLayout, GradientFill } from '../../../core';
import { burstSticker, type TextBlock, type TextBlockOptions, textBlock } from '../kit/blocks';
import { type LayoutContext, layoutContext } from '../kit/context';
import { leastLetter, type Made, pageSize } from '../kit/layers';
import { type Lettering, lettering } from '../kit/lettering';

export interface Beginning extends LayoutContext, Lettering {
  readonly bg: GradientFill;
  /** √(W·H) */
  readonly page: number;
  block(box: Box, options?: TextBlockOptions): TextBlock;
  sticker(x: number, y: number, size: number, rot: number): Made[];
}

export function begin(...[W, H, palette, fonts, topic]: Parameters<DesignLayout>): Beginning {
  const page = pageSize(W, H);
  return {
    ...layoutContext(W, H, palette, fonts, topic),
    ...lettering(fonts, leastLetter(W, H)),
    ...{ bg: palette.bg, page },
    block: (box, options) => textBlock(topic, palette, fonts, box, { page, ...options }),
    sticker: (...place) => burstSticker(palette, fonts, topic, ...place),
  };
}

export const boxOf = (x: number, y: number, w: number, h: number): Box => ({ x, y, w, h });

export const placeOf = ({ x, y, w, h }: Box) => [x, y, w, h] as const;

/** "Friday, 8 pm · The Blue Door", where there is room for one line only. */
export const oneLine = (text: string) => text.replace(/\s*\n\s*/g, ' · ');
