/** Files that a design can be saved as: pictures, and PDF. */
import { Failure, isCancel, zipMany } from '../../../shell';
import { DESIGN_SIZES } from '../content/sizes';
import { pagesOf } from '../pages/pages';
import { encodeAway, encodeHere } from '../pixels/away';
import { newCanvas } from '../pixels/canvas';
import type { PictureType } from '../pixels/jobs';
import { imExportCanvas, imRender, scaledCanvas } from '../render/document';
import { IMB } from '../state';
import type { DesignExportFormat, ExportChoices } from '../tables/files';
import type { DesignDocument } from '../types';
import { imPdfPages, type PdfPage } from './pdf';

type Make = DesignExportFormat['make'];
type Tools = Parameters<Make>[3];

interface PageFile {
  readonly index: number;
  readonly file: Blob;
  readonly width: number;
  readonly height: number;
}

/** White wherever one could see through the picture. */
export function layWhiteUnder(canvas: HTMLCanvasElement): void {
  const context = canvas.getContext('2d')!;
  context.resetTransform();
  context.globalCompositeOperation = 'destination-over';
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
}

/** The file of a picture. Fails when the browser can't write that type. */
export async function encodePicture(
  canvas: HTMLCanvasElement,
  type: PictureType,
  quality: number,
  signal: AbortSignal,
): Promise<Blob> {
  const file = await encodeAway(canvas, type, quality, signal).catch((error: unknown) => {
    if (isCancel(error)) throw error;
    return encodeHere(canvas, type, quality);
  });
  // A browser that doesn't know the type writes another one.
  if (file.type !== type) throw new Failure('encode');
  return file;
}

/** One after the other: each takes as much memory as its pixels. */
async function makePages(
  doc: DesignDocument,
  type: PictureType,
  { pages, scale, quality, transparent }: ExportChoices,
  { progress, signal }: Tools,
): Promise<PageFile[]> {
  const all = pagesOf(doc);
  const files: PageFile[] = [];
  for (const index of pages) {
    progress(files.length / pages.length);
    const canvas = await imExportCanvas(all[index]!, scale, transparent);
    signal.throwIfAborted();
    const { width, height } = canvas;
    if (!transparent) layWhiteUnder(canvas);
    files.push({ index, file: await encodePicture(canvas, type, quality, signal), width, height });
    // Freed now, not when garbage is collected.
    canvas.width = 0;
  }
  return files;
}

/** One picture, or a ZIP file with one for each page. */
function pictures(type: PictureType, ending: string): Make {
  return async (doc, name, choices, tools) => {
    const files = await makePages(doc, type, choices, tools);
    const isOnly = pagesOf(doc).length === 1;
    const entries = files.map(({ index, file }) => ({
      name: isOnly ? `${name}.${ending}` : `${name} ${index + 1}.${ending}`,
      data: file,
    }));
    const [first] = entries;
    if (entries.length === 1) return { name: first!.name, blob: first!.data };
    return { name: `${name}.zip`, blob: await zipMany(entries) };
  };
}

const PRINT_DPI = 300;
const SCREEN_DPI = 96;
const POINTS = 72;
const PRINT_SIDE = 1700;
const PRINT_SHAPE = 1.3;
const PDF_QUALITY = 0.95;

/** Cards and invitations are smaller than other paper. */
const PRINT_SIZES = new Set(
  DESIGN_SIZES.flatMap(([, w, h, group]) => (group === 'Print' ? [`${w}×${h}`, `${h}×${w}`] : [])),
);

/** Large enough for paper, and no square: most likely it will be printed. */
export function isForPrint({ w, h }: Pick<DesignDocument, 'w' | 'h'>): boolean {
  return (
    PRINT_SIZES.has(`${w}×${h}`) ||
    (Math.min(w, h) >= PRINT_SIDE && Math.max(w, h) > PRINT_SHAPE * Math.min(w, h))
  );
}

