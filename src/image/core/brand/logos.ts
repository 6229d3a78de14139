/** The user's logos, ready for any design. */
import * as v from 'valibot';
import { type ListEntry, recordFamily, Store, showToast } from '../../../shell';
import { centerBox, layerById } from '../document';
import { refreshAfterStep } from '../history/undo';
import { decodeToCanvas, imAddImageBlob, imAll, renderLeftPanel } from '../operations';
import { newCanvas } from '../pixels/canvas';
import { IM } from '../state';
import { isPictureFile, pictureName } from '../store/open-files';
import { keepBrandFile, tellBrandProblem } from './files';

/**
 * Length in pixels of a thumbnail's longer side.
 */
const THUMB = 96;
/** A new one is no larger than this part of the page. */
const MOST_OF_PAGE = 0.25;

export interface LogoEntry extends ListEntry {
  /** A small PNG as a data address. */
  thumb: string;
}

/**
 * An entry with a missing or odd name, date or thumbnail still counts, with an empty text or 0 in
 * its place; the id has no such fallback, since the file is looked up by it.
 */
const files = recordFamily<LogoEntry>({
  prefix: 'ilogo',
  idStart: 'o',
  newest: 'last',
  entry: v.looseObject({
    id: v.string(),
    name: v.fallback(v.string(), ''),
    updated: v.fallback(v.number(), 0),
    thumb: v.fallback(v.pipe(v.string(), v.startsWith('data:image/')), ''),
  }),
});

/**
 * Replaced as a whole by readLogoIndex, never changed in place, so the panel can draw from it
 * without waiting for the store.
 */
let logos: readonly LogoEntry[] = [];

/** As they were read last. */
export const knownLogos = () => logos;

export async function readLogoIndex(): Promise<readonly LogoEntry[]> {
  // A failed read leaves an empty list instead of rejecting, so the panel can still be drawn
  // afterwards.
  logos = await files.list().catch(() => []);
  return logos;
}

export async function showLogos(): Promise<void> {
  await readLogoIndex();
  renderLeftPanel();
}

/**
 * Scales by the longer side: 960 × 480 gets the factor 0.1 and becomes 96 × 48. A picture smaller
 * than that is enlarged.
 */
function thumbOf(picture: HTMLCanvasElement): string {
  const factor = THUMB / Math.max(picture.width, picture.height);
  const small = newCanvas(picture.width * factor, picture.height * factor);
  const context = small.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, small.width, small.height);
  return small.toDataURL('image/png');
}

export async function imUploadLogos(given: readonly File[]): Promise<void> {
  for (const file of given) {
    if (!isPictureFile(file)) continue;
    try {
      // Decoding comes before keeping, so a file that can't be read leaves no entry behind. The
      // file itself is kept unscaled; only the entry carries the small picture.
      const thumb = thumbOf(await decodeToCanvas(file));
      await keepBrandFile(files, file, { name: pictureName(file.name), thumb });
    } catch (error) {
      tellBrandProblem(file, error);
    }
  }
  await showLogos();
}

/** Into the selected frame, which keeps its place, else small into the middle of the page. */
export async function imAddLogo(id: string): Promise<void> {
  const file = await Store.get(files.key(id)).catch(() => null);
  if (!(file instanceof Blob) || !IM.doc) return;
  const entry = logos.find((logo) => logo.id === id);
  // Asked before the picture is added, because adding it may change both the selection and the
  // frame.
  const hasFrame = layerById(IM.sel[0])?.type === 'frame';
  // Null stands for a failure and brings the message; any other empty result ends quietly.
  const layer = await imAddImageBlob(file, entry?.name || 'Logo').catch(() => null);
  if (layer === null) showToast(`Couldn't read ${entry?.name || 'that logo'}.`, 'warn');
  // The page is asked for again, since the design may have been closed during the wait.
  if (!layer || hasFrame || !IM.doc) return;
  // Still part of the step that added it.
  const factor = Math.min(1, (Math.min(IM.doc.w, IM.doc.h) * MOST_OF_PAGE) / Math.max(layer.w, layer.h));
  // On a page of 1080 × 1920 a logo of 900 × 300 may be 270 long, so the factor is 0.3 and it
  // becomes 270 × 90. The factor never exceeds 1, so a small logo keeps its size.
  const [w, h] = [layer.w * factor, layer.h * factor];
  Object.assign(layer, { w, h, ...centerBox(w, h, IM.doc) });
  refreshAfterStep();
  imAll();
}

export async function removeLogo(id: string): Promise<void> {
  await files.remove(id);
  await showLogos();
}
