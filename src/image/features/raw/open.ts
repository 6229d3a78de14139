/** Develops RAW files into pictures that open like any others. */
import { clamp, Failure, isCancel, showToast, withBusy } from '../../../shell';
import { exifWith, orientationIn, threadsOf } from '../../core';
import { decodeRaw } from './decode';
import { type DecodedRaw, RAW_DEFAULTS, type RawSettings } from './develop';
import { openDevelopDialog } from './dialog';
import type { RawJobs } from './raw-worker';

const MOST_THREADS = 4;
const BAND_ROWS = 256;
/** What RAW files tell of the photo stands before its pixels. */
const HEAD_BYTES = 65_536;
const EXIF_MARKER = 0xe1;

const thread = threadsOf<RawJobs>(
  () => new Worker(new URL('./raw-worker.ts', import.meta.url), { type: 'module' }),
);

const renamed = (name: string, ending: string) => `${name.replace(/\.[^.]+$/, '')}.${ending}`;

const bytesOf = async (part: Blob) => new Uint8Array(await part.arrayBuffer());

/** The picture that the camera itself has made of the photo. How that was held is often noted for the whole file only. */
export async function imRawPreview(file: File): Promise<File> {
  const place = await thread(0).run('findJpeg', file);
  if (!place) throw new Failure('none');
  const [start, end] = place;
  const orientation = orientationIn(await bytesOf(file.slice(0, HEAD_BYTES)));
  const [, , , marker] = await bytesOf(file.slice(start, start + 4));
  const note = orientation === 1 || marker === EXIF_MARKER ? [] : exifWith(orientation);
  const picture = [file.slice(start, start + 2), ...note, file.slice(start + 2, end)];
  return new File(picture, renamed(file.name, 'jpg'), { type: 'image/jpeg' });
}

/** What stands before the pixels in a BMP file: these lie as in a canvas, from the top. */
function bitmapHead(w: number, h: number): ArrayBuffer {
  const length = 66;
  const pixels = 4 * w * h;
  const redGreenBlue = [0xff, 0xff00, 0xff0000];
  const fields = [
    length + pixels,
    0,
    length,
    40,
    w,
    -h,
    (32 << 16) | 1,
    3,
    pixels,
    0,
    0,
    0,
    0,
    ...redGreenBlue,
  ];
  const head = new DataView(new ArrayBuffer(length));
  head.setUint16(0, 0x424d);
  for (const [i, field] of fields.entries()) head.setUint32(2 + 4 * i, field, true);
  return head.buffer;
}

/**
 * A file that takes no time to write and to read. The design makes a smaller one of it when it is saved, and nobody
 * waits for that.
 */
function renderDevelopedRaw(
  { w, h, ch, data }: DecodedRaw,
  settings: RawSettings,
  auto: number,
  name: string,
): Promise<File> {
  const develop: Parameters<typeof withBusy<File>>[1] = async ({ progress }, signal) => {
    const bands: Blob[] = Array(Math.ceil(h / BAND_ROWS));
    const samples = BAND_ROWS * w * ch;
    let [next, finished] = [0, 0];
    const work = async (_: unknown, index: number) => {
      while (next < bands.length) {
        const band = next++;
        const part = { ch, data: data.slice(band * samples, (band + 1) * samples) };
        const options = { transfer: [part.data.buffer], signal };
        bands[band] = await thread(index).run('develop', { part, settings, auto }, options);
        progress(++finished / bands.length);
      }
    };
    const threads = clamp((navigator.hardwareConcurrency || 2) - 1, 1, MOST_THREADS);
    await Promise.all(Array.from({ length: threads }, work));
    return new File([bitmapHead(w, h), ...bands], renamed(name, 'bmp'), { type: 'image/bmp' });
  };
  return withBusy('Developing the RAW photo', develop, { cancellable: true });
}

async function readRaw(file: File) {
  return withBusy(
    `Reading ${file.name}`,
    async (_, signal) => {
      const raw = await decodeRaw(file, signal);
      return thread(0).run('measure', raw, { transfer: [raw.data.buffer as ArrayBuffer], signal });
    },
    { cancellable: true },
  );
}

/** None when the user doesn't want it. */
export async function developRawFile(file: File, withDialog: boolean): Promise<File | null> {
  try {
    const read = await readRaw(file).catch((error: unknown) => {
      if (isCancel(error)) throw error;
      return null;
    });
    if (!read) return await imRawPreview(file);
    const { raw, auto } = read;
    const settings = withDialog ? await openDevelopDialog(file, read, imRawPreview) : RAW_DEFAULTS;
    if (!settings) return null;
    if (settings === 'preview') return await imRawPreview(file);
    return await renderDevelopedRaw(raw, settings, auto, file.name);
  } catch (error) {
    if (isCancel(error)) return null;
    throw error;
  }
}

/** One after the other; those that nobody can read are named and left out. */
export async function developRawFiles(files: readonly File[]): Promise<File[]> {
  const developed: File[] = [];
  for (const file of files) {
    try {
      const picture = await developRawFile(file, files.length === 1);
      if (picture) developed.push(picture);
    } catch {
      showToast(`Couldn't read ${file.name}. Save it as a JPG or TIFF from your camera app first.`, 'warn');
    }
  }
  return developed;
}
