/** What a file shows of itself before it is kept: a small picture, and how long it lasts. */
import { decodeAudioFile } from '../../audio/dsp';
import { hiddenVideo, releaseVideo, seekVideo, smallPicture, THUMB_HEIGHT, videoEvent } from '../../shell';
import type { LibraryKind } from './library-record';

const THUMB = { widest: 240, quality: 0.72 };
/** Some files never say that they can't be opened; a busy machine may need long for a good one. */
const OPEN_MS = 60_000;
const SEEK_MS = 4000;

export interface FileLook {
  thumb: string;
  /** Seconds; 0 for pictures, and when the file doesn't tell. */
  dur: number;
}

/** Lends an element that has come so far with the file. */
async function withElement<T>(
  file: Blob,
  event: string,
  work: (video: HTMLVideoElement) => T | Promise<T>,
): Promise<T> {
  const url = URL.createObjectURL(file);
  const video = hiddenVideo(url);
  try {
    if (!(await videoEvent(video, event, OPEN_MS))) throw new Error('The file never opened.');
    return await work(video);
  } finally {
    releaseVideo(video);
    URL.revokeObjectURL(url);
  }
}

/** Recordings that were never finished last "for ever". */
const lengthOf = ({ duration }: HTMLVideoElement) => (Number.isFinite(duration) ? duration : 0);

async function lookAtPicture(file: Blob): Promise<FileLook> {
  const image = new Image();
  image.src = URL.createObjectURL(file);
  try {
    await image.decode();
    const { naturalWidth, naturalHeight } = image;
    return { thumb: smallPicture(image, naturalWidth, naturalHeight, THUMB_HEIGHT, THUMB), dur: 0 };
  } finally {
    URL.revokeObjectURL(image.src);
  }
}

function lookAtVideo(file: Blob): Promise<FileLook> {
  return withElement(file, 'loadeddata', async (video) => {
    const dur = lengthOf(video);
    // Many films begin in black. An element that never gets there shows what it has.
    await seekVideo(video, Math.min(1, (dur || 2) / 10), SEEK_MS);
    return { thumb: smallPicture(video, video.videoWidth, video.videoHeight, THUMB_HEIGHT, THUMB), dur };
  });
}

/** `null` when the file can't be shown. */
export async function makeLibraryThumb(file: Blob, kind: LibraryKind): Promise<FileLook | null> {
  if (kind === 'audio') return null;
  return (kind === 'image' ? lookAtPicture(file) : lookAtVideo(file)).catch(() => null);
}

/** In seconds. Fails when the sound can't be read. */
export async function soundLength(file: Blob): Promise<number> {
  // The element needs a moment where decoding an hour takes a gigabyte, but it can't open everything.
  const told = await withElement(file, 'loadedmetadata', lengthOf).catch(() => 0);
  if (told > 0) return told;
  const { ch, sr } = await decodeAudioFile(file);
  return (ch[0]?.length ?? 0) / sr;
}
