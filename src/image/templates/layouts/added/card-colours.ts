/** Words on a card: white on bright pages, a little brighter than the page on dark ones. */
import type { DesignPalette, GradientFill } from '../../../core';
import { darkOr, legible, luminance } from '../kit/colours';
import type { LayoutContext } from '../kit/context';

export interface CardColours {
  readonly card: string;
  /** What the words are seen on. */
  readonly on: GradientFill;
  readonly text: string;
  readonly muted: string;
  readonly accent: string;
}

export function cardColours({ bg, fg, mu, ac }: DesignPalette, { dark, sf }: LayoutContext): CardColours {
  const card = dark ? sf : '#ffffff';
  // A veil only helps the ink of its page.
  const on = card.startsWith('#') ? card : bg;
  const text = legible(on, dark || luminance(fg) < 0.3 ? fg : '#1a1a1a', fg);
  return {
    ...{ card, on, text },
    muted: dark || luminance(mu) < 0.35 ? mu : '#555555',
    accent: dark ? ac : darkOr(ac, text),
  };
}
