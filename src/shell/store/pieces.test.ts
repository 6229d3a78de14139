/*
 * Follows chains of edits through `layoutOf` and draws each layout as text: stored bytes appear as
 * their letters, new ones as dots.
 */
import { expect, test } from 'vitest';
import { type ArrayTrace, allNew, type Layout, layoutOf } from './pieces';

test('of an array that came from a stored one by edits, only what they put in is new', () => {
  const parts: Record<string, string> = { a: 'abcdefgh', b: 'ijklmnop' };
  const first: ArrayTrace = {};
  const stored = new Map<ArrayTrace, Layout>([
    [
      first,
      [
        ['a', 0, 8],
        ['b', 0, 8],
      ],
    ],
  ]);
  const read = (trace: ArrayTrace) =>
    layoutOf(trace, (one) => stored.get(one))
      ?.map(([part, from, to]) => (part === null ? '.'.repeat(to - from) : parts[part]!.slice(from, to)))
      .join('');
  const edit = (of: ArrayTrace, from: number, to: number, put: number): ArrayTrace => ({
    edit: { of, from, to, put },
  });

  // Bytes 6 to 10 straddle both parts, which leaves [0, 6) of `a` and [2, 8) of `b`.
  const shorter = edit(first, 6, 10, 0);
  expect(read(shorter)).toBe('abcdefklmnop');
  const longer = edit(shorter, 5, 7, 3);
  expect(read(longer)).toBe('abcde...lmnop');
  // Removing bytes 1 to 7 takes `bcde` and two of the three new bytes, so unstored pieces get cut
  // as well.
  expect(read(edit(longer, 1, 7, 0))).toBe('a.lmnop');
  // With `from` and `to` both at the end, nothing is removed and the two bytes are appended.
  expect(read(edit(longer, 13, 13, 2))).toBe('abcde...lmnop..');
  expect(read(edit({}, 0, 1, 0))).toBeUndefined();

  // Once the newest one is stored, nothing older is asked for.
  stored.clear();
  // The search stops at `longer`, the nearest stored trace; going on to `first`, which is no
  // longer stored, would give undefined. Of its 13 bytes, 10 remain after the edit.
  stored.set(longer, allNew(13));
  expect(read(edit(longer, 0, 3, 0))).toBe('.'.repeat(10));
});
