/** What lies in the files of clips and songs. It comes with the first of them, since it brings the video editor's core. */
import { Failure, fittingScale, releaseAddress } from '../../../shell';
import { type MediaRecord, measureMedia, openVideo } from '../../../video/core';
import { type LayerFrame, newCanvas } from '../../core';
import { isFilm, knownLengths } from './files';

const known = new WeakMap<Blob, Promise<MediaRecord>>();

/** Its tables, size and length, read once. Fails for files that can't be played here. */
export function mediaIn(blob: Blob): Promise<MediaRecord> {
  let media = known.get(blob);
  if (!media) {
    const { name = '' } = blob as Partial<File>;
    media = measureMedia(new File([blob], name, { type: blob.type }), isFilm(blob) ? 'video' : 'audio');
    known.set(blob, media);
    media.catch(() => known.delete(blob));
  }
  return media;
}

/** In seconds. What doesn't tell its length counts as one. */
export async function lengthOf(file: Blob): Promise<number> {
  const { duration } = await mediaIn(file);
  const seconds = Number.isFinite(duration) && duration > 0 ? duration : 1;
  knownLengths.set(file, seconds);
  return seconds;
}

export interface ClipPictures {
  /** Best asked in the order of time; good until the next call or `close`. */
  at(seconds: number): Promise<LayerFrame | null>;
  close(): void;
}

/** Each reader has its own place in the film, also when several layers show the same one. */
export async function openPictures(file: Blob): Promise<ClipPictures> {
  const media = await mediaIn(file);
  const url = URL.createObjectURL(file);
  const source = await openVideo({ ...media, url }).catch((error: unknown) => {
    releaseAddress(url);
    throw error;
  });
  return {
    async at(seconds) {
      const frame = await source.at(seconds);
      return frame && frame.iw > 0 ? { img: frame.img, w: frame.iw, h: frame.ih } : null;
    },
    close() {
      source.close();
      releaseAddress(url);
    },
  };
}

/** Films often begin with a black picture. */
const BEGINNING = 0.1;

/** The picture of a moment, or else one that shows what the film is. Fails when there is none. */
export async function stillOf(file: Blob, seconds?: number): Promise<HTMLCanvasElement> {
  const moment = seconds ?? Math.min(BEGINNING, (await lengthOf(file)) / 2);
  const pictures = await openPictures(file);
  try {
    const picture = await pictures.at(moment);
    if (!picture) throw new Failure('no video');
    const { img, w, h } = picture;
    const scale = fittingScale(w, h);
    const canvas = newCanvas(Math.floor(w * scale), Math.floor(h * scale));
    canvas.getContext('2d')!.drawImage(img, 0, 0, canvas.width, canvas.height);
    return canvas;
  } finally {
    pictures.close();
  }
}
