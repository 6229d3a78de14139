/** Media of the open video that was sent again: Undo brings the version before back, so none of them goes. */
import { type MediaRecord, usedMedia, VX } from '../../video/core';

const groups = new WeakMap<MediaRecord, Set<MediaRecord>>();

/** What stood for the same thing before and after it, itself included. */
export function versionsOf(media: MediaRecord): ReadonlySet<MediaRecord> {
  return groups.get(media) ?? new Set([media]);
}

export function joinVersions(versions: ReadonlySet<MediaRecord>): void {
  for (const media of versions) groups.set(media, new Set(versions));
}

/** The bin offers the version that the timeline shows. */
export function offerUsedVersions(): void {
  const used = usedMedia();
  for (const media of VX.media.values()) {
    const isAnyUsed = [...versionsOf(media)].some(({ id }) => used.has(id));
    if (groups.has(media) && isAnyUsed) media.hiddenInBin = !used.has(media.id);
  }
}
