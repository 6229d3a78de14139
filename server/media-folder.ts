/**
 * Media that the owner of this server offers: in the folder "media" of its data one folder each for photos,
 * illustrations, videos, sounds and music. Names of files are titles, and those of folders inside are words to find
 * them by.
 */
import { readdir } from 'node:fs/promises';
import { join, parse, sep } from 'node:path';
import { imageSizeFromFile } from 'image-size/fromFile';
import { ALL_FORMATS, FilePathSource, Input } from 'mediabunny';
import { type FileOnDisk, fileOnDisk, pathInside } from './static-files';

export const MEDIA_FOLDER = 'media';
/** Under it, the files have addresses of their own. */
export const MEDIA_PATH = '/api/stock/media';

const PICTURE = /\.(?:jpe?g|png|webp|gif|svg)$/i;
const SOUND = /\.(?:mp3|wav|ogg|opus|m4a|flac)$/i;
const KINDS = {
  photo: PICTURE,
  illus: PICTURE,
  video: /\.(?:mp4|webm|mov)$/i,
  sound: SOUND,
  music: SOUND,
} as const;

export type MediaKind = keyof typeof KINDS;
export const isMediaKind = (name: string): name is MediaKind => Object.hasOwn(KINDS, name);

export interface MediaFile {
  title: string;
  /** The names of the folders that it lies in. */
  words: readonly string[];
  /** Its path on the site, and that of a picture which has the same name. */
  address: string;
  picture: string;
  file: string;
}

/** What the folder has of a kind; `null` when it has no place for that. */
export async function listMedia(folder: string, kind: MediaKind): Promise<MediaFile[] | null> {
  const found = await readdir(join(folder, kind), { recursive: true }).catch(() => null);
  if (!found) return null;
  const addressOf = (path: string) => [MEDIA_PATH, kind, ...path.split(sep).map(encodeURIComponent)].join('/');
  const pictures = new Map(
    found.filter((path) => PICTURE.test(path)).map((path) => [path.replace(PICTURE, ''), addressOf(path)]),
  );
  return found
    .filter((path) => KINDS[kind].test(path))
    .sort()
    .map((path) => {
      const { name, dir } = parse(path);
      return {
        title: name,
        words: dir.split(sep).filter(Boolean),
        address: addressOf(path),
        picture: pictures.get(join(dir, name)) ?? '',
        file: join(folder, kind, path),
      };
    });
}

/** The file behind such an address; `null` for what isn't on offer. */
export async function findMedia(folder: string, address: string): Promise<FileOnDisk | null> {
  if (!address.startsWith(`${MEDIA_PATH}/`)) return null;
  const path = address.slice(MEDIA_PATH.length + 1);
  const kind = path.split('/')[0]!;
  const file = pathInside(join(folder, kind), path.slice(kind.length));
  const isOffered = isMediaKind(kind) && file && (KINDS[kind].test(file) || PICTURE.test(file));
  return isOffered ? fileOnDisk(file) : null;
}

export interface MediaDetails {
  w: number;
  h: number;
  /** Seconds. */
  dur: number;
  changed: Date;
}

/** Reading them takes a while, so they are kept as long as the file stays as it is. */
const known = new Map<string, MediaDetails>();

/** What the file itself tells; `null` when it can't be read. */
export async function detailsOf(file: string): Promise<MediaDetails | null> {
  const found = await fileOnDisk(file);
  const before = known.get(file);
  if (!found || before?.changed.getTime() === found.changed.getTime()) return before ?? null;
  try {
    const details = {
      ...(PICTURE.test(file) ? await readPicture(file) : await readMedia(file)),
      changed: found.changed,
    };
    known.set(file, details);
    return details;
  } catch {
    return null;
  }
}

async function readPicture(file: string) {
  const { width: w, height: h, orientation = 1 } = await imageSizeFromFile(file);
  // From 5 on, the camera was held upright.
  return orientation < 5 ? { w, h, dur: 0 } : { w: h, h: w, dur: 0 };
}

async function readMedia(file: string) {
  using input = new Input({ source: new FilePathSource(file), formats: ALL_FORMATS });
  const picture = await input.getPrimaryVideoTrack();
  const dur = await input.computeDuration();
  return { w: picture?.displayWidth ?? 0, h: picture?.displayHeight ?? 0, dur };
}
