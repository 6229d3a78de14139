/** Small upright pictures of clips, for the rows and the preview. */
import type { StockItem } from '../../library';
import { hiddenVideo, isPicture, releaseVideo, seekVideo, videoEvent } from '../../shell';
import { releaseMedia } from '../../video/core';
import { importSeen } from '../import-seen';

const WIDTH = 270;
const HEIGHT = 480;
const FIRST_DATA_MS = 8000;
const SEEK_MS = 1500;
const UNKNOWN_LENGTH = 2;

/** Fills the frame with the middle of the picture. */
export function drawCover(
  surface: CanvasRenderingContext2D,
  picture: CanvasImageSource,
  [w, h]: readonly [w: number, h: number],
  width: number,
  height: number,
): void {
  if (!w || !h) return;
  const scale = Math.max(width / w, height / h);
  surface.drawImage(picture, (width - w * scale) / 2, (height - h * scale) / 2, w * scale, h * scale);
}

export function pictureSize(picture: CanvasImageSource): [width: number, height: number] {
  if (picture instanceof HTMLImageElement) return [picture.naturalWidth, picture.naturalHeight];
  if (picture instanceof HTMLVideoElement) return [picture.videoWidth, picture.videoHeight];
  const { width, height } = picture as HTMLCanvasElement;
  return [width, height];
}

/** As the preview draws it, and its address for the list. */
export interface ClipPicture {
  picture: CanvasImageSource;
  thumb: string;
}

const QUALITY = 0.6;

function covered(picture: CanvasImageSource): ClipPicture {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: WIDTH, height: HEIGHT });
  drawCover(canvas.getContext('2d')!, picture, pictureSize(picture), WIDTH, HEIGHT);
  return { picture: canvas, thumb: canvas.toDataURL('image/jpeg', QUALITY) };
}

async function ofPhoto(file: File): Promise<ClipPicture> {
  const photo = await createImageBitmap(file);
  try {
    return covered(photo);
  } finally {
    photo.close();
  }
}

async function ofFilm(address: string): Promise<ClipPicture | null> {
  const film = hiddenVideo(address);
  try {
    if (!(await videoEvent(film, 'loadeddata', FIRST_DATA_MS))) return null;
    const length = Number.isFinite(film.duration) ? film.duration : UNKNOWN_LENGTH;
    await seekVideo(film, Math.min(1, length / 3), SEEK_MS);
    return covered(film);
  } finally {
    releaseVideo(film);
  }
}

/** One's own file as a video can show it. Fails when nothing of it can be seen. */
export async function showable(file: File): Promise<File> {
  const media = await importSeen(file, new AbortController().signal);
  releaseMedia(media);
  // What browsers can't read by themselves was converted.
  return media.file;
}

/** What a file shows; `null` when that can't be seen. */
export async function filePicture(file: File): Promise<ClipPicture | null> {
  if (isPicture(file)) return ofPhoto(file).catch(() => null);
  const address = URL.createObjectURL(file);
  const picture = await ofFilm(address).catch(() => null);
  URL.revokeObjectURL(address);
  return picture;
}

/** What a result shows. Films of one's own site may have no picture beside them. */
export async function stockPicture({ thumb, preview }: StockItem): Promise<ClipPicture | null> {
  if (!thumb) return preview ? ofFilm(preview).catch(() => null) : null;
  const picture = await loadPicture(thumb);
  return picture && { picture, thumb };
}

export function loadPicture(address: string): Promise<HTMLImageElement | null> {
  const picture = new Image();
  picture.src = address;
  return picture.decode().then(
    () => picture,
    () => null,
  );
}
