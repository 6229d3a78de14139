/*
 * Checks the two decisions that syncing rests on: how the cloud's list is merged into the one
 * here, and which designs are then sent. Both functions work on plain values, so no storage or
 * network is needed. The helpers write "here" or "there" into names and pictures, which shows the
 * side that each merged field came from.
 */
import { expect, test } from 'vitest';
import type { DesignIndexEntry } from '../../core';
import { isUnsent, withCloud } from './entries';

const here = (id: string, updated: number, more: Partial<DesignIndexEntry> = {}): DesignIndexEntry => ({
  ...{ id, name: `${id} here`, w: 1, h: 1, thumb: 'here', updated },
  ...more,
});
const there = (id: string, updated: number) => ({
  id,
  name: `${id} there`,
  w: 2,
  h: 2,
  thumb: 'there',
  updated,
});

test('the newer save of each design wins, and half a second is no difference', () => {
  // Against the items below, "same" differs by 500 ms and stays, "newer" by 501 and is taken over,
  // and "older" is ahead here.
  const entries = [here('same', 1000), here('newer', 1000), here('older', 9000), here('mine', 5)];
  const items = [there('same', 1500), there('newer', 1501), there('older', 1000), there('new', 7)];
  const merged = withCloud(entries, items)!;
  expect(merged).toEqual([
    entries[0],
    { ...there('newer', 1501), cloudNewer: true, thumbHere: 'here', updatedHere: 1000 },
    entries[2],
    entries[3],
    { ...there('new', 7), cloud: true },
  ]);
  // Merging the result again is no news, since the entry taken over now carries the cloud's time.
  expect(withCloud(merged, items)).toBeNull();
  // Newer once more: the picture of what is here stays.
  expect(withCloud(merged, [...items.slice(0, 1), there('newer', 9000), there('new', 7)])![1]).toMatchObject({
    updated: 9000,
    thumbHere: 'here',
    updatedHere: 1000,
  });
  // What was deleted elsewhere goes only when it never came here.
  expect(withCloud(merged, [])!.map(({ id }) => id)).toEqual(['same', 'newer', 'older', 'mine']);
});

test('only what the cloud lacks is sent, and nothing that was deleted there', () => {
  const synced = { synced: 1000, syncedWith: 'code' };
  // Without a third element, the cloud doesn't list the design. The items' ids are empty because
  // isUnsent reads only their time.
  for (const [isSent, entry, item] of [
    [true, here('new', 1000)],
    [true, here('changed', 1001, synced)],
    [true, here('under another code', 1000, { synced: 1000, syncedWith: 'other' })],
    [true, here('overwritten by an older save', 1000, synced), there('', 900)],
    [false, here('deleted elsewhere', 1000, synced)],
    [false, here('the same', 1000, synced), there('', 1000)],
    [false, here('newer there', 1000, { cloudNewer: true })],
    [false, here('only there', 1000, { cloud: true })],
  ] as const) {
    expect([entry.id, isUnsent(entry, 'code', item)]).toEqual([entry.id, isSent]);
  }
});
