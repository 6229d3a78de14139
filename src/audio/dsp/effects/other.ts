/** "Other": what is done at once. */
import { onWhole } from './in-worker';
import type { EffectDef } from './types';

/**
 * Neither entry has settings; `onWhole` sends a copy of the channels to a worker, under a name
 * that `wholeWork` must hold.
 */
export const other = {
  reverse: {
    label: 'Reverse',
    desc: 'Play backwards',
    group: 'Other',
    direct: true,
    run: onWhole('reverse'),
  },
  mono: {
    label: 'Make mono',
    desc: 'Mix all channels to one',
    group: 'Other',
    direct: true,
    whole: true,
    run: onWhole('mono'),
  },
} satisfies Record<string, EffectDef>;
