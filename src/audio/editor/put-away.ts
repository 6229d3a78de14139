/**
 * Steps of long clips hold no whole clip: where an edit changed one place, the step keeps only what stood there, and
 * what is still long waits in the store.
 */
import { type Channels, channelBytes } from '../dsp';
import { changeOf, sliceAudio } from './clip';
import { freeUndoEntry, loadUndoChannels, parkUndoEntry } from './parked-history';
import { A, type AudioUndoEntry } from './state';

/** What a step may keep in memory: three minutes of stereo. */
const LARGEST_PATCH_BYTES = 64 * 1024 ** 2;

const underWay = new Set<Promise<void>>();

/** `other` is the clip on the step's far side, from which its own channels can be made again. */
export function putAway(entry: AudioUndoEntry, other: Channels | null): void {
  const work = keepDifference(entry, other)
    // Without the memory for it, the whole clip goes to the store.
    .catch(() => {})
    .then(() => {
      const isSmall = entry.patch && channelBytes(entry.ch) <= LARGEST_PATCH_BYTES;
      return isSmall ? undefined : parkUndoEntry(entry);
    });
  underWay.add(work);
  void work.finally(() => underWay.delete(work));
}

/** Where two states of the clip differ, if an edit in one place made one of the other. */
function difference(ch: Channels, other: Channels): { a: number; own: number; others: number } | null {
  const edit = changeOf(other);
  if (edit?.from.deref() === ch) return { a: edit.a, own: edit.b - edit.a, others: edit.n };
  const back = changeOf(ch);
  if (back?.from.deref() === other) return { a: back.a, own: back.n, others: back.b - back.a };
  return null;
}

async function keepDifference(entry: AudioUndoEntry, other: Channels | null): Promise<void> {
  const { ch } = entry;
  const found = ch && other && difference(ch, other);
  if (!found) return;
  const kept = await sliceAudio(found.a, found.a + found.own, ch);
  entry.patch = { a: found.a, n: found.others };
  entry.ch = kept;
}

/** Completes when no step is on its way any more: another whole clip would be too much for the memory. */
export async function stepsPutAway(): Promise<void> {
  await Promise.all(underWay);
}

/**
 * Gives back the room that steps take in the store, for a file that needs it. The newest of them comes back into
 * memory; the others are gone, with the steps behind them. Answers whether there was anything.
 */
export async function leaveStore(): Promise<boolean> {
  await stepsPutAway();
  let found = false;
  for (const list of ['undo', 'redo'] as const) {
    const steps = A[list];
    const at = steps.findLastIndex(({ idb }) => idb);
    const newest = steps[at];
    if (!newest) continue;
    found = true;
    const ch = list === 'undo' ? await loadUndoChannels(newest).catch(() => null) : null;
    const last = ch ? steps.slice(0, at).findLastIndex(({ idb }) => idb) : at;
    for (const entry of steps.splice(0, last + 1)) freeUndoEntry(entry);
    if (!ch) continue;
    freeUndoEntry(newest);
    newest.ch = ch;
  }
  return found;
}
