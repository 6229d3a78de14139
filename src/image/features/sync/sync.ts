/** Keeps the designs of this browser and those in the cloud alike. What fails is tried again by the next merge. */
import {
  byId,
  confirmDialog,
  failureCode,
  isCancel,
  isCovered,
  oneByOne,
  Store,
  showToast,
  waitMs,
  withBusy,
} from '../../../shell';
import { designFileIds, IM, imOpenProject, imSaveNow, savedDesigns, storedDesign } from '../../core';
import { keepVersion } from '../versions/versions';
import { codeMark, syncCode } from './code';
import { deletedWith, forgetDeleted, noteDeleted } from './deleted';
import { isUnsent, withCloud } from './entries';
import { type DesignSyncPayload, type SyncItem, syncSpace } from './space';

const QUIET_MS = 4000;
/** So long, a page that opens waits for a cloud that may be silent. */
const PATIENCE_MS = 5000;

export const FULL = 'Your cloud space is full. Delete some designs to keep syncing.';

/** All that changes the cloud, one after the other. */
const inTurn = oneByOne();

const entryOf = async (id: string) => (await savedDesigns.list()).find((entry) => entry.id === id);

/** Sends a saved design that the cloud lacks in its present state. Answers whether there was room for it. */
async function push(id: string, item?: SyncItem): Promise<boolean> {
  const code = syncCode();
  if (!code || !id) return true;
  const mark = await codeMark(code);
  // Read before the design: one that is saved meanwhile is sent again.
  const entry = await entryOf(id);
  const design = entry && isUnsent(entry, mark, item) ? await storedDesign(id) : null;
  if (!entry || !design) return true;
  const { doc, files } = design;
  const { name, w, h, thumb, updated } = entry;
  const bm = [...designFileIds(doc)].filter((file) => files[file]);
  const space = syncSpace(code);
  try {
    const need = await space.put(id, { doc, meta: { name, w, h, thumb }, bm, updated });
    for (const file of need) if (files[file]) await space.putFile(id, file, files[file]);
  } catch (error) {
    if (failureCode(error) !== 'full') throw error;
    showToast(FULL, 'warn');
    return false;
  }
  await savedDesigns.changeList((entries) =>
    entries.map((now) => (now.id === id ? { ...now, synced: updated, syncedWith: mark } : now)),
  );
  return true;
}

export const imSyncPush = (id: string): Promise<boolean> => inTurn(() => push(id));

let due: ReturnType<typeof setTimeout> | undefined;

/** Once nothing has been saved for a while. */
export function schedulePush(id: string): void {
  if (!syncCode()) return;
  clearTimeout(due);
  due = setTimeout(() => imSyncPush(id).catch(() => {}), QUIET_MS);
}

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
    void removeFromCloud(id).catch(() => {});
    return false;
  });
}

function removeFromCloud(id: string): Promise<void> {
  return inTurn(async () => {
    const code = syncCode();
    if (!code) return;
    await syncSpace(code).remove(id);
    forgetDeleted(id, await codeMark(code));
  });
}

/** A design is deleted by `work`: the cloud forgets it too, now or once it can be reached. */
export async function deletingDesign(id: string, work: () => Promise<void>): Promise<void> {
  const entry = syncCode() ? await entryOf(id).catch(() => undefined) : undefined;
  await work();
  if (!entry) return;
  noteDeleted(id, await codeMark(syncCode()), entry.updated);
  removeFromCloud(id).catch(() => {});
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
  const isNews = withCloud(await savedDesigns.list(), items) !== null;
  if (isNews) await savedDesigns.changeList((entries) => withCloud(entries, items) ?? entries);
  const there = new Map(items.map((item) => [item.id, item]));
  hasCompared = true;
  const unsent = (await savedDesigns.list()).filter((entry) => isUnsent(entry, mark, there.get(entry.id)));
  const sending = unsent.map(({ id }) => inTurn(() => push(id, there.get(id))));
  for (const sent of sending) sent.catch(() => {});
  return { isNews, sending };
}

/** Whether the cloud has answered since the page was opened. */
let hasCompared = false;

export async function imSyncMerge(): Promise<boolean> {
  if (!syncCode()) return false;
  return mergeWithCloud().then(
    ({ isNews }) => isNews,
    () => false,
  );
}

