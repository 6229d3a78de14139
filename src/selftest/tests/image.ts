/** A photo in the image editor, in a design of its own. */

import {
  type DesignDocument,
  editDesign,
  encodePicture,
  IM,
  imAddText,
  imExportCanvas,
  imOpenFiles,
  imStartDoc,
  type PixelLayer,
} from '../../image/core';
import { arrive } from '../../shell';
import { kilobytes } from '../files';
import { testPngFile } from '../material';
import { happens } from '../patience';
import type { TestAnswer } from '../timed-test';

const [WIDTH, HEIGHT] = [800, 600];

async function pixelsOf(design: DesignDocument): Promise<[canvas: HTMLCanvasElement, data: Uint8ClampedArray]> {
  const canvas = await imExportCanvas(design, 0.5);
  return [canvas, canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height).data];
}

export async function testImageEditor(signal: AbortSignal): Promise<TestAnswer> {
  await arrive('image');
  signal.throwIfAborted();
  // Remembered to tell later whether the photo has come into another design than the one open now.
  const before = IM.pid;
  // With a design open, a new one is started first, and the test gives up if that fails. With none
  // open there is nothing to keep.
  if (IM.doc && !(await imStartDoc(WIDTH, HEIGHT, 'Self test'))) {
    throw new Error('the open design could not be kept, so it stays');
  }
  signal.throwIfAborted();
  await imOpenFiles([await testPngFile(WIDTH, HEIGHT, 'photo.png')]);
  // Both must hold: another design than before, and an image as its lowest entry in `layers`. The
  // wait is 30 looks 200 ms apart, about 6 seconds, and one last look.
  const isOpen = () => IM.pid !== before && IM.doc?.layers[0]?.type === 'image';
  if (!(await happens(isOpen, 30, 200))) throw new Error('the photo did not open');
  const { pid } = IM;
  // Asked again after waiting, since the user may have opened another design meanwhile, or the
  // time may be up. Without it the edits could land in the user's work.
  const own = () => {
    signal.throwIfAborted();
    if (!IM.doc || IM.pid !== pid) throw new Error("the self-test's own design is not open");
    return IM.doc;
  };

  const [, plain] = await pixelsOf(own());
  // Called for its check alone: exporting took time, and the edit below changes whatever is open.
  own();
  editDesign(({ layers }) => {
    const photo = layers.find((layer): layer is PixelLayer => layer.type === 'image');
    if (photo) photo.adj = { ...photo.adj, blur: 60, sat: 40 };
  });
  imAddText({ text: 'Self test' });
  const [canvas, changed] = await pixelsOf(own());
  // A pixel has four bytes, so a step of 16 is four pixels: 1,600 bytes give 100 looks. A
  // difference of up to 20 out of 255 doesn't count.
  let count = 0;
  // The red of every fourth pixel.
  for (let i = 0; i < plain.length; i += 16) if (Math.abs(plain[i]! - changed[i]!) > 20) count++;
  const png = await encodePicture(canvas, 'image/png', 1, signal);
  const jpg = await encodePicture(canvas, 'image/jpeg', 0.9, signal);
  const size = (file: Blob) => `${Math.floor(kilobytes(file))} KB`;
  // More than 50 changed samples are asked for, so that a few stray pixels don't pass as an edit.
  return {
    ok: count > 50,
    msg: `blur and text changed ${count} samples, PNG ${size(png)}, JPG ${size(jpg)}`,
  };
}
