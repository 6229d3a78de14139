/** Which colours can be read on which, and what lies between two of them. */
import { hexText, luma } from '../../../../shell';
import type { DesignLayout, DesignPalette, Gradient, GradientFill } from '../../../core';

const HEX = /^#([\da-f]{6}|[\da-f]{3})$/i;

/** Three bytes; none for what isn't written as "#ab3" or "#aabb33". */
export function hexRgb(colour: string): number[] | null {
  const hex = HEX.exec(colour.trim())?.[1];
  if (!hex) return null;
  const full = hex.length === 3 ? hex.replace(/./g, '$&$&') : hex;
  return [0, 2, 4].map((i) => Number.parseInt(full.slice(i, i + 2), 16));
}

/** For what is laid over a ground whose colours aren't known. */
export const VEIL = 'rgba(255,255,255,.16)';

export function mixHex(from: string, to: string, fraction: number): string {
  const [a, b] = [hexRgb(from), hexRgb(to)];
  if (!a || !b) return VEIL;
  const bytes = a.map((byte, i) => Math.round(byte + (b[i]! - byte) * fraction));
  return `#${hexText(bytes)}`;
}

/** How bright a colour looks, from 0 to 1; 0.5 for one that isn't known. */
export function luminance(colour: string): number {
  const rgb = hexRgb(colour);
  if (!rgb) return 0.5;
  const [r, g, b] = rgb.map((byte) => {
    const part = byte / 255;
    return part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return luma(r!, g!, b!);
}

const endsOf = (fill: GradientFill) => (typeof fill === 'string' ? [fill] : [fill.a, fill.b]);

/** From 1, for equal brightness, to 21; where the ground changes, at its worst place. */
export function contrast(colour: string, ground: GradientFill): number {
  const own = luminance(colour) + 0.05;
  return Math.min(
    ...endsOf(ground).map((end) => {
      const other = luminance(end) + 0.05;
      return Math.max(own, other) / Math.min(own, other);
    }),
  );
}

/** Large letters need no more, small ones do. */
export const READABLE = 3;
export const READABLE_SMALL = 4.5;
const DARK = '#141414';
const LIGHT = '#ffffff';

/** White as long as it can be read. */
export function inkOn(fill: GradientFill): string {
  return contrast(LIGHT, fill) >= READABLE || contrast(LIGHT, fill) > contrast(DARK, fill) ? LIGHT : DARK;
}

export function darkOr(colour: string, fallback = '#1b1b1b'): string {
  return luminance(colour) < 0.3 ? colour : fallback;
}

const STEP = 0.05;

/** The colour, or the first one on its way to `towards` that will do. */
function until(isGood: (colour: string) => boolean, colour: string, towards: string): string {
  for (let part = 0; part < 1; part += STEP) {
    const mixed = part > 0 ? mixHex(colour, towards, part) : colour;
    if (isGood(mixed)) return mixed;
  }
  return towards;
}

/** The colour, as much nearer to the text's as it needs to be read there; never just the text's own while it has one. */
export function legible(ground: GradientFill, colour: string, text: string, least = READABLE_SMALL): string {
  const canBeRead = (mixed: string) => contrast(mixed, ground) >= least;
  const found = until(canBeRead, colour, text);
  if (canBeRead(found)) return found;
  return contrast(LIGHT, ground) > contrast(DARK, ground) ? LIGHT : DARK;
}

/** The first of them that can be read there, or else the clearest. */
export function readable(ground: GradientFill, ...colours: readonly [string, ...string[]]): string {
  const clearest = colours.reduce((best, colour) =>
    contrast(colour, ground) > contrast(best, ground) ? colour : best,
  );
  return colours.find((colour) => contrast(colour, ground) >= READABLE) ?? clearest;
}

/** The colour, or the first one on its way to `towards` on which that ink can be read. */
const clearOf = (ink: string, colour: string, towards: string, least = READABLE): string =>
  until((mixed) => contrast(ink, mixed) >= least, colour, towards);

/** A fill that small white letters can be read on, if large ones can: else they are dark. */
export function buttonOf(fill: string, ink = inkOn(fill)): { fill: string; ink: string } {
  return { ink, fill: clearOf(ink, fill, ink === LIGHT ? '#000000' : LIGHT, READABLE_SMALL) };
}

/** With less than this between a colour and the ink, little of it would be left. */
const SOME = 1.5;

/** Between two colours that are further apart than this, a gradient is grey in the middle. */
const NEAR = 130;
const SHADING = 0.2;

function distance(from: string, to: string): number {
  const [a, b] = [hexRgb(from), hexRgb(to)];
  return a && b ? Math.hypot(...a.map((byte, i) => byte - b[i]!)) : 0;
}

/** From the accent to the second one, as far as the ink of the first can be read; or just to another shade of it. */
export function accentFill({ ac, ac2 }: DesignPalette, ang: number): Gradient {
  const ink = inkOn(ac);
  const end = distance(ac, ac2) > NEAR ? mixHex(ac, ink === LIGHT ? DARK : LIGHT, SHADING) : ac2;
  return { a: ac, b: clearOf(ink, end, ac), ang };
}

/** A ground may get this much darker or lighter for its words; more would make another one of it. */
const MOST_SHIFT = 0.25;

/** With a background on which small words can be read at both ends. */
export function clearGround(palette: DesignPalette): DesignPalette {
  const { bg, fg, ac, ac2, mu } = palette;
  if (typeof bg === 'string') return { ...palette, fg: legible(bg, fg, fg), mu: legible(bg, mu, fg) };
  const towards = luminance(fg) > 0.5 ? '#000000' : LIGHT;
  const shifts = Array.from({ length: MOST_SHIFT / STEP + 1 }, (_, i) => ({
    ...bg,
    a: mixHex(bg.a, towards, i * STEP),
    b: mixHex(bg.b, towards, i * STEP),
  }));
  const reads = (...colours: string[]) =>
    shifts.find((ground) => colours.every((colour) => contrast(colour, ground) >= READABLE_SMALL));
  const ground = reads(fg, ac) ?? reads(fg);
  if (ground) return { ...palette, bg: ground, mu: legible(ground, mu, fg) };
  // The ground stays as it is and takes another ink, a deep colour if there is one.
  const ink = [ac2, ac].find((colour) => contrast(colour, bg) >= READABLE_SMALL) ?? legible(bg, DARK, DARK);
  return { ...palette, fg: ink, mu: ink, ac: contrast(ac, bg) < SOME ? ink : ac };
}

type Layouts<Name extends string> = Readonly<Record<Name, DesignLayout>>;

/** Layouts that get all palettes so. */
export const onClearGround = <Name extends string>(layouts: Layouts<Name>): Layouts<Name> =>
  Object.fromEntries(
    Object.entries<DesignLayout>(layouts).map(([name, make]): [string, DesignLayout] => [
      name,
      (w, h, palette, ...words) => make(w, h, clearGround(palette), ...words),
    ]),
  ) as Layouts<Name>;
