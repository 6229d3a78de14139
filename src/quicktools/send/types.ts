/** What goes from one editor to another. Scripts from outside make, take and offer it, too. */
import type { Channels, MediaOrigin } from '../../audio/dsp';
import type { ClipVersion } from '../../audio/editor';
import type { ClipPart } from '../../audio/mix';
import type { ViewKey } from '../../shell';
import type { MediaId } from '../../video/core';
import type { TakenSound } from './taken-sound';

export type EditorKey = 'audio' | 'mix' | 'beats' | 'keys' | 'song' | 'video' | 'image';

/** Whether that copy is one of the item. */
export const isCopyOf = (
  { key, oldKey }: Pick<SentThing, 'key' | 'oldKey'>,
  from?: Pick<MediaOrigin, 'key'> | null,
) => from?.key === key || (oldKey !== undefined && from?.key === oldKey);

export type ItemKind = 'audio' | 'image' | 'video';

/** `key` and `src` say what was sent and from where: a later item with the same key takes the earlier one's place. */
interface SentThing extends MediaOrigin {
  /** Its key in earlier releases, which copies may still have. */
  oldKey?: string | undefined;
  /** Said once it has arrived. */
  note?: string | undefined;
  /** What has to be written under a work with it. */
  credits?: readonly string[] | undefined;
  /** Made once, for all that it is sent to. */
  file?: File;
}

export interface SentSound extends SentThing {
  kind: 'audio';
  ch: Channels;
  sr: number;
  /** Of the audio editor's whole clip. */
  version?: ClipVersion;
  /** The video's sound that it is, or holds. */
  taken?: TakenSound | undefined;
  /** Whether that is in time with the video, where `version` doesn't tell. */
  isInTime?: boolean;
}

/** The sound that an editor holds, which may be a video's. */
export interface HeldSound {
  /** Of all that it is sent as. */
  keys: readonly string[];
  taken?: TakenSound | undefined;
}

export interface SentFile extends SentThing {
  kind: 'image' | 'video';
  blob: Blob;
}

export type SentItem = SentSound | SentFile;

export type What = 'clip' | 'frame' | 'sound' | 'pic' | 'video' | 'all';

export interface SendOptions {
  what?: What;
  /** Only what is selected in the audio editor. */
  part?: boolean;
  /** As a clip or on top of the video; into the open design or as a new one. */
  where?: 'v1' | 'ovl' | 'into' | 'new';
  /** It is the sound of the open video, changed: it begins with that, and what was heard before stays or falls silent. */
  oldSounds?: 'stay' | 'mute' | undefined;
  /** It takes the place of the copy that it was opened from. */
  ret?: ReturnLink;
  /** Always adds a copy. */
  asNew?: boolean;
}

/** Answers nothing when there is nothing to send, which the user then knows. */
export type Producer = (options?: SendOptions) => Promise<SentItem | null | undefined>;

/** What is known before it is made. */
export interface SentSort {
  kind: ItemKind;
  /** It is the sound of the open video. */
  isVideoSound?: boolean;
}

export interface SendDestination {
  label: string;
  icon: string;
  takes: readonly ItemKind[];
  sub: ((item: SentSort) => string) | string;
  opts?(item: { kind: ItemKind }): readonly (readonly [where: string, label: string])[] | null | undefined;
  /** Answers what to tell the user; nothing when they declined, or know already. */
  put(item: SentItem, options?: SendOptions): Promise<string | null | undefined>;
}

/** A copy in the video or the multitrack that is being changed in the editor of its kind. */
interface CopyLink {
  src: EditorKey;
  name: string;
  /** What is sent back. */
  what: What;
  /** Whether the editor still holds what was opened there for this copy. */
  isOpen(): boolean;
}

export interface VideoLink extends CopyLink {
  to: 'video';
  mediaId: MediaId;
  /** The video's project. */
  pid: string | null;
  /** The page of the design that it is a picture of, whichever page shows by now. */
  page?: string | undefined;
}

export interface MixLink extends CopyLink {
  to: 'mix';
  trackId: number;
  /** The mix. Opened again, its tracks have other ids. */
  pid: string | null;
  /** What was opened of the track, and at which sample of the mix that begins. */
  part: ClipPart;
  start: number;
}

export type ReturnLink = VideoLink | MixLink;

export const ST_EDITOR_LABELS: Readonly<Record<EditorKey, string>> = {
  audio: 'Audio editor',
  mix: 'Multitrack',
  beats: 'Beat maker',
  keys: 'Piano roll',
  song: 'Song tools',
  video: 'Video',
  image: 'Image',
};

export const ST_EDITOR_VIEWS = {
  audio: 'audio',
  mix: 'mix',
  beats: 'beats',
  keys: 'keys',
  song: 'music',
  video: 'video',
  image: 'image',
} as const satisfies Record<EditorKey, ViewKey>;

export function isEditor(key: string): key is EditorKey {
  return Object.hasOwn(ST_EDITOR_LABELS, key);
}
