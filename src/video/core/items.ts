/** Finding the items of a project, and what goes with them. */
import { itemDur, v1Starts } from './time';
import type {
  AnyItem,
  ItemId,
  ItemKind,
  ItemOf,
  ItemRef,
  MainClip,
  MediaId,
  MediaRecord,
  OverlayClip,
  SoundItem,
  TextItem,
  TimelineClip,
  VideoDocument,
} from './types';
import { emptyDocument, nextItemId, normItem, VX } from './vx';

/** In the order in which "select everything" goes through them. */
export const ITEM_KINDS: readonly ItemKind[] = ['v1', 'ovl', 'text', 'audio'];

const LISTS = { v1: 'v1', ovl: 'ovl', text: 'texts', audio: 'audio' } as const;

/** The project's own list of this kind: changing it changes the project. */
export function itemsOf<K extends ItemKind>(kind: K, project: VideoDocument = VX): ItemOf[K][] {
  return project[LISTS[kind]] as ItemOf[K][];
}

export function findItem<K extends ItemKind>(
  kind: K,
  id: ItemId,
  project: VideoDocument = VX,
): ItemOf[K] | null {
  return itemsOf(kind, project).find((item) => item.id === id) ?? null;
}

/** The item that a reference names, if it still exists. A transition gives the clip before it. */
export function vFind(ref: ItemRef | null, project: VideoDocument = VX): AnyItem | null {
  return ref && findItem(ref.kind === 'tr' ? 'v1' : ref.kind, ref.id, project);
}

/** Two references are the same when their keys are. */
export function refKey({ kind, id }: ItemRef): string {
  return `${kind}:${id}`;
}

/** Whether an item of this kind has a picture: a clip on the main track or on an overlay lane. */
export function isPictureKind(kind: ItemRef['kind']): kind is 'v1' | 'ovl' {
  return kind === 'v1' || kind === 'ovl';
}

/** Where an item starts on the timeline. For many main-track clips take `v1Starts` once instead. */
export function itemStart(kind: ItemKind, item: AnyItem, project: VideoDocument = VX): number {
  if (kind !== 'v1') return (item as OverlayClip | TextItem | SoundItem).start;
  return v1Starts(project)[project.v1.indexOf(item as MainClip)] ?? 0;
}

export function itemLength(kind: ItemKind, item: AnyItem): number {
  return kind === 'text' ? (item as TextItem).dur : itemDur(item as TimelineClip | SoundItem);
}

/** The file that an item shows or plays; none for texts, adjustment layers and files that are gone. */
export function mediaOf(
  item: { mediaId?: MediaId } | AnyItem,
  project: VideoDocument = VX,
): MediaRecord | undefined {
  return 'mediaId' in item && item.mediaId !== undefined ? project.media.get(item.mediaId) : undefined;
}

export function isImageClip(clip: TimelineClip, project: VideoDocument = VX): boolean {
  return mediaOf(clip, project)?.kind === 'image';
}

/** Whether a video is so large that a smooth copy makes editing lighter. */
export function needsProxy(media: MediaRecord): boolean {
  return media.kind === 'video' && media.width * media.height > 1920 * 1088;
}

/** As long as a photo or an adjustment layer may last. */
export const ENDLESS = 36_000;

/** How far a clip's source reaches, in source seconds. */
export function sourceLength(clip: TimelineClip | SoundItem, project: VideoDocument = VX): number {
  if (clip.mediaId === undefined) return ENDLESS;
  return mediaOf(clip, project)?.duration ?? clip.out;
}

/** The sounds that were detached from a clip and still move with it. */
export function linkedSounds(clip: Pick<TimelineClip, 'id'>, project: VideoDocument = VX): SoundItem[] {
  return project.audio.filter((sound) => sound.link === clip.id);
}

/** Says what the clips do, in their place: it was put on a lane of its own, or changed elsewhere and has come back. */
export const isFilmSound = ({ link, inStep, voice }: SoundItem) => link !== undefined || (inStep && !voice);

