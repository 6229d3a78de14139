/** Develops RAW files into pictures that open like any others. */
import { Failure, isCancel, jobWorker, showToast, withBusy } from '../../../shell';
import { exifWith, orientationIn } from '../../core';
import { decodeRaw } from './decode';
import { type DecodedRaw, RAW_DEFAULTS, type RawSettings, rawAutoExposure } from './develop';
import { openDevelopDialog } from './dialog';
import type { RawJobs } from './raw-worker';

const PREVIEW_SIDE = 1100;
const MEASURED_SIDE = 900;
/** What RAW files tell of the photo stands before its pixels. */
const HEAD_BYTES = 65_536;
const EXIF_MARKER = 0xe1;

const worker = jobWorker<RawJobs>(
  () => new Worker(new URL('./raw-worker.ts', import.meta.url), { type: 'module' }),
);

const renamed = (name: string, ending: string) => `${name.replace(/\.[^.]+$/, '')}.${ending}`;

const bytesOf = async (part: Blob) => new Uint8Array(await part.arrayBuffer());

/** The picture that the camera itself has made of the photo. How that was held is often noted for the whole file only. */
export async function imRawPreview(file: File): Promise<File> {
  const place = await worker.run('findJpeg', file);
  if (!place) throw new Failure('none');
  const [start, end] = place;
  const orientation = orientationIn(await bytesOf(file.slice(0, HEAD_BYTES)));
  const [, , , marker] = await bytesOf(file.slice(start, start + 4));
  const note = orientation === 1 || marker === EXIF_MARKER ? [] : exifWith(orientation);
  const picture = [file.slice(start, start + 2), ...note, file.slice(start + 2, end)];
  return new File(picture, renamed(file.name, 'jpg'), { type: 'image/jpeg' });
}

function renderDevelopedRaw(raw: DecodedRaw, settings: RawSettings, auto: number, name: string): Promise<File> {
  return withBusy(
    'Developing the RAW photo',
    async ({ progress }, signal) => {
      const png = await worker.run(
        'render',
        { raw, settings, auto },
        { transfer: [raw.data.buffer as ArrayBuffer], onProgress: progress, signal },
      );
      return new File([png], renamed(name, 'png'), { type: 'image/png' });
    },
    { cancellable: true },
  );
}

async function readRaw(file: File) {
  return withBusy(
    `Reading ${file.name}`,
    async (_, signal) => {
      const raw = await decodeRaw(file, signal);
      const input = { raw, sides: [PREVIEW_SIDE, MEASURED_SIDE] };
      return worker.run('shrink', input, { transfer: [raw.data.buffer as ArrayBuffer], signal });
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
    const { raw, small } = read;
    const settings = withDialog ? await openDevelopDialog(file, raw, small[0]!, imRawPreview) : RAW_DEFAULTS;
    if (!settings) return null;
    if (settings === 'preview') return await imRawPreview(file);
    return await renderDevelopedRaw(raw, settings, rawAutoExposure(small[1]!), file.name);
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
