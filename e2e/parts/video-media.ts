/** Runs in the page: reads files as the video editor does and tells what comes out. */
import { openFrames } from '../../src/video/core/media/frame-source';
import { readMedia } from '../../src/video/core/media/import-media';
import { MP4 } from '../../src/video/core/media/mp4';
import { soundBetween } from '../../src/video/core/media/sound-range';
import { decodeVideo } from '../../src/video/core/media/table-packets';
import type { TimelineClip } from '../../src/video/core/types';
import { VX } from '../../src/video/core/vx';

export { decodeVideo, MP4, openFrames, readMedia, soundBetween };

const BANDS = 12;

/** The number that a picture of a numbered video shows; see `kit/numbered.ts`. */
function numberIn(picture: CanvasImageSource): number {
  const canvas = new OffscreenCanvas(8 * BANDS, 2);
  const surface = canvas.getContext('2d')!;
  surface.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const { data } = surface.getImageData(0, 0, canvas.width, 1);
  let number = 0;
  for (let bit = 0; bit < BANDS; bit++) if (data[4 * (8 * bit + 4)] > 128) number += 1 << bit;
  return number;
}

async function fetchFile(url: string): Promise<File> {
  return new File([await (await fetch(url)).blob()], url.split('/').at(-1) ?? '');
}

/** The frames that a clip of this file shows at these source times. */
export async function framesAt(
  url: string,
  times: number[],
  look: Partial<TimelineClip> = {},
): Promise<number[]> {
  const media = await readMedia(await fetchFile(url), 1);
  const clip = { mediaId: 1, in: 0, out: media.duration, ...look } as TimelineClip;
  const source = await openFrames(clip, { ...VX, media: new Map([[1, media]]) });
  if (!source) return [];
  const numbers: number[] = [];
  for (const t of times) {
    const frame = await source.at(t);
    numbers.push(frame ? numberIn(frame.img) : -1);
  }
  source.close();
  return numbers;
}

export async function soundOf(
  url: string,
  from: number,
  to: number,
): Promise<{ ch: number[][]; sr: number } | null> {
  const media = await readMedia(await fetchFile(url), 1);
  const sound = await soundBetween(media, from, to);
  return sound && { ch: sound.ch.map((channel) => [...channel]), sr: sound.sr };
}
