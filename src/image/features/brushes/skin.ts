/** "Smooth skin": finds the faces of a photo and smooths them, all on this device. */
import { type FaceDetector, faceFinder } from '../../../models';
import { Failure, failureCode, isCancel, isUnreachable, jobWorker, showToast } from '../../../shell';
import {
  type Box,
  type DesignLayer,
  editDesign,
  isPixelLayer,
  newCanvas,
  type PhotoAiTool,
  paintLayer,
  toastWithUndo,
  turned,
  turnedBox,
  turnsOf,
  workOnPhoto,
} from '../../core';
import { skinJobs } from './skin-jobs';
import { areaAround } from './smooth-skin';

/**
 * Typed by the same object that `smoothed` falls back on, so the job's name and arguments are the
 * same on both ways.
 */
const worker = jobWorker<typeof skinJobs>(
  () => new Worker(new URL('./skin-worker.ts', import.meta.url), { type: 'module' }),
);

/** The finder sees no more. */
const MOST_SEEN = 512;

/** Closely looked at, much else looks like a face: only those count that it is so sure of. */
const SURE = 0.7;

/** The parts of a picture that are looked at: all of it, or, for faces that are small in it, closer ones. */
type Part = readonly [x: number, y: number, size: number];
/**
 * Place and size are shares of the picture's width and height, so one list fits pictures of any
 * shape.
 */
const WHOLE: readonly Part[] = [[0, 0, 1]];
/**
 * Nine parts of half the size that overlap by half: a face cut by the rim of one, at 0.5, lies
 * whole in the part from 0.25 to 0.75.
 */
const CLOSER = [0, 0.25, 0.5].flatMap((y) => [0, 0.25, 0.5].map((x): Part => [x, y, 0.5]));

/**
 * Only the middle of the first box counts, not its corners, so swapping the two boxes can change
 * the answer.
 */
function isWithin({ x, y, w, h }: Box, other: Box): boolean {
  const [cx, cy] = [x + w / 2, y + h / 2];
  return cx > other.x && cx < other.x + other.w && cy > other.y && cy < other.y + other.h;
}

/**
 * Answers boxes in pixels of the whole picture, whichever part a face was found in.
 */
function facesIn(finder: FaceDetector, picture: HTMLCanvasElement, parts: readonly Part[]): Box[] {
  const { width, height } = picture;
  const faces: Box[] = [];
  for (const [x, y, size] of parts) {
    // Never enlarges. A picture of 4000 by 3000 is seen whole at 512 / 4000 = 0.128, but a half of
    // it at 512 / 2000 = 0.256, which shows its faces twice as large.
    const zoom = Math.min(1, MOST_SEEN / (size * Math.max(width, height)));
    const part = newCanvas(size * width * zoom, size * height * zoom);
    const context = part.getContext('2d', { willReadFrequently: true })!;
    context.imageSmoothingQuality = 'high';
    context.drawImage(picture, -x * width * zoom, -y * height * zoom, width * zoom, height * zoom);
    for (const { boundingBox: box, categories } of finder.detect(part).detections) {
      // Only closer parts need the high score; there, a face without any score counts as 0 and is
      // dropped.
      if (!box || (size < 1 && (categories[0]?.score ?? 0) < SURE)) continue;
      // Back from the part to the picture: with a zoom of 0.256, a box at 128 in the part that
      // begins at 2000 lies at 2000 + 128 / 0.256 = 2500.
      const face = {
        x: x * width + box.originX / zoom,
        y: y * height + box.originY / zoom,
        w: box.width / zoom,
        h: box.height / zoom,
      };
      // Overlapping parts find the same face more than once; the first box found stays.
      if (!faces.some((other) => isWithin(face, other))) faces.push(face);
    }
  }
  return faces;
}

/** A part of a picture, smoothed. */
interface Smooth {
  readonly area: Box;
  readonly picture: HTMLCanvasElement | ImageBitmap;
}

/**
 * What was there has to be cleared first, or half-transparent pixels would be laid over the old
 * ones and come out more opaque. The area is in the coordinates of the context.
 */
