/** Runs in the page: the pixels of strokes, without the editor around them. */
import { decodeToCanvas, imDraw } from '../../src/image/core/operations';
import { addBitmap, bitmapReady, paintBitmap, storedBitmap } from '../../src/image/core/pixels/bitmaps';
import { decodePicture } from '../../src/image/core/store/decode-picture';

imDraw.provide(() => {});
decodeToCanvas.provide(decodePicture);

/** Some pixels of a bitmap, as a text. */
async function look(id: string): Promise<string> {
  await bitmapReady(id);
  const context = storedBitmap(id)!.cv.getContext('2d')!;
  return [5, 150, 290, 580].map((x) => context.getImageData(x, x / 2, 1, 1).data.join()).join(' ');
}

/** Paints strokes over each other, and answers how each of them looked right after it and how it looks later. */
export async function paint(waitsInFiles: boolean): Promise<{ then: string[]; later: string[]; kept: string }> {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: 600, height: 400 });
  const ids = [addBitmap(canvas)];
  const then = [await look(ids[0]!)];
  for (const [i, x] of [0, 140, 280, 0, 560].entries()) {
    const painting = paintBitmap(ids.at(-1)!)!;
    painting.draw({ x, y: x / 2 - 5, w: 30, h: 30 }, (context) => {
      context.fillStyle = `rgba(${40 * i}, 99, 7, 0.6)`;
      // What lies beyond the box must stay as it is.
      context.fillRect(0, 0, 600, 400);
    });
    painting.end();
    ids.push(painting.id);
    then.push(await look(painting.id));
  }
  const bitmaps = ids.map((id) => storedBitmap(id)!);
  if (waitsInFiles) for (const bitmap of bitmaps) await bitmap.covered?.putAway();
  // Back to the first, and forth again; then all of them at once.
  const settle = async (i: number) => {
    await bitmaps[i]!.load();
    bitmaps[i]!.settle(() => false);
    return look(ids[i]!);
  };
  const kept = [await settle(0), await settle(3), await settle(1), await settle(5)].join('|');
  const later: string[] = [];
  for (const id of ids) later.push(await look(id));
  return { then, later, kept: kept === [0, 3, 1, 5].map((i) => then[i]).join('|') ? 'same' : kept };
}
