/** "Smooth skin": finds the faces of a photo and smooths them, all on this device. */
import { type FaceDetector, faceFinder } from '../../../models';
import { Failure, failureCode, isCancel, isUnreachable, jobWorker, showToast } from '../../../shell';
import {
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
import { type Area, areaAround } from './smooth-skin';

const worker = jobWorker<typeof skinJobs>(
  () => new Worker(new URL('./skin-worker.ts', import.meta.url), { type: 'module' }),
);

/** The finder sees no more. */
const MOST_SEEN = 512;

/** Closely looked at, much else looks like a face: only those count that it is so sure of. */
const SURE = 0.7;

/** The parts of a picture that are looked at: all of it, or, for faces that are small in it, closer ones. */
const WHOLE = [[0, 0, 1]] as const;
const CLOSER = [0, 0.25, 0.5].flatMap((y) => [0, 0.25, 0.5].map((x) => [x, y, 0.5] as const));

function isWithin({ x, y, w, h }: Area, other: Area): boolean {
  const [cx, cy] = [x + w / 2, y + h / 2];
  return cx > other.x && cx < other.x + other.w && cy > other.y && cy < other.y + other.h;
}

function facesIn(
  finder: FaceDetector,
  picture: HTMLCanvasElement,
  parts: readonly (readonly number[])[],
): Area[] {
  const { width, height } = picture;
  const faces: Area[] = [];
  for (const [x, y, size] of parts as readonly [number, number, number][]) {
    const zoom = Math.min(1, MOST_SEEN / (size * Math.max(width, height)));
    const part = newCanvas(size * width * zoom, size * height * zoom);
    const context = part.getContext('2d', { willReadFrequently: true })!;
    context.imageSmoothingQuality = 'high';
    context.drawImage(picture, -x * width * zoom, -y * height * zoom, width * zoom, height * zoom);
    for (const { boundingBox: box, categories } of finder.detect(part).detections) {
      if (!box || (size < 1 && (categories[0]?.score ?? 0) < SURE)) continue;
      const face = {
        x: x * width + box.originX / zoom,
        y: y * height + box.originY / zoom,
        w: box.width / zoom,
        h: box.height / zoom,
      };
      if (!faces.some((other) => isWithin(face, other))) faces.push(face);
    }
  }
  return faces;
}

async function smoothed(picture: HTMLCanvasElement, face: Area, area: Area, signal: AbortSignal) {
  const input = async () => ({
    part: await createImageBitmap(picture, area.x, area.y, area.w, area.h),
    face: { ...face, x: face.x - area.x, y: face.y - area.y },
  });
  const given = await input();
  try {
    return await worker.run('smooth', given, { transfer: [given.part], signal });
  } catch (error) {
    if (failureCode(error) !== 'worker') throw error;
    return skinJobs.smooth(await input());
  }
}

export async function imRetouchFace(layer: DesignLayer | undefined): Promise<void> {
  if (!isPixelLayer(layer)) {
    showToast('Select a photo first.');
    return;
  }
  const turns = turnsOf(layer);
  try {
    const found = await workOnPhoto(layer, 'Smoothing the skin', async ({ cv }, dialog, signal) => {
      dialog.set(0.1, 'Looking for faces…');
      const finder = await faceFinder().catch((cause) => {
        throw new Failure('network', { cause });
      });
      const upright = turned(cv, turns);
      const large = facesIn(finder, upright, WHOLE);
      const faces = large.length > 0 ? large : facesIn(finder, upright, CLOSER);
      const parts: { area: Area; smooth: HTMLCanvasElement | ImageBitmap }[] = [];
      for (const face of faces) {
        dialog.set(0.3 + (0.7 * parts.length) / faces.length, 'Smoothing…');
        const area = areaAround(face, upright.width, upright.height);
        const smooth = await smoothed(upright, face, area, signal);
        parts.push({ area: turnedBox(area, upright, -turns), smooth: turned(smooth, -turns) });
      }
      return parts;
    });
    if (!found) return;
    const { photo, result } = found;
    if (result.length === 0) {
      showToast("Couldn't find a face in this photo.");
      return;
    }
    editDesign(() => {
      const painting = paintLayer(photo);
      for (const { area, smooth } of result) {
        painting?.drawPixels(area, (context) => {
          context.clearRect(area.x, area.y, area.w, area.h);
          context.drawImage(smooth, area.x, area.y);
        });
        if (smooth instanceof ImageBitmap) smooth.close();
      }
      painting?.end();
      return painting !== null;
    });
    toastWithUndo('Skin smoothed.');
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
