/** How texts come and go. */
import { clamp, easeOutBack, easeOutCubic } from '../../../shell';
import type { TextItem } from '../types';

export interface TextMotion {
  /** Opacity and scale. */
  a: number;
  z: number;
  /** Shift in pixels. */
  dx: number;
  dy: number;
  /** Degrees. */
  r: number;
  /** Blur in pixels. */
  b: number;
}

const unit = (x: number) => clamp(x, 0, 1);
export const easeOut = (x: number) => easeOutCubic(unit(x));
const backOut = (x: number) => easeOutBack(unit(x));

/** The same "chance" for the same moment, in preview and file alike. */
function chance(n: number): number {
  const v = Math.sin(n * 12.9898) * 43758.5453;
  return v - Math.floor(v);
}

/** What lies before and after a text that was cut out of a longer one, as long as it has that one's animation. */
export function cutAway({ anim, cut }: Pick<TextItem, 'anim' | 'cut'>): { before: number; after: number } {
  return cut?.anim === anim ? cut : { before: 0, after: 0 };
}

/** How far a text's animation is after `s` seconds of the text, and how long all of it takes. */
export function animationAt(item: TextItem, s: number): [s: number, dur: number] {
  const { before, after } = cutAway(item);
  return [before + s, before + item.dur + after];
}

/** `s` seconds after a text of this length has come up. */
export function textMotion(anim: string, s: number, dur: number, width: number, height: number): TextMotion {
  const still: TextMotion = { a: 1, z: 1, dx: 0, dy: 0, r: 0, b: 0 };
  const left = dur - s;
  const out = unit(left / 0.25);
  const fadeIn = (seconds: number) => Math.min(unit(s / seconds), out);
  switch (anim) {
    case 'fade':
      return { ...still, a: unit(Math.min(s / 0.3, left / 0.3)) };
    case 'pop':
      return { ...still, z: 0.6 + 0.4 * easeOut(s / 0.28), a: unit(Math.min(s / 0.12, left / 0.25)) };
    case 'bounce':
      return { ...still, z: 0.3 + 0.7 * backOut(s / 0.45), a: fadeIn(0.1) };
    case 'zoom':
      return { ...still, z: 1.6 - 0.6 * easeOut(s / 0.35), a: fadeIn(0.2) };
    case 'drop':
      return { ...still, dy: -(1 - backOut(s / 0.5)) * 0.18 * height, a: fadeIn(0.15) };
    case 'slide':
      return { ...still, dy: (1 - easeOut(s / 0.4)) * 0.06 * height, a: unit(Math.min(s / 0.3, left / 0.3)) };
    case 'blur':
      return { ...still, b: (1 - easeOut(s / 0.45)) * 0.02 * Math.min(width, height), a: fadeIn(0.3) };
    case 'spin':
      return { ...still, r: -180 * (1 - easeOut(s / 0.5)), z: 0.4 + 0.6 * easeOut(s / 0.5), a: fadeIn(0.2) };
    case 'glitch': {
      const jumps = s < 0.45 || s % 1.7 < 0.08;
      return { ...still, dx: jumps ? (chance(Math.floor(30 * s)) - 0.5) * 0.04 * width : 0, a: out };
    }
    case 'rise':
    case 'letters':
    case 'wave':
      return { ...still, a: unit(left / 0.3) };
    case 'type':
      return { ...still, a: unit(left / 0.2) };
    default:
      return still;
  }
}
