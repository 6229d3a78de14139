/** Develops RAW files into pictures that open like any others. */
import { Failure, isCancel, jobPool, oneByOne, threadCount, withBusy } from '../../../shell';
import { DrawnFile, exifWith, newCanvas, orientationIn, tellUnread } from '../../core';
import { decodeRaw } from './decode';
import { type DecodedRaw, type MeasuredRaw, RAW_DEFAULTS, type RawSettings } from './develop';
import { openDevelopDialog } from './dialog';
import type { RawJobs } from './raw-worker';

const MOST_THREADS = 4;
const BAND_ROWS = 256;
/** Of the copy in the dialog, and of the one that the photo's exposure is measured by. */
const [SHOWN_SIDE, MEASURED_SIDE] = [1100, 900];
/** What RAW files tell of the photo stands before its pixels. */
const HEAD_BYTES = 65_536;
const EXIF_MARKER = 0xe1;

const pool = jobPool<RawJobs>(
  () => new Worker(new URL('./raw-worker.ts', import.meta.url), { type: 'module' }),
);

const renamed = (name: string, ending: string) => `${name.replace(/\.[^.]+$/, '')}.${ending}`;

const bytesOf = async (part: Blob) => new Uint8Array(await part.arrayBuffer());

/** The picture that the camera itself has made of the photo. How that was held is often noted for the whole file only. */
export async function imRawPreview(file: File): Promise<File> {
  const place = await pool.thread(0).run('findJpeg', file);
  if (!place) throw new Failure('none');
  const [start, end] = place;
  const orientation = orientationIn(await bytesOf(file.slice(0, HEAD_BYTES)));
  const [, , , marker] = await bytesOf(file.slice(start, start + 4));
  const note = orientation === 1 || marker === EXIF_MARKER ? [] : exifWith(orientation);
  const picture = [file.slice(start, start + 2), ...note, file.slice(start + 2, end)];
  return new File(picture, renamed(file.name, 'jpg'), { type: 'image/jpeg' });
}

interface Watched {
  progress?(share: number): void;
  readonly signal: AbortSignal;
}

async function render(
  { raw: { w, h, ch, data }, auto }: MeasuredRaw,
  settings: RawSettings,
  name: string,
  { progress, signal }: Watched,
): Promise<File> {
  const canvas = newCanvas(w, h);
  const context = canvas.getContext('2d')!;
  const bands = Math.ceil(h / BAND_ROWS);
  const samples = BAND_ROWS * w * ch;
  let [next, finished] = [0, 0];
  const work = async (_: unknown, index: number) => {
    while (next < bands) {
      const band = next++;
      const part = { ch, data: data.slice(band * samples, (band + 1) * samples) };
      const options = { transfer: [part.data.buffer], signal };
      const pixels = await pool.thread(index).run('develop', { part, settings, auto }, options);
      context.putImageData(new ImageData(pixels, w), 0, band * BAND_ROWS);
      progress?.(++finished / bands);
    }
  };
  await Promise.all(Array.from({ length: threadCount(MOST_THREADS) }, work));
  return new DrawnFile(canvas, renamed(name, 'png'));
}

function renderDevelopedRaw(
  measured: MeasuredRaw | Promise<MeasuredRaw>,
  settings: RawSettings,
  name: string,
): Promise<File> {
  return withBusy(
    'Developing the RAW photo',
    async ({ progress }, signal) => render(await measured, settings, name, { progress, signal }),
    { cancellable: true },
  );
}

function measure(raw: DecodedRaw, side: number, signal?: AbortSignal): Promise<MeasuredRaw> {
  return pool.thread(0).run('measure', { raw, side }, { transfer: [raw.data.buffer as ArrayBuffer], signal });
}

function readRaw(file: File, side: number): Promise<MeasuredRaw> {
  return withBusy(
    `Reading ${file.name}`,
    async (_, signal) => measure(await decodeRaw(file, signal), side, signal),
    { cancellable: true },
  );
}

/** Two at a time, each with a thread of its decoder: the measured light of more would fill the memory. */
const lanes = [oneByOne(), oneByOne()] as const;
let turn = 0;

/** Without a question or a word, for work on many photos. */
export function rawAsPicture(file: File, signal: AbortSignal): Promise<File> {
  return lanes[turn++ % 2]!(async () => {
    signal.throwIfAborted();
    const measured = await decodeRaw(file, signal)
      .then((raw) => measure(raw, MEASURED_SIDE, signal))
      .catch(() => null);
    signal.throwIfAborted();
    return measured ? render(measured, RAW_DEFAULTS, file.name, { signal }) : imRawPreview(file);
  });
}

/** None when the user doesn't want it. */
export async function developRawFile(file: File, withDialog: boolean): Promise<File | null> {
  try {
    let unread: unknown;
    const read = await readRaw(file, withDialog ? SHOWN_SIDE : MEASURED_SIDE).catch((error: unknown) => {
      if (isCancel(error)) throw error;
      unread = error;
      return null;
    });
    if (!read) {
      return await imRawPreview(file).catch(() => {
        throw unread;
      });
    }
    if (!withDialog) return await renderDevelopedRaw(read, RAW_DEFAULTS, file.name);
    // Nobody waits for it while the dialog shows.
    const measuring = measure(read.raw, MEASURED_SIDE);
    measuring.catch(() => {});
    const settings = await openDevelopDialog(file, read, imRawPreview);
    if (!settings) return null;
    if (settings === 'preview') return await imRawPreview(file);
    return await renderDevelopedRaw(measuring, settings, file.name);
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
    } catch (error) {
      const text = `Couldn't read ${file.name}. Save it as a JPG or TIFF from your camera app first.`;
      tellUnread(error, file.name, text);
    }
  }
  return developed;
}
