/** The same steps for many photos: each becomes a file, and all of them one ZIP. */
import { loadCutout } from '../../../models';
import {
  cleanFileName,
  decodeSmallJpeg,
  isCancel,
  namedFiles,
  saveBlob,
  showToast,
  textDirection,
  withProgress,
  yieldToEventLoop,
  type ZipEntry,
  zipMany,
} from '../../../shell';
import {
  addBitmap,
  coveringPart,
  DEFAULT_ADJ,
  type DesignLayer,
  type Drawable,
  decodeToCanvas,
  dropBitmap,
  encodePicture,
  holdDesign,
  IM,
  imAdjusted,
  imExportCanvas,
  imSubjectMask,
  keepMaskInBox,
  layWhiteUnder,
  loadDesignFont,
  newCanvas,
  PHOTO_LOOKS,
  type PhotoAdjust,
  type PixelLayer,
  prepareAdjusted,
} from '../../core';
import { isRawFile, rawAsPicture } from '../raw/install';

const FORMATS = { jpg: 'image/jpeg', png: 'image/png', webp: 'image/webp' } as const;

export interface BatchOptions {
  /** Longest side in pixels; 0 leaves the size. */
  rs: number;
  /** Auto-enhance. */
  en: boolean;
  /** A place in `PHOTO_LOOKS`. */
  lk: number | null;
  /** Removes the background. */
  bg: boolean;
  /** The watermark; empty for none. */
  wm: string;
  /** Puts each photo into the open design. */
  tp: boolean;
  fmt: keyof typeof FORMATS;
}

const ENHANCED: PhotoAdjust = { con: 8, vib: 15, sh: 10 };
const QUALITY = 0.9;
/** Photos worked on at a time. Each takes as much memory as its pixels. */
const LANES = 3;

type Canvas = HTMLCanvasElement;

const contextOf = (canvas: Canvas) => canvas.getContext('2d')!;

/** The first place for a photo on a page, which each photo takes in turn. */
export function photoPlace(page: Pick<Drawable, 'layers'> | null): DesignLayer | undefined {
  return page?.layers.find(({ type }) => type === 'frame' || type === 'image');
}

/** What sliders and looks make of it all: auto-enhance wins where both say something. */
export function batchAdjust({ en, lk }: Pick<BatchOptions, 'en' | 'lk'>): PhotoAdjust | null {
  const look = lk === null ? undefined : PHOTO_LOOKS[lk]?.[1];
  return look || en ? { ...DEFAULT_ADJ, ...look, ...(en ? ENHANCED : {}) } : null;
}

function drawn(picture: CanvasImageSource, width: number, height: number): Canvas {
  const canvas = newCanvas(width, height);
  const context = contextOf(canvas);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}

/** No longer than that; never larger than it was. */
function shrink(picture: Canvas, longest: number): Canvas {
  const factor = longest / Math.max(picture.width, picture.height);
  if (!longest || factor >= 1) return picture;
  const small = drawn(picture, picture.width * factor, picture.height * factor);
  // Freed now, not when garbage is collected.
  picture.width = 0;
  return small;
}

/** Of the pixels that are left, so many must be decoded that the photo stays as sharp as from all of them. */
const SHARP = 1.3;

async function decodeAndShrink(file: File, longest: number): Promise<Canvas> {
  const factor = (width: number, height: number) => longest / Math.max(width, height);
  const photo = longest ? await decodeSmallJpeg(file, (...size) => SHARP * factor(...size)) : null;
  if (!photo) return shrink(await decodeToCanvas(file), longest);
  const { picture, width, height } = photo;
  const scale = Math.min(1, factor(width, height));
  try {
    return drawn(picture, width * scale, height * scale);
  } finally {
    picture.close();
  }
}

async function adjusted(picture: Canvas, adj: PhotoAdjust): Promise<Canvas> {
  const id = addBitmap(picture);
  try {
    await prepareAdjusted(id, adj);
    return imAdjusted(id, adj)!;
  } finally {
    dropBitmap(id);
  }
}

async function cutOut(picture: Canvas): Promise<Canvas> {
  const mask = await imSubjectMask(picture);
  const result = newCanvas(picture.width, picture.height);
  const context = contextOf(result);
  context.drawImage(picture, 0, 0);
  context.globalCompositeOperation = 'destination-in';
  context.drawImage(mask, 0, 0, result.width, result.height);
  return result;
}

/** The page with this photo in the place of its first one. */
async function placed(picture: Canvas, page: Drawable): Promise<Canvas> {
  const place = photoPlace(page)!;
  const src = addBitmap(picture);
  const crop = coveringPart(picture, place);
  const photo = { ...place, type: 'image', src, crop, adj: { ...DEFAULT_ADJ } } as PixelLayer;
  // A mask that follows the edges of the old photo cuts out nothing that this one has.
  if (photo.maskRaw) photo.mask = null;
  keepMaskInBox(photo, ('crop' in place && place.crop) || undefined);
  const layers = page.layers.map((layer) => (layer === place ? photo : layer));
  try {
    return await imExportCanvas({ ...page, layers });
  } finally {
    dropBitmap(src);
    if (photo.mask && photo.mask !== place.mask) dropBitmap(photo.mask);
  }
}

