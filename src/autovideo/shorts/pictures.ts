/** Small upright pictures of clips, for the rows and the preview. */
import { hiddenVideo, isPicture, releaseVideo, seekVideo, videoEvent } from '../../shell';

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

function covered(picture: CanvasImageSource): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: WIDTH, height: HEIGHT });
  drawCover(canvas.getContext('2d')!, picture, pictureSize(picture), WIDTH, HEIGHT);
  return canvas;
}

async function ofPhoto(file: File): Promise<HTMLCanvasElement> {
  const photo = await createImageBitmap(file);
  try {
    return covered(photo);
  } finally {
    photo.close();
  }
}

async function ofFilm(file: File): Promise<HTMLCanvasElement | null> {
  const address = URL.createObjectURL(file);
  const film = hiddenVideo(address);
  try {
    if (!(await videoEvent(film, 'loadeddata', FIRST_DATA_MS))) return null;
    const length = Number.isFinite(film.duration) ? film.duration : UNKNOWN_LENGTH;
    await seekVideo(film, Math.min(1, length / 3), SEEK_MS);
    return covered(film);
  } finally {
    releaseVideo(film);
    URL.revokeObjectURL(address);
  }
}

/** What a file shows; `null` when that can't be seen. */
export async function fileThumbPicture(file: File): Promise<HTMLCanvasElement | null> {
  return (isPicture(file) ? ofPhoto(file) : ofFilm(file)).catch(() => null);
}

export function loadPicture(address: string): Promise<HTMLImageElement | null> {
  const picture = new Image();
  picture.src = address;
  return picture.decode().then(
    () => picture,
    () => null,
  );
}
