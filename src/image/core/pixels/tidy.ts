/** Bitmaps that only undo needs wait in files, and go when no step needs them any more. */
import { openDesign } from '../document';
import { keptSteps } from '../history/open-steps';
import { IM } from '../state';
import type { BitmapId, DesignSnapshot } from '../types';
import { bitmapsNamedIn, dropBitmap, storedBitmap } from './bitmaps';
import { drawnBitmaps, keptBitmaps, shownBitmaps } from './design-bitmaps';
import { forgetCopies } from './photo-copies';
import type { StoredBitmap } from './stored-bitmap';

/** So much stays in memory, so that the last steps are undone at once. */
const MOST_BYTES = 48 * 2 ** 20;
const LATER_MS = 400;

/** What each step names. */
let named = new Map<DesignSnapshot, readonly BitmapId[]>();
/** Whatever a step has named once may go with the last one that does. Others are somebody's work under way. */
const known = new Set<BitmapId>();

function namedBy(step: DesignSnapshot): readonly BitmapId[] {
  return named.get(step) ?? bitmapsNamedIn(step);
}

function dropForgotten(needed: ReadonlySet<BitmapId>): void {
  named = new Map(keptSteps().map((step) => [step, namedBy(step)]));
  const used = new Set([...needed, ...[...named.values()].flat()]);
  for (const id of known) {
    if (used.has(id)) continue;
    known.delete(id);
    dropBitmap(id);
  }
  for (const id of used) known.add(id);
}

/** Oldest first, until the rest is little enough. */
async function putAway<T>(
  all: readonly T[],
  bytes: (item: T) => number,
  work: (item: T) => Promise<void>,
): Promise<void> {
  let sum = all.reduce((before, item) => before + bytes(item), 0);
  for (const item of all) {
    if (sum <= MOST_BYTES) return;
    const own = bytes(item);
    if (own === 0) continue;
    await work(item);
    sum -= own;
  }
}

/** What only undo needs. */
async function putOthersAway(): Promise<void> {
  const doc = openDesign();
  if (!doc || IM.drag) return;
  const bitmaps = [...known].flatMap((id) => storedBitmap(id) ?? []);
  const isDrawn = ({ id }: StoredBitmap) => shownBitmaps(openDesign() ?? doc).has(id);
  const drawn = shownBitmaps(doc);
  await putAway(
    bitmaps.flatMap(({ covered }) => covered ?? []),
    ({ bytes }) => bytes,
    async (covered) => covered.putAway(),
  );
  await putAway(
    bitmaps.filter(({ id }) => !drawn.has(id)),
    ({ bytes }) => bytes,
    (bitmap) => bitmap.putAway(() => isDrawn(bitmap)),
  );
}

let isDue = false;
let running: Promise<void> = Promise.resolve();

function tidy(): void {
  isDue = false;
  const doc = openDesign();
  if (!doc) return;
  if (IM.drag) {
    // When it is cancelled, it needs what there was before.
    tidySoon();
    return;
  }
  dropForgotten(keptBitmaps(doc));
  const drawn = shownBitmaps(doc);
  for (const id of known) if (!drawn.has(id)) forgetCopies(id);
  running = running.then(putOthersAway).catch(() => {});
}

/** Called after each step, and done a little later: also for those who never pause. */
export function tidySoon(): void {
  if (isDue) return;
  isDue = true;
  setTimeout(tidy, LATER_MS);
}

/** Undo and redo have put another state of the design in place: its bitmaps get their canvases back. */
export function settleBitmaps(): void {
  if (!IM.doc) return;
  const ids = drawnBitmaps(IM.doc);
  for (const id of ids) storedBitmap(id)?.settle((owner) => ids.has(owner.id));
  tidySoon();
  // The next steps in both directions will be wanted soon.
  for (const step of [IM.undo.at(-1), IM.redo.at(-1)]) {
    for (const id of step ? namedBy(step) : []) {
      void storedBitmap(id)
        ?.load()
        .catch(() => {});
    }
  }
}