/** Photos that were opened to be edited are as large, but go on as pictures. */
const isPhoto = ({ bg, layers }: DesignDocument) => !bg && layers[0]?.type === 'image';

const SEEN_SIDE = 256;
const NEARLY_SOLID = 250;

/** Whether a file without transparency shows all pages as they are. */
function isSolid(doc: DesignDocument): boolean {
  return pagesOf(doc).every((page) => {
    const canvas = scaledCanvas(page, Math.min(1, SEEN_SIDE / Math.max(page.w, page.h)));
    const context = canvas.getContext('2d', { willReadFrequently: true })!;
    imRender(context, page, { scale: canvas.width / page.w });
    const { data } = context.getImageData(0, 0, canvas.width, canvas.height);
    return data.every((value, i) => i % 4 !== 3 || value >= NEARLY_SOLID);
  });
}

/** Bytes of a PNG file. Screenshots and drawings need less, and stay as sharp as they came. */
const PHOTO_PER_PIXEL = 0.5;

/** Photos of cameras would become many times as large in any other format. */
function isFromCamera(doc: DesignDocument): boolean {
  const [photo] = doc.layers;
  const bitmap = isPhoto(doc) && photo?.type === 'image' && IMB.get(photo.src);
  if (!bitmap) return false;
  const { blob, w, h } = bitmap;
  return (blob?.type !== 'image/png' || blob.size > PHOTO_PER_PIXEL * w * h) && isSolid(doc);
}

/** Designs of several pages are as likely to be printed when they are square. */
function dotsPerInch(doc: DesignDocument): number {
  const isPrinted = isForPrint(doc) || (pagesOf(doc).length > 1 && Math.min(doc.w, doc.h) >= PRINT_SIDE);
  return isPrinted ? PRINT_DPI : SCREEN_DPI;
}

const makePdf: Make = async (doc, name, choices, tools) => {
  const files = await makePages(doc, 'image/jpeg', { ...choices, quality: PDF_QUALITY }, tools);
  const points = (side: number) => Math.round((side * POINTS) / dotsPerInch(doc));
  const [pw, ph] = [points(doc.w), points(doc.h)];
  const pages = files.map(({ file, width, height }): PdfPage => ({ jpg: file, iw: width, ih: height, pw, ph }));
  return { name: `${name}.pdf`, blob: imPdfPages(pages) };
};

let isWebpWritten: boolean | undefined;
export function writesWebp(): boolean {
  isWebpWritten ??= newCanvas(1, 1).toDataURL('image/webp').startsWith('data:image/webp');
  return isWebpWritten;
}

export const FORMATS: readonly DesignExportFormat[] = [
  {
    id: 'png',
    order: 100,
    label: () => 'PNG (best quality)',
    fields: ['pages', 'scale', 'transparent'],
    first: () => true,
    shared: () => true,
    make: pictures('image/png', 'png'),
  },
  {
    id: 'jpg',
    order: 200,
    label: () => 'JPG (smaller file)',
    fields: ['pages', 'scale', 'quality'],
    mostSide: 65_500,
    first: isFromCamera,
    make: pictures('image/jpeg', 'jpg'),
  },
  {
    id: 'webp',
    order: 300,
    label: () => 'WebP (smallest)',
    shown: writesWebp,
    fields: ['pages', 'scale', 'quality', 'transparent'],
    mostSide: 16_383,
    make: pictures('image/webp', 'webp'),
  },
  {
    id: 'pdf',
    order: 400,
    label: (doc) => (isForPrint(doc) ? 'PDF (for print)' : 'PDF'),
    fields: ['pages', 'scale'],
    mostSide: 65_500,
    first: (doc) => isForPrint(doc) && !isPhoto(doc),
    info: (doc) => (dotsPerInch(doc) === PRINT_DPI ? `sized for printing at ${PRINT_DPI} dpi` : ''),
    make: makePdf,
  },
];