function putBack(context: CanvasRenderingContext2D, { area: { x, y, w, h }, picture }: Smooth): void {
  context.clearRect(x, y, w, h);
  context.drawImage(picture, x, y);
}

/** Cheek to cheek, a face has a share in what was smoothed for those before it. */
async function smoothed(
  picture: HTMLCanvasElement,
  face: Box,
  area: Box,
  before: readonly Smooth[],
  signal: AbortSignal,
): Promise<ImageBitmap> {
  const canvas = newCanvas(area.w, area.h);
  const context = canvas.getContext('2d')!;
  // From here on, the coordinates are those of the whole picture, which `putBack` needs, too.
  context.translate(-area.x, -area.y);
  context.drawImage(picture, 0, 0);
  // In the order they were smoothed, as a later one already holds its share of those before it.
  for (const other of before) putBack(context, other);
  // Makes a new bitmap on each call: the first is handed over to the worker and can't be used here
  // again.
  const input = async () => ({
    part: await createImageBitmap(canvas),
    face: { ...face, x: face.x - area.x, y: face.y - area.y },
  });
  const given = await input();
  try {
    return await worker.run('smooth', given, { transfer: [given.part], signal });
  } catch (error) {
    // Only when the worker itself fails is the same job done on this thread; other errors, such as
    // a cancelled run, go on to the caller.
    if (failureCode(error) !== 'worker') throw error;
    return skinJobs.smooth(await input());
  }
}

export async function imRetouchFace(layer: DesignLayer | undefined): Promise<void> {
  if (!isPixelLayer(layer)) {
    showToast('Select a photo first.');
    return;
  }
  // Faces are looked for in the upright picture, and the results are turned back by as much, since
  // the layer's pixels are painted as they are stored.
  const turns = turnsOf(layer);
  try {
    const found = await workOnPhoto(layer, 'Smoothing the skin', async ({ cv }, dialog, signal) => {
      dialog.set(0.1, 'Looking for faces…');
      // Whatever keeps the finder from loading becomes a network failure, with the first error
      // kept as its cause.
      const finder = await faceFinder().catch((cause) => {
        throw new Failure('network', { cause });
      });
      const upright = turned(cv, turns);
      const large = facesIn(finder, upright, WHOLE);
      // The nine closer looks happen only when the picture as a whole shows no face.
      const faces = large.length > 0 ? large : facesIn(finder, upright, CLOSER);
      const parts: Smooth[] = [];
      for (const face of faces) {
        // Looking takes the bar to 0.3 and the faces share the rest: with two of them it stands at
        // 0.3, then at 0.65.
        dialog.set(0.3 + (0.7 * parts.length) / faces.length, 'Smoothing…');
        const area = areaAround(face, upright.width, upright.height);
        // One after the other, not at once, because each face is given the parts finished before
        // it.
        parts.push({ area, picture: await smoothed(upright, face, area, parts, signal) });
      }
      return parts.map(({ area, picture }) => ({
        area: turnedBox(area, upright, -turns),
        picture: turned(picture, -turns),
      }));
    });
    if (!found) return;
    const { photo, result } = found;
    if (result.length === 0) {
      showToast("Couldn't find a face in this photo.");
      return;
    }
    // The design changes only here, after all faces are done, so a run that fails or is cancelled
    // leaves the photo as it was.
    const isDone = editDesign(() => {
      const painting = paintLayer(photo);
      for (const part of result) {
        painting?.drawPixels(part.area, (context) => putBack(context, part));
        // Frees the bitmap's memory, but only after it is drawn, as a closed bitmap can't be
        // drawn.
        if (part.picture instanceof ImageBitmap) part.picture.close();
      }
      painting?.end();
      // Without a painting nothing was drawn, and then no toast offers to undo it.
      return painting !== null;
    });
    if (isDone) toastWithUndo('Skin smoothed.');
  } catch (error) {
    if (isCancel(error)) return;
    const isMissing = isUnreachable(error);
    showToast(
      isMissing
        ? "Couldn't load the face finder. Check your connection and try again."
        : "Couldn't smooth the skin in this photo.",
      'warn',
    );
  }
}

export const SKIN_TOOL: PhotoAiTool = { id: 'face', order: 1000, label: 'Smooth skin', run: imRetouchFace };
