/** Words on a card: white on bright pages, a little brighter than the page on dark ones. */
import type { DesignPalette } from '../../../core';
import { darkOr, luminance } from '../kit/colours';
import type { LayoutContext } from '../kit/context';

export interface CardColours {
  readonly card: string;
  readonly text: string;
  readonly muted: string;
  readonly accent: string;
}

export function cardColours({ fg, mu, ac }: DesignPalette, { dark, sf }: LayoutContext): CardColours {
  const text = dark || luminance(fg) < 0.3 ? fg : '#1a1a1a';
  return {
    ...{ card: dark ? sf : '#ffffff', text },
    muted: dark || luminance(mu) < 0.35 ? mu : '#555555',
    accent: dark ? ac : darkOr(ac, text),
  };
}
