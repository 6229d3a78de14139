/** Fetches designs from the cloud when they are needed. */
import {
  byId,
  confirmDialog,
  failureCode,
  isCancel,
  isCovered,
  Store,
  showToast,
  waitMs,
  withBusy,
} from '../../../shell';
import {
  type DesignIndexEntry,
  IM,
  imOpenProject,
  imSaveNow,
  renderStartScreen,
  savedDesigns,
  storedDesign,
} from '../../core';
import { keepVersion } from '../versions/versions';
import { codeMark, syncCode } from './code';
import { isNewerSave } from './entries';
import { hasComparedOnce, imSyncMerge } from './merge';
import { entryOf, tellReplaced } from './push';
import { type DesignSyncPayload, syncSpace } from './space';

/** So long, a page that opens waits for a cloud that may be silent. */
const PATIENCE_MS = 5000;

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

/** Whether it has work of this device that the cloud never got. */
const isChangedHere = ({ synced = 0, updated, updatedHere = updated }: DesignIndexEntry) =>
  isNewerSave(updatedHere, synced);

async function storeFetched(id: string, { payload, files, missing }: Fetched): Promise<void> {
  const { doc, meta, updated } = payload;
  const here = await storedDesign(id);
  const entry = await entryOf(id);
  const syncedWith = await codeMark(syncCode());
  const known = { cloud: false, thumbHere: undefined, synced: updated, seen: updated, syncedWith };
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
  if (here && entry && isChangedHere(entry)) tellReplaced(id, doc.name, 'here');
}

/** Fetches a design as it is in the cloud. What is here instead goes into its version history. */
export async function imSyncPull(id: string): Promise<void> {
  await storeFetched(id, await fetchDesign(id));
}

/** The cloud's newer one can't be had any more: what is here counts again. False when there is nothing. */
export async function takeOwn(entry: DesignIndexEntry): Promise<boolean> {
  const { id, thumb, thumbHere, updated, updatedHere } = entry;
  const here = await storedDesign(id);
  if (!here) return false;
  const { name, w, h } = here.doc;
  const own = { name, w, h, thumb: thumbHere ?? thumb, thumbHere: undefined, cloudNewer: false };
  await savedDesigns.putEntry(id, own, updatedHere ?? updated);
  return true;
}

/** Before a design is opened. False when there is a newer one that can't be had. */
export async function bringNewest(id: string): Promise<boolean> {
  if (!syncCode()) return true;
  // Changes that were made here count as newer than what the cloud has.
  const isSaved = await imSaveNow();
  if (!isSaved && id === IM.pid) return true;
  // The design of last time opens with the page: nobody has asked yet what became of it elsewhere.
  if (!hasComparedOnce()) await Promise.race([imSyncMerge(), waitMs(PATIENCE_MS)]);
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
    if (failureCode(error) === 'gone' && (await takeOwn(entry).catch(() => false))) return true;
    if (!isCancel(error)) showToast("Couldn't get that design. Check your connection.", 'warn');
    return false;
  }
}

let catchingUp: Promise<void> | null = null;

/** Whoever comes back to a page, or back online, goes on with the design as they left it on another device. */
export function catchUp(): Promise<void> {
  // Whoever comes and goes faster than a slow disk answers would wait for all these times.
  catchingUp ??= takeNewest().finally(() => {
    catchingUp = null;
  });
  return catchingUp;
}

async function takeNewest(): Promise<void> {
  if (!syncCode() || document.hidden) return;
  // It compares, too.
  if (!byId('imStart').hidden) return renderStartScreen();
  const { pid } = IM;
  // In a room, others' work comes by itself.
  if (pid === null || IM.doc?.room) return;
  await imSyncMerge();
  const entry = await entryOf(pid);
  const isNewer = entry?.cloudNewer;
  const isBusy = IM.dirty || IM.drag || IM.editing || isCovered();
  if (!isNewer || isBusy || pid !== IM.pid || byId('imEditor').hidden) return;
  if (!(await imOpenProject(pid)) || isChangedHere(entry)) return;
  showToast(`“${IM.doc?.name}” was changed on another device. This is how it is now.`);
}
