/** Picture files become canvases here, and nowhere else. */
import { Failure, fittingScale, openDrawing } from '../../../shell';
import { turned } from '../photo/upright';
import { readTiff, showProfile } from '../pixels/away';
import { newCanvas } from '../pixels/canvas';
import { DrawnFile } from './drawn-file';

/** Drawings have no pixels of their own: this many on the longer side, unless they say more. */
const DRAWING_PX = 1024;

/** Whatever size a drawing claims to have: more would take minutes to draw. */
const LARGEST_DRAWING = 8192;

const DRAWING = 'image/svg+xml';

const reduced = new WeakSet<HTMLCanvasElement>();

/** Whether the picture was larger than a canvas can be. */
export function wasReduced(canvas: HTMLCanvasElement): boolean {
  return reduced.has(canvas);
}

function drawn(picture: CanvasImageSource, w: number, h: number): HTMLCanvasElement {
  const factor = fittingScale(w, h);
  const canvas = newCanvas(Math.floor(w * factor), Math.floor(h * factor));
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height);
  if (factor < 1) reduced.add(canvas);
  return canvas;
}

/** Where the system gives no type, the name tells: a TIFF's first bytes are also those of camera files. */
function isOfType(file: Blob, type: string, ending: RegExp): boolean {
  const { name = '' } = file as Partial<File>;
  return file.type ? file.type.startsWith(type) : ending.test(name);
}

async function decodeDrawing(file: Blob, side: number): Promise<HTMLCanvasElement> {
  const image = await openDrawing(file);
  // One without a size of its own takes that of a page.
  const [w, h] = [image.naturalWidth || DRAWING_PX, image.naturalHeight || DRAWING_PX];
  const longest = Math.max(w, h);
  const size = Math.min(Math.max(1, side / longest), LARGEST_DRAWING / longest);
  return drawn(image, w * size, h * size);
}

/** Photos of phones, which only some browsers can read by themselves. */
async function isHeif(file: Blob): Promise<boolean> {
  const head = new TextDecoder('latin1').decode(await file.slice(4, 12).arrayBuffer());
  return /^ftyp(hei[cxms]|hev[cxms]|mif1|msf1)/.test(head);
}

/** What their numbers mean as colours: phones have more of them than most screens. */
async function heifProfile(file: Blob): Promise<Uint8Array<ArrayBuffer> | null> {
  const bytes = await file.arrayBuffer();
  const at = new TextDecoder('latin1').decode(bytes).indexOf('colrprof');
  if (at < 4) return null;
  // The box begins with its size.
  const end = at - 4 + new DataView(bytes).getUint32(at - 4);
  return new Uint8Array(bytes.slice(at + 8, end));
}

async function decodeHeif(file: Blob): Promise<ImageBitmap> {
  const { heicTo } = await import('heic-to/csp');
  const picture: ImageBitmap = await heicTo({ blob: file, type: 'bitmap' });
  const profile = await heifProfile(file);
  return profile ? showProfile(picture, profile) : picture;
}

/** Scanners and camera programs write these, and hardly a browser reads them. */
async function decodeTiff(file: Blob): Promise<HTMLCanvasElement | ImageBitmap> {
  const { picture, turns } = await readTiff(file);
  const upright = turned(picture, turns);
  if (upright !== picture) picture.close();
  return upright;
}

async function decodeBitmap(file: Blob): Promise<HTMLCanvasElement | ImageBitmap> {
  try {
    return await createImageBitmap(file);
  } catch (error) {
    if (await isHeif(file)) return decodeHeif(file);
    if (isOfType(file, 'image/tiff', /\.tiff?$/i)) return decodeTiff(file);
    throw error;
  }
}

export async function decodePicture(file: Blob, drawingSide = DRAWING_PX): Promise<HTMLCanvasElement> {
  if (file instanceof DrawnFile) return file.canvas;
  if (isOfType(file, DRAWING, /\.svg$/i)) return decodeDrawing(file, drawingSide);
  try {
    const picture = await decodeBitmap(file);
    const canvas = drawn(picture, picture.width, picture.height);
    if (picture instanceof ImageBitmap) picture.close();
    return canvas;
  } catch (cause) {
    throw new Failure('decode', { cause });
  }
}
