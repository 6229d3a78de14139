/** Pauses, direction and channels. */
import { formatTime } from '../../../../shell';
import { toChannels } from '../../basics/channels';
import { removeSilence } from '../../kernels/silence';
import { num } from '../params';
import type { Done, Work } from './types';

/**
 * When nothing was removed, null goes back instead of an equal copy. `removed` is in samples,
 * hence the division by the rate.
 */
export function shortenPauses({ ch, sr, values }: Work): Done {
  const settings = { thr: num(values['thr']), min: num(values['min']), keep: num(values['keep']) };
  const { ch: shorter, removed, kept } = removeSilence(ch, sr, settings);
  if (removed === 0) return { ch: null, msg: 'No pauses found at this level' };
  return { ch: shorter, msg: `Removed ${formatTime(removed / sr)} of silence`, kept };
}

/**
 * Reversing in place is allowed because a `Work` holds copies, so the caller's sound stays as it
 * was.
 */
export function reverse({ ch }: Work): Done {
  for (const channel of ch) channel.reverse();
  return { ch };
}

export function mono({ ch }: Work): Done {
  return ch.length < 2 ? { ch: null, msg: 'The clip is already mono' } : { ch: toChannels(ch, 1) };
}
