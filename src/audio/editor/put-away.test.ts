/*
 * Checks that an undo step shrinks to the samples an edit changed, that a step without such a
 * place is parked whole, and that leaving the store keeps the steps that can still be reached. The
 * store's functions are mocked, so nothing is really written. `putAway` only starts its work, so
 * the tests wait for `stepsPutAway` before they look at the step. The clip and both lists live in
 * the shared state `A`, which is emptied after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { spliceAudio } from './clip';
import { loadUndoChannels, parkUndoEntry } from './parked-history';
import { leaveStore, putAway, stepsPutAway } from './put-away';
import { waysOver } from './remap-markers';
import { A, type AudioUndoEntry } from './state';

// Vitest hoists this above the imports, so `put-away` gets the mocks as well. Freeing clears `idb`
// here because `leaveStore` finds parked steps by that field.
vi.mock('./parked-history', () => ({
  freeUndoEntry: vi.fn((entry: AudioUndoEntry) => {
    entry.idb = undefined;
  }),
  loadUndoChannels: vi.fn(async () => [Float32Array.of(7)]),
  parkUndoEntry: vi.fn(async () => {}),
}));

afterEach(() => {
  vi.clearAllMocks();
  Object.assign(A, { ch: null, undo: [], redo: [] });
});

const step = (label: string, more: Partial<AudioUndoEntry>): AudioUndoEntry => ({
  ...{
    ch: null,
    sel: null,
    cursor: 0,
    label,
    markers: [],
    mnames: {},
    ways: waysOver(0, 0, 0, 0),
    version: {},
  },
  ...more,
});

// Samples [a, b) give way to the last column, and null only cuts. The paste turns 1 2 3 4 5 6 into
// 1 2 3 9 9 4 5 6: the step back keeps no samples and a patch of 2 at 3, the step forward keeps 9
// 9 and a patch of 0.
test.each([
  ['cut', 2, 4, null],
  ['paste', 3, 3, [9, 9]],
  ['effect on a part', 0, 2, [8, 8]],
] as const)('the step of a %s keeps only what changed, there and back', async (label, a, b, put) => {
  const before = [Float32Array.of(1, 2, 3, 4, 5, 6)];
  A.ch = before;
  const after = await spliceAudio(a, b, put && [Float32Array.from(put)]);
  for (const [own, other] of [
    [before, after],
    [after, before],
  ] as const) {
    // The very arrays that went through the splice are needed, since the difference is found by
    // identity and not by comparing samples.
    const entry = step(label, { ch: own });
    putAway(entry, other);
    await stepsPutAway();
    const patch = entry.patch!;
    expect(entry.ch![0]!.length).toBeLessThanOrEqual(2);
    A.ch = other;
    expect(await spliceAudio(patch.a, patch.a + patch.n, entry.ch)).toEqual(own);
  }
  expect(parkUndoEntry).not.toHaveBeenCalled();
});

test('the step of a change everywhere goes to the store', async () => {
  // No splice links these two clips, so no difference is found and the step is parked.
  const entry = step('Amplify', { ch: [Float32Array.of(1)] });
  putAway(entry, [Float32Array.of(2)]);
  await stepsPutAway();
  expect(parkUndoEntry).toHaveBeenCalledWith(entry);
});

test('when a file needs the room, the newest parked step comes back into memory, and what it needs stays', async () => {
  const idb = { id: 'undo:1', n: 1, parts: [] };
  A.undo = [
    step('gone', {}),
    step('gone too', { idb }),
    step('Cut', {}),
    step('Amplify', { idb }),
    step('Paste', {}),
  ];
  // The newest parked step is Amplify, at 3, and the one parked before it is at 1. Steps 0 and 1
  // therefore go, while Cut stays because it holds its own samples.
  expect(await leaveStore()).toBe(true);
  expect(A.undo.map(({ label }) => label)).toEqual(['Cut', 'Amplify', 'Paste']);
  expect(A.undo[1]).toMatchObject({ ch: [Float32Array.of(7)], idb: undefined });
  expect(loadUndoChannels).toHaveBeenCalledOnce();
  expect(await leaveStore()).toBe(false);
});
