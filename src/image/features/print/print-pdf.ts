/** PDF files for print shops: in their four inks, with bleed and crop marks. */
import {
  cleanFileName,
  Failure,
  fitsCanvas,
  isCancel,
  jobWorker,
  saveBlob,
  showToast,
  withBusy,
} from '../../../shell';
import {
  type DesignDocument,
  type Drawable,
  endOpenDesignGestures,
  imExportCanvas,
  imSyncPage,
  newCanvas,
  type PdfParts,
  pagesOf,
  pdfFile,
} from '../../core';
import type { inkJobs } from './inks';

export interface PrintOptions {
  dpi?: number;
  /** In millimetres. */
  bleed?: number;
  /** Crop marks. */
  marks?: boolean;
  /** Page indexes; all when absent. */
  pages?: readonly number[];
}

const POINTS = 72;
const MM = 25.4;
/** Around the bleed, for the marks. */
const MARGIN_MM = 10;
/** Between the bleed and the marks. */
const GAP_MM = 2;

const worker = jobWorker<typeof inkJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
);

/** Where all lies on the sheet, from the page's size in pixels. */
export function printSheet(w: number, h: number, { dpi = 300, bleed = 3, marks = true }: PrintOptions) {
  // Whole pixels, so that the bleed fits the canvas exactly: at 300 dpi, 3 mm is 35.43 and becomes
  // 35, and 10 mm becomes 118.
  const pixels = (mm: number) => Math.round((mm / MM) * dpi);
  const edge = pixels(bleed);
  const margin = marks ? pixels(MARGIN_MM) : 0;
  // Four decimals at most also keep JavaScript from writing tiny numbers with an exponent, which
  // PDF syntax doesn't allow.
  const points = (length: number) => Number(((length * POINTS) / dpi).toFixed(4));
  const list = (...lengths: number[]) => lengths.map(points).join(' ');
  // `inset` is the distance from the sheet's lower left corner, `beyond` what is added to the page
  // on each side. The bleed box starts at 118 pixels and is 2 × 35 wider than the page.
  const box = (inset: number, beyond: number) =>
    `[${list(inset, inset, inset + w + 2 * beyond, inset + h + 2 * beyond)}]`;
  const trim = margin + edge;

  const lines: string[] = [];
  // Both are distances from the page's corner. By default they are 24 + 35 = 59 and 59 + 94.4 =
  // 153.4, just past the 153 pixels that lie between page and sheet edge.
  const from = pixels(GAP_MM) + edge;
  const to = from + 0.8 * margin;
  // PDF counts y upwards, so the first corner is the lower left one. `dx` and `dy` point away from
  // the page, which keeps the marks out of the picture.
  for (const [x, y, dx, dy] of [
    [trim, trim, -1, -1],
    [trim + w, trim, 1, -1],
    [trim, trim + h, -1, 1],
    [trim + w, trim + h, 1, 1],
  ] as const) {
    lines.push(`${list(x, y + dy * from)} m ${list(x, y + dy * to)} l S`);
    lines.push(`${list(x + dx * from, y)} m ${list(x + dx * to, y)} l S`);
  }
  // In all four inks, so that each plate has them.
  const drawn = marks ? `q 1 1 1 1 K 0.25 w ${lines.join(' ')} Q` : '';
  // In `content`, `cm` stretches the picture's unit square over page and bleed. The first `q … Q`
  // ends that scaling before the marks are drawn, as their numbers are points already.
  return {
    edge,
    boxes: `/MediaBox ${box(0, trim)} /BleedBox ${box(margin, edge)} /TrimBox ${box(trim, 0)}`,
    content: `q ${points(w + 2 * edge)} 0 0 ${points(h + 2 * edge)} ${list(margin, margin)} cm /Im0 Do Q ${drawn}`,
  };
}

/** The page on white, its outermost pixels stretched over the bleed: a cut that is a little off shows no paper. */
async function withBleed(page: Drawable, edge: number): Promise<HTMLCanvasElement> {
  const { w, h } = page;
  // Checked with the bleed included and before the export, so a page that is too large fails
  // before any drawing.
  if (!fitsCanvas(w + 2 * edge, h + 2 * edge)) throw new Failure('too_large');
  const picture = await imExportCanvas(page);
  const canvas = newCanvas(w + 2 * edge, h + 2 * edge);
  const context = canvas.getContext('2d')!;
  // `toInks` ignores opacity, so see-through pixels need white beneath them or they would print as
  // ink.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, edge, edge);
  picture.width = 0;
  if (edge === 0) return canvas;
  // Smoothing would blend neighbouring pixels into the stretched strips.
  context.imageSmoothingEnabled = false;
  const { width } = canvas;
  // The sides come first and cover only the page's own rows. The top and bottom strips then run
  // over the full width, side bleed included, which fills the four corners too.
  context.drawImage(canvas, edge, edge, 1, h, 0, edge, edge, h);
  context.drawImage(canvas, edge + w - 1, edge, 1, h, edge + w, edge, edge, h);
  context.drawImage(canvas, 0, edge, width, 1, 0, 0, width, edge);
  context.drawImage(canvas, 0, edge + h - 1, width, 1, 0, edge + h, width, edge);
  return canvas;
}

async function printPage(page: Drawable, options: PrintOptions, signal: AbortSignal): Promise<PdfParts> {
  const { edge, boxes, content } = printSheet(page.w, page.h, options);
  const canvas = await withBleed(page, edge);
  signal.throwIfAborted();
  const { width, height } = canvas;
  const picture = await createImageBitmap(canvas);
  // The bitmap holds its own copy of the pixels, so the canvas can be emptied before the worker
  // starts. The bitmap is handed over and closed there after its last band.
  canvas.width = 0;
  const data = await worker.run('inks', picture, { transfer: [picture], signal });
  return {
    ...{ boxes, content, data },
    picture: `/Width ${width} /Height ${height} /ColorSpace /DeviceCMYK /BitsPerComponent 8 /Filter /FlateDecode`,
  };
}

/** Makes the file and saves it. */
export async function imPrintPdf(doc: DesignDocument, options: PrintOptions = {}): Promise<void> {
  endOpenDesignGestures();
  imSyncPage(doc);
  const all = pagesOf(doc);
  const pages = options.pages?.map((index) => all[index]!) ?? all;
  try {
    const file = await withBusy(
      'Making the print PDF',
      async ({ progress }, signal) => {
        const made: PdfParts[] = [];
        // One page after another, so that the large canvases of several pages don't pile up.
        // Progress counts finished pages: of three, it shows 0, 1/3 and 2/3.
        for (const page of pages) {
          progress(made.length / pages.length);
          made.push(await printPage(page, options, signal));
        }
        return pdfFile(made);
      },
      { cancellable: true },
    );
    await saveBlob(`${cleanFileName(doc.name) || 'Design'} (print).pdf`, file);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't make the print PDF.", 'warn');
  }
}
