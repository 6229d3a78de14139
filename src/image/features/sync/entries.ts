/** The list of designs in this browser, compared with that of the cloud. Per design, the newest save wins. */
import type { DesignIndexEntry } from '../../core';
import type { SyncItem } from './space';

/** Times that differ by less are the same save. */
const SAME_MS = 500;

export const isNewerSave = (updated: number, than: number) => updated - than > SAME_MS;

/**
 * The list as it is to be from now on, or `null` when it stays as it is. What is newer in the cloud is fetched when
 * somebody opens it.
 */
export function withCloud(
  entries: readonly DesignIndexEntry[],
  items: readonly SyncItem[],
): DesignIndexEntry[] | null {
  const there = new Map(items.map((item) => [item.id, item]));
  const isKnown = new Set(entries.map(({ id }) => id));
  let isNews = false;
  const changed = <T>(value: T): T => {
    isNews = true;
    return value;
  };
  const known = entries.flatMap((entry) => {
    const item = there.get(entry.id);
    // Deleted on another device before this one had it.
    if (!item) return entry.cloud ? changed([]) : [entry];
    if (!isNewerSave(item.updated, entry.updated || 0)) return [entry];
    const { thumbHere, updatedHere } = entry.cloudNewer
      ? entry
      : { thumbHere: entry.thumb, updatedHere: entry.updated };
    return [changed({ ...entry, ...item, cloudNewer: true, thumbHere, updatedHere })];
  });
  const added = items.filter(({ id }) => !isKnown.has(id)).map((item) => changed({ ...item, cloud: true }));
  return isNews ? [...known, ...added] : null;
}

/**
 * Whether the cloud is to get this design. One that it had in this very state and has no more was deleted on another
 * device. `mark` is that of the code.
 */
export function isUnsent(entry: DesignIndexEntry, mark: string, item?: SyncItem): boolean {
  if (entry.cloud || entry.cloudNewer) return false;
  const isSynced = entry.syncedWith === mark && (entry.synced ?? 0) >= entry.updated;
  // An older save that was long on its way may have arrived after this one.
  return !isSynced || (item !== undefined && item.updated < entry.updated);
}
