/** Repeats, and the width between left and right. */
import { num } from '../params';
import type { Done, Passage, Work } from './types';

export function echo({ ch, sr, values }: Work): Done {
  // 320 ms at 48000 Hz make 15360 samples; at least one keeps the line from being empty.
  const delay = Math.max(1, Math.round((num(values['delay']) / 1000) * sr));
  const feedback = num(values['fb']) / 100;
  const level = num(values['mix']) / 100;
  for (const channel of ch) {
    // What goes round, as long as it takes.
    const line = new Float32Array(delay);
    for (let i = 0, at = 0; i < channel.length; i++) {
      const now = channel[i]!;
      // Read before the slot is overwritten: it still holds what was stored `delay` samples ago.
      const repeated = line[at]!;
      line[at] = now + feedback * repeated;
      channel[i] = now + level * repeated;
      if (++at === delay) at = 0;
    }
  }
  return { ch };
}

export function widen({ ch: [left, right], values }: Passage): void {
  if (!left || !right) return;
  const width = num(values['w']) / 100;
  for (let i = 0; i < left.length; i++) {
    // At width 1.4, 0.5 and 0.1 have middle 0.3 and side 0.28, giving 0.58 and 0.02. Width 0 makes
    // both sides equal.
    const middle = (left[i]! + right[i]!) / 2;
    const side = ((left[i]! - right[i]!) / 2) * width;
    left[i] = middle + side;
    right[i] = middle - side;
  }
}
