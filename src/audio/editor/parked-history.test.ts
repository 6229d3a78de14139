/*
 * Checks how undo steps move between memory and the store, with both the store and localStorage
 * replaced by maps in memory. Each test runs the real parking code against these maps, then
 * compares the chunks that are left with the list of ids in the settings. The two have to agree,
 * since a later start finds leftover chunks only through that list.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Store } from '../../shell';
import { cleanUp, freeUndoEntry, loadUndoChannels, parkUndoEntry } from './parked-history';
import { waysOver } from './remap-markers';
import type { AudioUndoEntry } from './state';

function stores() {
  const values = new Map<string, unknown>();
  const settings = new Map<string, string>();
  vi.spyOn(Store, 'put').mockImplementation(async (key, value) => {
    values.set(key, value);
    return key;
  });
  vi.spyOn(Store, 'get').mockImplementation(async (key) => values.get(key));
  // Deletes during the call itself, so tests can check the map right after `freeUndoEntry`, which
  // doesn't wait for its deletions.
  vi.spyOn(Store, 'del').mockImplementation(async (key) => void values.delete(key));
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => settings.get(key) ?? null,
    setItem: (key: string, value: string) => settings.set(key, value),
  });
  return {
    values,
    listed: () => JSON.parse(settings.get('velmoran.undoIds') ?? '[]') as unknown[][],
    settings,
  };
}

/**
 * Each argument is one channel.
 */
const step = (...ch: number[][]): AudioUndoEntry => ({
  ch: ch.map((samples) => Float32Array.from(samples)),
  sel: null,
  cursor: 0,
  label: 'Cut',
  markers: [],
  mnames: {},
  ways: waysOver(0, 0, 0, 0),
  version: {},
});

afterEach(() => {
  // Spies and stubbed globals are undone separately, so both calls are needed.
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('a step moves into the store and back, and leaves nothing there when it is dropped', async () => {
  const { values, listed } = stores();
  const entry = step([1, 2, 3], [4, 5, 6]);
  const before = entry.ch;
  await parkUndoEntry(entry);
  expect(entry.ch).toBeNull();
  // One chunk per channel: three samples are far below the chunk size.
  expect(values.size).toBe(2);
  expect(await loadUndoChannels(entry)).toEqual(before);
  freeUndoEntry(entry);
  expect(values.size).toBe(0);
  expect(listed()).toEqual([]);
});

test('a step that is dropped on its way, or that the store refuses, leaves nothing behind', async () => {
  const { values, listed } = stores();
  const dropped = step([1], [2]);
  // Not awaited: the first channel is already written when the step is dropped, so parking stops
  // before the second and deletes the first.
  const parking = parkUndoEntry(dropped);
  freeUndoEntry(dropped);
  await parking;
  expect(values.size).toBe(0);

  vi.mocked(Store.put).mockRejectedValue(new Error('full'));
  const refused = step([1, 2]);
  await parkUndoEntry(refused);
  expect(refused.ch).toEqual([Float32Array.of(1, 2)]);
  expect(listed()).toEqual([]);
});

test('a start deletes the steps of closed pages and leaves those of open ones', async () => {
  const { values, listed, settings } = stores();
  for (const id of ['old', 'closed', 'open']) values.set(`undo:${id}:0:0`, Float32Array.of(1));
  // `[1]` means one channel of one chunk, hence keys ending in `:0:0`. The entry without a page
  // counts as closed.
  settings.set(
    'velmoran.undoIds',
    JSON.stringify([
      ['undo:old', [1]],
      ['undo:closed', [1], 'page-1'],
      ['undo:open', [1], 'page-2'],
    ]),
  );
  vi.stubGlobal('navigator', { locks: { query: async () => ({ held: [{ name: 'page-2' }] }) } });
  await cleanUp();
  expect([...values.keys()]).toEqual(['undo:open:0:0']);
  expect(listed()).toEqual([['undo:open', [1], 'page-2']]);
});
