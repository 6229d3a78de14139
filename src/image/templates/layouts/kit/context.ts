/** What a layout knows of its page, and chance that falls the same way each time. */
import { repeatableRandom } from '../../../../shell';
import type { DesignPalette, DesignTopic, FontPair } from '../../../core';
import { luminance, mixHex, VEIL } from './colours';

/** What white words stand on more clearly than on the ground itself. */
const SHADE = 'rgba(0,0,0,.16)';

/** FNV-1a, of the text's 16-bit units. */
export function hashText(text: string): number {
  let hash = 2_166_136_261;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16_777_619);
  return hash >>> 0;
}

export type PageShape = 'ultra' | 'wide' | 'sq' | 'tall';

export interface LayoutContext {
  readonly W: number;
  readonly H: number;
  readonly r: number;
  /** The shorter side. */
  readonly m: number;
  readonly cls: PageShape;
  readonly pad: number;
  /** The background as one colour. */
  readonly bgS: string;
  readonly dark: boolean;
  /** For soft shapes on the background. */
  readonly sf: string;
  /** For large patterns under words. */
  readonly faint: string;
  /** From 0 to 1, in an order that belongs to these words on this page. */
  readonly R: () => number;
  readonly sk: readonly [family: string, weight: number];
}

function shapeOf(ratio: number): PageShape {
  if (ratio > 2.2) return 'ultra';
  if (ratio > 1.25) return 'wide';
  return ratio < 0.8 ? 'tall' : 'sq';
}

export function layoutContext(
  W: number,
  H: number,
  { bg, fg, ac }: DesignPalette,
  [font, , , , script, scriptWeight = 400]: FontPair,
  { t }: DesignTopic,
): LayoutContext {
  const r = W / H;
  const m = Math.min(W, H);
  const cls = shapeOf(r);
  const bgS = typeof bg === 'string' ? bg : bg.a;
  // Of a gradient's ends one may be dark and one bright: the ink tells.
  const dark = typeof bg === 'string' ? luminance(bg) < 0.3 : luminance(fg) > 0.5;
  const soft = (part: number) => {
    if (typeof bg === 'string') return mixHex(bg, ac, part);
    return dark ? SHADE : VEIL;
  };
  return {
    ...{ W, H, r, m, cls, bgS, dark },
    pad: m * (cls === 'ultra' ? 0.1 : 0.075),
    sf: soft(dark ? 0.22 : 0.2),
    faint: soft(0.1),
    R: repeatableRandom(hashText(`${t}|${W}x${H}|${bgS}|${font}`) || 1),
    sk: script ? [script, scriptWeight] : ['Dancing Script', 700],
  };
}
