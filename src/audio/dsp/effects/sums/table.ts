/** The effects whose sums run in the sound workers, by the name under which the page asks for them. */
import { crush, drive, flanger, phaser, phone, tremolo } from './creative';
import { mono, reverse, shortenPauses } from './other';
import { echo, widen } from './space';
import type { Done, Stretch, Work } from './types';
import { fade, gain, limit, loud } from './volume';

/** Those that need the whole sound at once. */
export const wholeWork = { silence: shortenPauses, loud, echo, reverse, mono } satisfies Record<
  string,
  (work: Work) => Done
>;

/** Those that can begin anywhere, so that several threads share a long sound. */
export const stretchWork = {
  gain,
  limit,
  fadein: (stretch) => fade(stretch, true),
  fadeout: (stretch) => fade(stretch, false),
  widen,
  flanger,
  phaser,
  tremolo,
  drive,
  crush,
  phone,
} satisfies Record<string, (stretch: Stretch) => void>;

export type WholeWorkName = keyof typeof wholeWork;
export type StretchWorkName = keyof typeof stretchWork;