interface Fetched {
  readonly payload: DesignSyncPayload;
  readonly files: Readonly<Record<string, Blob>>;
  /** How many the cloud hasn't got from the other device yet. */
  readonly missing: number;
}

async function fetchDesign(
  id: string,
  signal?: AbortSignal,
  progress?: (fraction: number) => void,
): Promise<Fetched> {
  const space = syncSpace(syncCode());
  const payload = await space.get(id, signal);
  // Those that are here stay: older versions need them, and the cloud may lack them.
  const files: Record<string, Blob> = { ...(await storedDesign(id))?.files };
  const wanted = payload.bm.filter((file) => !files[file]);
  let missing = 0;
  for (const [i, file] of wanted.entries()) {
    try {
      files[file] = await space.getFile(id, file, signal);
    } catch (error) {
      if (failureCode(error) !== 'gone') throw error;
      missing++;
    }
    progress?.((i + 1) / wanted.length);
  }
  return { payload, files, missing };
}

async function storeFetched(id: string, { payload, files, missing }: Fetched): Promise<void> {
  const { doc, meta, updated } = payload;
  const here = await storedDesign(id);
  const entry = await entryOf(id);
  const syncedWith = await codeMark(syncCode());
  const known = { cloud: false, thumbHere: undefined, synced: updated, syncedWith };
  if (here?.doc.room && here.doc.room === doc.room) {
    // Both devices edit it in the same room, which brings their work together from where each left off.
    await savedDesigns.putEntry(id, { ...known, cloudNewer: false }, updated);
    return;
  }
  // What this device had may have been changed without the other's knowledge.
  if (here) await keepVersion(id, here.doc, entry?.thumbHere ?? entry?.thumb);
  if (here?.latest) await keepVersion(id, here.latest);
  // Incomplete, it is fetched again next time.
  const about = { ...meta, ...known, cloudNewer: missing > 0 };
  await savedDesigns.replace(id, { doc, bm: files }, about, updated);
}

/** Fetches a design as it is in the cloud. What is here instead goes into its version history. */
export async function imSyncPull(id: string): Promise<void> {
  await storeFetched(id, await fetchDesign(id));
}

/** Before a design is opened. False when there is a newer one that can't be had. */
export async function bringNewest(id: string): Promise<boolean> {
  if (!syncCode()) return true;
  // Changes that were made here count as newer than what the cloud has.
  const isSaved = await imSaveNow();
  if (!isSaved && id === IM.pid) return true;
  // The design of last time opens with the page: nobody has asked yet what became of it elsewhere.
  if (!hasCompared) await Promise.race([imSyncMerge(), waitMs(PATIENCE_MS)]);
  const entry = await entryOf(id).catch(() => undefined);
  if (!entry) return true;
  const isHere =
    !entry.cloud && !entry.cloudNewer && (!entry.synced || (await Store.get(savedDesigns.key(id))));
  if (isHere) return true;
  try {
    const fetched = await withBusy(
      'Getting your design from the cloud',
      (job, signal) => fetchDesign(id, signal, job.progress),
      { cancellable: true },
    );
    const some = fetched.missing === 1 ? 'A picture is' : `${fetched.missing} pictures are`;
    const isWanted =
      fetched.missing === 0 ||
      (await confirmDialog(
        'Open it without some pictures?',
        `${some} still on the device where this design was made. Open Velmoran there to send the rest.`,
        'Open anyway',
      ));
    if (isWanted) await storeFetched(id, fetched);
    return isWanted;
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't get that design. Check your connection.", 'warn');
    return false;
  }
}

/** Whoever comes back to a page, or back online, goes on with the design as they left it on another device. */
export async function catchUp(): Promise<void> {
  const { pid } = IM;
  // In a room, others' work comes by itself.
  if (!syncCode() || document.hidden || pid === null || IM.doc?.room) return;
  await imSyncMerge();
  const isNewer = (await entryOf(pid))?.cloudNewer;
  const isBusy = IM.dirty || IM.drag || IM.editing || isCovered();
  if (!isNewer || isBusy || pid !== IM.pid || byId('imEditor').hidden) return;
  if (!(await imOpenProject(pid))) return;
  showToast(`“${IM.doc?.name}” was changed on another device. This is how it is now.`);
}
