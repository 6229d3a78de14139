/** Repeats and the width between left and right. */
import { num } from '../params';
import type { Done, Work } from './types';

export function echo({ ch, sr, values }: Work): Done {
  const delay = Math.max(1, Math.round((num(values['delay']) / 1000) * sr));
  const feedback = num(values['fb']) / 100;
  const level = num(values['mix']) / 100;
  for (const channel of ch) {
    // The last `delay` samples of what goes round, which is all that the next ones need.
    const line = new Float32Array(Math.min(delay, channel.length));
    for (let i = 0; i < channel.length; i++) {
      const at = i % delay;
      const now = channel[i]!;
      const repeated = line[at]!;
      line[at] = now + feedback * repeated;
      channel[i] = now + level * repeated;
    }
  }
  return { ch };
}

export function widen({ ch, values }: Work): Done {
  const [left, right] = ch;
  if (!left || !right) return { ch: null, msg: 'This clip is mono, so there is nothing to widen' };
  const width = num(values['w']) / 100;
  for (let i = 0; i < left.length; i++) {
    const middle = (left[i]! + right[i]!) / 2;
    const side = ((left[i]! - right[i]!) / 2) * width;
    left[i] = middle + side;
    right[i] = middle - side;
  }
  return { ch };
}