/** The sounds that came back for a clip of the main track: what is heard of it, once that is muted. */
export function soundsBack(clip: MainClip, project: VideoDocument = VX): SoundItem[] {
  const back = project.audio.filter((sound) => sound.link === undefined && isFilmSound(sound));
  if (back.length === 0) return back;
  const from = itemStart('v1', clip, project);
  const to = from + itemDur(clip);
  return back.filter((sound) => sound.start < to && sound.start + itemDur(sound) > from);
}

/** Whether a clip is a film that can be heard, if need be by the sound that stands for its own. */
export function isClipHeard(clip: MainClip, project: VideoDocument = VX): boolean {
  const media = mediaOf(clip, project);
  if (media?.kind !== 'video' || !media.hasAudio) return false;
  return !clip.mute || linkedSounds(clip, project).length > 0 || soundsBack(clip, project).length > 0;
}

/** Jingles and effects pause like speech, but their files are shorter. */
const SHORTEST_VOICE = 5;

/** What a sound is: speech, an effect, or else music, as is all that steps back for others. */
export function soundRole(sound: SoundItem, project: VideoDocument = VX): 'dia' | 'mus' | 'sfx' {
  if (sound.voice || sound.inStep) return 'dia';
  if (sound.sfx) return 'sfx';
  const media = mediaOf(sound, project);
  if (sound.duck || sound.autoMusic || !media?.speaks) return 'mus';
  return media.duration < SHORTEST_VOICE ? 'mus' : 'dia';
}

/** Whether somebody speaks in it, so that music steps back. */
export const isVoice = (sound: SoundItem, project?: VideoDocument) => soundRole(sound, project) === 'dia';

/** A narrator's voice, text to video's say, lies over the clips and has its own pauses. */
export const isNarrated = (project: VideoDocument) =>
  project.audio.some((sound) => !isFilmSound(sound) && isVoice(sound, project));

export function findPictureClip(
  id: ItemId,
  project: VideoDocument = VX,
): { kind: 'v1' | 'ovl'; item: TimelineClip } | null {
  for (const kind of ['v1', 'ovl'] as const) {
    const item = findItem(kind, id, project);
    if (item) return { kind, item };
  }
  return null;
}

/** The first lane, from the given one on, where nothing else lies between these times. */
export function freeLane(
  kind: 'ovl' | 'text' | 'audio',
  start: number,
  end: number,
  from = 0,
  project: VideoDocument = VX,
): number {
  const taken = new Set<number>();
  for (const item of itemsOf(kind, project)) {
    if (start < item.start + itemLength(kind, item) && item.start < end) taken.add(item.lane);
  }
  let lane = from;
  while (taken.has(lane)) lane++;
  return lane;
}

/** Photos last this long at first. */
const PHOTO_SECONDS = 4;

/** A clip of this media, not yet in the project. An overlay is made small, at the playhead. */
export function newClip(media: MediaRecord, kind: 'v1'): MainClip;
export function newClip(media: MediaRecord, kind: 'ovl'): OverlayClip;
export function newClip(media: MediaRecord, kind: 'v1' | 'ovl'): MainClip | OverlayClip {
  const photo = media.kind === 'image';
  const range = { id: nextItemId(), mediaId: media.id, in: 0, out: photo ? PHOTO_SECONDS : media.duration };
  if (kind === 'v1') return normItem({ ...range, fit: photo ? 'blur' : 'fit' }, 'v1');
  return normItem({ ...range, fit: 'fit', xf: { ...OVERLAY_PLACE }, start: VX.time, lane: 0 }, 'ovl');
}

/** Where overlays appear: small, right of and above the centre. */
export const OVERLAY_PLACE = { scale: 0.38, x: 0.26, y: -0.24 } as const;

/** A project of this file alone, as it is. */
export function onlyMedia(media: MediaRecord): VideoDocument {
  const clip = normItem({ id: nextItemId(), mediaId: media.id, in: 0, out: media.duration, fit: 'fill' }, 'v1');
  return { ...emptyDocument(), media: new Map([[media.id, media]]), v1: [clip] };
}
