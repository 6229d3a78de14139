/** The effects whose sums run in the sound workers, by the name under which `inWorker` finds them. */
import { crush, drive, flanger, phone, tremolo } from './creative';
import { mono, reverse, shortenPauses } from './other';
import { echo, widen } from './space';
import type { Done, Work } from './types';
import { amplify, fade, limit, loud, normalize } from './volume';

export const effectWork = {
  silence: shortenPauses,
  loud,
  normalize,
  amplify,
  limit,
  fadein: (work) => fade(work, true),
  fadeout: (work) => fade(work, false),
  echo,
  widen,
  flanger,
  tremolo,
  drive,
  crush,
  phone,
  reverse,
  mono,
} satisfies Record<string, (work: Work) => Done>;

export type EffectWorkName = keyof typeof effectWork;
