/** A new version of something that is used in the open video. */
import { Failure } from '../../shell';
import {
  edit,
  followClips,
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
import { asFilmSound } from './film-sound';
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
  const taken = sent.kind === 'audio' && sent.taken?.video === VX.pid ? sent.taken : null;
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
  /** Puts a new version in. The answer gives each item its part of that; `null` when there was nothing to replace. */
  const replace = (
    timeline: Pick<VideoDocument, 'v1' | 'ovl' | 'audio'>,
    gone: ReadonlySet<MediaId>,
    now: MediaRecord,
  ) => {
    const items = [...timeline.v1, ...timeline.ovl, ...timeline.audio].filter(
      ({ mediaId }) => mediaId !== undefined && gone.has(mediaId),
    );
    const parts = items.map((item) => {
      const before = mediaOf(item);
      const find = before && sent.kind === 'audio' ? partFinder(before, sent) : null;
      item.mediaId = now.id;
      return { item, find, length: before?.duration ?? item.out };
    });
    if (parts.length === 0) return null;
    return () => {
      for (const { item, find, length } of parts) {
        if (!fitPart(item, now, length, timeline, find)) isUnsure = true;
        // Earlier releases let it go its own way.
        if (taken && now === media) Object.assign(item, asFilmSound(taken, now.duration, length));
      }
      timeline.audio = timeline.audio.filter((item) => item.out > item.in);
    };
  };
  const compounds = await renewCompoundClips((inside) => {
    const finish = replace(inside, ids, media);
    finish?.();
    return finish !== null;
  });
  const isUsed = edit(() => {
    let follow = followClips();
    const isLonger = VX.v1.some((clip) => ids.has(clip.mediaId!) && media.duration > mediaOf(clip)!.duration);
    const steps = [replace(VX, ids, media)];
    for (const [compound, now] of compounds) {
      joinVersions(new Set([...versionsOf(compound), now]));
      standAfter(now, compound);
      steps.push(replace(VX, new Set([compound.id]), now));
    }
    if (steps.every((finish) => !finish)) return false;
    // A film that got longer goes on as it did, with all that lies over its pictures. In a shorter one that moves up.
    if (isLonger) follow = followClips();
    for (const finish of steps) finish?.();
    follow();
    if (!vFind(VX.sel)) vSelect(null);
    sent.credits?.forEach(addMusicCredit);
  });
  if (!isUsed) {
    vRefresh();
    vSaveSoon();
  }
  return { media, isUnsure };
}
