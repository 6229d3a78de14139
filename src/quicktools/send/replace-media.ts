/** A new version of something that is used in the open video. */
import { Failure } from '../../shell';
import {
  editMainTrack,
  importMedia,
  loadPeaks,
  type MediaId,
  type MediaRecord,
  mediaOf,
  releaseMedia,
  type VideoDocument,
  VX,
  vFind,
  vRefresh,
  vSaveSoon,
  vSelect,
} from '../../video/core';
import { addMusicCredit, renewCompoundClips } from '../../video/tools';
import { noteVersion, partFinder } from './clip-copies';
import { fitPart } from './fit-part';
import type { SentItem } from './types';
import { joinVersions, versionsOf } from './versions';

/** Reads what was sent, for the video that is open now. */
export async function importSent(file: File, item: SentItem): Promise<MediaRecord> {
  const { pid } = VX;
  const media = await importMedia(file);
  if (VX.pid !== pid) {
    releaseMedia(media);
    throw new Failure('gone');
  }
  const { key, src, name } = item;
  media.from = { key, src, name };
  if (item.kind === 'audio') noteVersion(media, item.version);
  VX.media.set(media.id, media);
  if (media.kind === 'audio') void loadPeaks(media);
  return media;
}

/** A new version stands in the bin where the one before did. */
function standAfter(media: MediaRecord, before: MediaRecord): void {
  const all = [...VX.media.values()];
  for (const other of all.slice(all.indexOf(before) + 1)) {
    if (other === media) continue;
    VX.media.delete(other.id);
    VX.media.set(other.id, other);
  }
}

export interface Replaced {
  media: MediaRecord;
  /** Parts that had been cut may play something else by now. */
  isUnsure: boolean;
}

/** One step to undo. The old ones stay for that, out of sight; they are stored only while something uses them. */
export async function replaceSentMedia(
  oldIds: readonly MediaId[],
  file: File,
  sent: SentItem,
): Promise<Replaced> {
  const media = await importSent(file, sent);
  let isUnsure = false;
  const old = new Set(oldIds.flatMap((id) => [...versionsOf(VX.media.get(id) ?? media)]));
  old.delete(media);
  const ids = new Set([...old].map(({ id }) => id));
  for (const one of old) {
    one.hiddenInBin = true;
    // Dozens of versions would fill the memory; their files can be read again.
    delete one.audio;
  }
  const last = [...old].at(-1);
  if (last) standAfter(media, last);
  joinVersions(new Set([...old, media]));
  const replace = (
    timeline: Pick<VideoDocument, 'v1' | 'ovl' | 'audio'>,
    gone: ReadonlySet<MediaId>,
    now: MediaRecord,
  ) => {
    const items = [...timeline.v1, ...timeline.ovl, ...timeline.audio].filter(
      ({ mediaId }) => mediaId !== undefined && gone.has(mediaId),
    );
    for (const item of items) {
      const before = mediaOf(item);
      const find = before && sent.kind === 'audio' ? partFinder(before, sent) : null;
      item.mediaId = now.id;
      if (!fitPart(item, now, before?.duration ?? item.out, timeline, find)) isUnsure = true;
    }
    timeline.audio = timeline.audio.filter((item) => item.out > item.in);
    return items.length > 0;
  };
  const compounds = await renewCompoundClips((inside) => replace(inside, ids, media));
  const isUsed = editMainTrack(() => {
    const isReplaced = replace(VX, ids, media);
    for (const [compound, now] of compounds) {
      joinVersions(new Set([...versionsOf(compound), now]));
      standAfter(now, compound);
      replace(VX, new Set([compound.id]), now);
    }
    if (!vFind(VX.sel)) vSelect(null);
    if (!isReplaced && compounds.size === 0) return false;
    sent.credits?.forEach(addMusicCredit);
  });
  if (!isUsed) {
    vRefresh();
    vSaveSoon();
  }
  return { media, isUnsure };
}
