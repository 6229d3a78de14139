/** The effects whose sums run in the sound workers, by the name under which the page asks for them. */
import { crush, drive, flanger, phaser, phone, tremolo } from './creative';
import { mono, reverse, shortenPauses } from './other';
import { echo, widen } from './space';
import type { Done, Passage, Work } from './types';
import { fade, gain, limit, loud } from './volume';

/** Those that need the whole sound at once. */
export const wholeWork = { silence: shortenPauses, loud, echo, reverse, mono } satisfies Record<
  string,
  (work: Work) => Done
>;

/** Those that can begin anywhere, so that several threads share a long sound. */
export const passageWork = {
  gain,
  limit,
  fadein: (passage) => fade(passage, true),
  fadeout: (passage) => fade(passage, false),
  widen,
  flanger,
  phaser,
  tremolo,
  drive,
  crush,
  phone,
} satisfies Record<string, (passage: Passage) => void>;

export type WholeWorkName = keyof typeof wholeWork;
export type PassageWorkName = keyof typeof passageWork;
