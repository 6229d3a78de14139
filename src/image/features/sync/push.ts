/** Sends the designs of this browser to the cloud. What fails is tried again by the next merge. */
import { failureCode, later, oneByOne, showToast } from '../../../shell';
import {
  addFile,
  type DesignDocument,
  type DesignIndexEntry,
  designFileIds,
  designText,
  IM,
  IMB,
  imOpenProject,
  savedDesigns,
  scheduleDesignSave,
  showDesignEditor,
  storedDesign,
} from '../../core';
import { keepVersion } from '../versions/versions';
import { codeMark, syncCode } from './code';
import { isNewerSave, isUnsent } from './entries';
import { type DesignSyncPayload, type SyncItem, type SyncSpace, syncSpace } from './space';

const QUIET_MS = 4000;

export const FULL = 'Your cloud space is full. Delete some designs to keep syncing.';

/** All that changes the cloud, one after the other. */
export const inTurn = oneByOne();

export const entryOf = async (id: string) => (await savedDesigns.list()).find((entry) => entry.id === id);

const imHistoryDialog = later(() => import('../versions/dialog')).fn('imHistoryDialog');

/** Somebody's work has given way to that of another device. */
export function tellReplaced(id: string, name: string, where: 'here' | 'there'): void {
  const fn = async () => {
    if (id === IM.pid) showDesignEditor(true);
    else if (!(await imOpenProject(id))) return;
    await imHistoryDialog();
  };
  const told = `“${name}” was changed on another device, too. How it was ${where} is in the version history.`;
  showToast(told, 'tip', { label: 'Version history', fn });
}

/** What another device has put there since this one last looked. */
async function unseenThere(
  space: SyncSpace,
  entry: DesignIndexEntry,
  mark: string,
  item?: SyncItem,
): Promise<DesignSyncPayload | null> {
  const isKnown = entry.syncedWith === mark;
  const mayDiffer = item ? !isKnown || item.updated !== entry.seen : isKnown;
  if (!mayDiffer) return null;
  try {
    const there = await space.get(entry.id);
    return isKnown && there.updated === entry.seen ? null : there;
  } catch (error) {
    if (failureCode(error) === 'gone') return null;
    throw error;
  }
}

/** The design that is about to be sent replaces another device's work: the version history here has it then. */
async function keepReplaced(
  space: SyncSpace,
  id: string,
  { doc, bm, meta }: DesignSyncPayload,
  own: DesignDocument,
): Promise<void> {
  const isSameRoom = doc.room !== undefined && doc.room === own.room;
  if (isSameRoom || designText(doc) === designText(own)) return;
  for (const file of id === IM.pid ? bm : []) {
    if (IMB.has(file)) continue;
    const blob = await space.getFile(id, file).catch(() => null);
    if (blob && id === IM.pid) addFile(blob, file);
  }
  await keepVersion(id, doc, meta.thumb);
  if (id === IM.pid) scheduleDesignSave();
  tellReplaced(id, own.name, 'there');
}

/** What is saved meanwhile changes the other fields of the entry. */
const noteState = (id: string, state: Pick<DesignIndexEntry, 'synced' | 'seen' | 'syncedWith'>) =>
  savedDesigns.changeList((entries) =>
    entries.map((entry) => (entry.id === id ? { ...entry, ...state } : entry)),
  );

/** Sends a saved design that the cloud lacks in its present state. Answers whether there was room for it. */
export async function push(id: string, item?: SyncItem): Promise<boolean> {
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
  const there = await unseenThere(space, entry, mark, item);
  // The next merge takes it over.
  if (there && isNewerSave(there.updated, updated)) return true;
  if (there) await keepReplaced(space, id, there, doc);
  let isFull = false;
  const noteFull = (error: unknown) => {
    if (failureCode(error) !== 'full') throw error;
    isFull = true;
    return [];
  };
  const need = await space.put(id, { doc, meta: { name, w, h, thumb }, bm, updated }).catch(noteFull);
  if (need.length > 0) await noteState(id, { synced: 0, seen: updated, syncedWith: mark });
  // Where a clip has no room, pictures may still have some.
  for (const file of need) if (files[file]) await space.putFile(id, file, files[file]).catch(noteFull);
  if (isFull) {
    showToast(FULL, 'warn');
    return false;
  }
  await noteState(id, { synced: updated, seen: updated, syncedWith: mark });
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