function watermark(picture: Canvas, text: string): void {
  const { width, height } = picture;
  const size = Math.max(12, Math.round(0.035 * Math.min(width, height)));
  const context = contextOf(picture);
  context.resetTransform();
  context.globalCompositeOperation = 'source-over';
  context.font = `600 ${size}px Inter, sans-serif`;
  context.textAlign = 'right';
  context.direction = textDirection(text);
  context.textBaseline = 'bottom';
  context.fillStyle = 'rgba(255,255,255,0.75)';
  context.shadowColor = 'rgba(0,0,0,0.5)';
  context.shadowBlur = 0.3 * size;
  context.fillText(text, width - size, height - 0.8 * size, width - 2 * size);
}

async function editPhoto(
  file: File,
  options: BatchOptions,
  page: Drawable | null,
  signal: AbortSignal,
): Promise<Blob> {
  const { rs, bg, wm, fmt } = options;
  const adj = batchAdjust(options);
  const photo = isRawFile(file) ? await rawAsPicture(file, signal) : file;
  // Made small before all other steps, which then have less to do. A design needs the pixels that it shows larger.
  let picture = await (page ? decodeToCanvas(photo) : decodeAndShrink(photo, rs));
  if (adj) picture = await adjusted(picture, adj);
  if (bg) picture = await cutOut(picture);
  if (page) picture = shrink(await placed(picture, page), rs);
  if (wm) watermark(picture, wm);
  if (fmt === 'jpg') layWhiteUnder(picture);
  const made = await encodePicture(picture, FORMATS[fmt], QUALITY, signal);
  picture.width = 0;
  return made;
}

const photos = (count: number) => `${count} photo${count === 1 ? '' : 's'}`;

interface Outcome {
  /** By the place of their file; those that were skipped leave gaps. */
  readonly made: (ZipEntry & { data: Blob })[];
  readonly skipped: string[];
}

async function editAll(
  files: readonly File[],
  options: BatchOptions,
  page: Drawable | null,
  { made, skipped }: Outcome,
): Promise<void> {
  await withProgress(`Editing ${photos(files.length)}`, async (dialog, signal) => {
    if (options.wm) await loadDesignFont('Inter');
    if (options.bg) {
      dialog.set(0, 'Loading the AI model (about 180 MB, one time)…');
      await loadCutout({ signal, onProgress: (share) => dialog.set(share) });
    }
    let [next, finished] = [0, 0];
    const work = async () => {
      while (next < files.length && !signal.aborted) {
        const index = next++;
        const file = files[index]!;
        dialog.set(finished / files.length, `${index + 1} of ${files.length}: ${file.name}`);
        await yieldToEventLoop();
        try {
          const data = await editPhoto(file, options, page, signal);
          const name = cleanFileName(file.name.replace(/\.[^.]*$/, '')) || 'Photo';
          made[index] = { name: `${name}.${options.fmt}`, data };
        } catch (error) {
          if (signal.aborted) return;
          console.warn(`${file.name} was left out:`, error);
          skipped.push(file.name);
        }
        finished++;
        dialog.set(finished / files.length);
      }
    };
    await Promise.all(Array.from({ length: LANES }, work));
  });
}

/** Edits the files and saves what comes of them. What is done when somebody cancels is saved too. */
export async function imBatchRun(files: readonly File[], options: BatchOptions): Promise<void> {
  const { doc } = IM;
  const page = options.tp && doc && photoPlace(doc) ? structuredClone(doc) : null;
  const outcome: Outcome = { made: [], skipped: [] };
  // Whoever else edits the design may go on with it.
  const letGo = page && holdDesign(page);
  try {
    await editAll(files, options, page, outcome);
  } catch (error) {
    if (!isCancel(error)) {
      showToast("Couldn't load the background remover. Check your connection and try again.", 'warn');
      return;
    }
  } finally {
    letGo?.();
  }
  const left = outcome.skipped.length > 0 && namedFiles(outcome.skipped);
  const done = outcome.made.filter(Boolean);
  const [first] = done;
  if (!first) {
    if (left) showToast(`${left} could not be opened.`, 'warn');
    return;
  }
  const isSaved =
    done.length === 1
      ? await saveBlob(first.name, first.data)
      : await saveBlob('Edited photos.zip', await zipMany(done));
  if (!isSaved) return;
  showToast(`Done. ${photos(done.length)} edited.${left ? ` Skipped ${left}.` : ''}`, left ? 'warn' : '');
}
