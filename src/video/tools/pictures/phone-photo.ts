/** Photos that browsers can't read, as phones and scanners write them: the image editor can. */
import { decodeToCanvas, encodePicture } from '../../../image/core';
import { loadView } from '../../../shell';

const QUALITY = 0.95;

/** Fails for what is no picture. */
export async function asJpeg(file: File): Promise<File> {
  await loadView('image');
  const canvas = await decodeToCanvas(file);
  const type = 'image/jpeg';
  const photo = await encodePicture(canvas, type, QUALITY, new AbortController().signal);
  return new File([photo], file.name.replace(/(\.\w+)?$/, '.jpg'), { type });
}
