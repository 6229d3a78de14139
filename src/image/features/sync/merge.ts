/** Keeps the list of designs in this browser and that of the cloud alike. */
import { showToast } from '../../../shell';
import { type DesignIndexEntry, savedDesigns } from '../../core';
import { codeMark, syncCode } from './code';
import { deletedWith, forgetDeleted, noteDeleted } from './deleted';
import { isUnsent, withCloud } from './entries';
import { entryOf, inTurn, push } from './push';
import { type SyncItem, syncSpace } from './space';

/** Designs that were deleted here don't come back, unless somebody has worked on them since. */
function withoutDeleted(items: readonly SyncItem[], mark: string): SyncItem[] {
  const deleted = deletedWith(mark);
  return items.filter(({ id, updated }) => {
    const last = deleted.get(id);
    if (last === undefined) return true;
    if (updated > last) {
      forgetDeleted(id, mark);
      return true;
    }
    removeFromCloud(id, last).catch(() => {});
    return false;
  });
}

/** `last` is when it was changed last, as far as this device knew. */
function removeFromCloud(id: string, last: number): Promise<void> {
  return inTurn(async () => {
    const code = syncCode();
    if (!code) return;
    const space = syncSpace(code);
    const there = (await space.list()).find((item) => item.id === id);
    if (there && there.updated > last) {
      showToast(`“${there.name}” was changed on another device meanwhile, so it is still in your cloud space.`);
    } else await space.remove(id);
    forgetDeleted(id, await codeMark(code));
  });
}

/** A design is deleted by `work`: the cloud forgets it too, now or once it can be reached. */
export async function deletingDesign(id: string, work: () => Promise<void>): Promise<void> {
  const entry = syncCode() ? await entryOf(id).catch(() => undefined) : undefined;
  await work();
  if (!entry) return;
  noteDeleted(id, await codeMark(syncCode()), entry.updated);
  removeFromCloud(id, entry.updated).catch(() => {});
}

export interface Merged {
  /** Whether the list of designs has changed. */
  readonly isNews: boolean;
  /** What is on its way to the cloud now; each answers as `imSyncPush` does. */
  readonly sending: readonly Promise<boolean>[];
}

/** Takes over what the cloud has, and sends what it lacks. Fails when it doesn't answer. */
export async function mergeWithCloud(): Promise<Merged> {
  const code = syncCode();
  const all = await syncSpace(code).list();
  const mark = await codeMark(code);
  const items = withoutDeleted(all, mark);
  // Once sync is off, nobody could open what lies only there.
  const merged = (entries: readonly DesignIndexEntry[]) =>
    syncCode() === code ? withCloud(entries, items) : null;
  const isNews = merged(await savedDesigns.list()) !== null;
  if (isNews) await savedDesigns.changeList((entries) => merged(entries) ?? entries);
  const there = new Map(items.map((item) => [item.id, item]));
  hasCompared = true;
  const unsent = (await savedDesigns.list()).filter((entry) => isUnsent(entry, mark, there.get(entry.id)));
  const sending = unsent.map(({ id }) => inTurn(() => push(id, there.get(id))));
  for (const sent of sending) sent.catch(() => {});
  return { isNews, sending };
}

/** Whether the cloud has answered since the page was opened. */
let hasCompared = false;
export const hasComparedOnce = () => hasCompared;

export async function imSyncMerge(): Promise<boolean> {
  if (!syncCode()) return false;
  return mergeWithCloud().then(
    ({ isNews }) => isNews,
    () => false,
  );
}
