/** Pictures from files: the first makes a design of its size, the others become layers. */
import { aboutUnread } from '../../../audio/dsp';
import { arrive, byId, isUnreachable, PHOTO_FILES, showToast } from '../../../shell';
import { DEFAULT_ADJ } from '../content/photo';
import { addLayer, bringBackDesign, centerBox, openDesign } from '../document';
import { selectEmptyFrame } from '../elements/frames';
import { endOpenDesignGestures } from '../history/undo';
import {
  decodeToCanvas,
  imAddImageBlob,
  imAll,
  imOpenFiles,
  imStartDoc,
  type PictureOptions,
  scheduleDesignSave,
} from '../operations';
import { addBitmap } from '../pixels/bitmaps';
import { IM } from '../state';
import { type DesignFileKind, designFiles } from '../tables/files';
import type { PixelLayer } from '../types';
import { addToPage } from '../view/add-to-page';
import { wasReduced } from './decode-picture';
import { plainFile } from './plain-file';

const PICTURE_NAME = /\.(png|jpe?g|jfif|webp|gif|bmp|avif|hei[cf]|tiff?|svg)$/i;
const LONGEST_NAME = 40;
/** A picture that is added leaves a margin on the page. */
const MOST_OF_PAGE = 0.8;

/** Titles and descriptions have dots, too: "Mt. Fuji". */
const nameOf = (file: string) => file.replace(PICTURE_NAME, '');

export const isPictureFile = ({ type, name }: File) => type.startsWith('image/') || PICTURE_NAME.test(name);

const kindOf = (file: File) => designFiles.rows().find((kind) => kind.takes(file));

/** Whether it is read as it is, without the work that camera or Photoshop files need. */
export const isPlainPicture = (file: File) => kindOf(file) === PICTURES;

/** What a layer with that picture is called, by its file or its title. */
export const pictureName = (file: string) => nameOf(file).slice(0, LONGEST_NAME);

export function tellReduced(canvas: HTMLCanvasElement, name: string): void {
  if (!wasReduced(canvas)) return;
  showToast(`“${name}” is larger than this browser can edit, so it was made smaller.`, 'warn');
}

interface Picture {
  readonly canvas: HTMLCanvasElement;
  /** The file that its pixels are kept in; none yet when that tells too much. */
  readonly kept: Blob | null;
}

export async function readPicture(file: Blob): Promise<Picture> {
  const canvas = await decodeToCanvas(file);
  return { canvas, kept: wasReduced(canvas) ? null : await plainFile(file).catch(() => null) };
}

/** Formats that few browsers know need a part of the program that is fetched first. */
export function tellUnread(error: unknown, name: string, text = "Couldn't open that image."): void {
  showToast(isUnreachable(error) ? aboutUnread([{ name, isOffline: true }]) : text, 'warn');
}

export async function addPictureLayer(
  file: Blob,
  name = 'Photo',
  options: PictureOptions = {},
): Promise<PixelLayer | undefined> {
  const pid = IM.pid;
  if (!IM.doc) return undefined;
  const { canvas, kept } = await readPicture(file);
  // Another design may have been opened meanwhile.
  if (IM.pid !== pid) return undefined;
  let added: PixelLayer | undefined;
  addToPage((doc) => {
    const { width, height } = canvas;
    const [across, down] = [doc.w / width, doc.h / height];
    const factor = options.cover
      ? Math.max(across, down)
      : Math.min(across * MOST_OF_PAGE, down * MOST_OF_PAGE, 1);
    const [w, h] = [width * factor, height * factor];
    added = addLayer({
      type: 'image',
      src: addBitmap(canvas, undefined, kept),
      name: pictureName(name),
      ...centerBox(w, h, doc),
      w,
      h,
      adj: { ...DEFAULT_ADJ },
    });
  });
  tellReduced(canvas, name);
  return added;
}

/** False when the user keeps the open design. */
async function beginWith(file: File, { canvas, kept }: Picture): Promise<boolean> {
  const { width: w, height: h } = canvas;
  const name = nameOf(file.name);
  if (!(await imStartDoc(w, h, name, null))) return false;
  addLayer({
    type: 'image',
    src: addBitmap(canvas, undefined, kept),
    name: pictureName(file.name),
    x: 0,
    y: 0,
    w,
    h,
    adj: { ...DEFAULT_ADJ },
  });
  imAll();
  scheduleDesignSave();
  tellReduced(canvas, file.name);
  return true;
}

async function openPictures(files: File[]): Promise<void> {
  const isAdded = IM.doc !== null;
  const tell = ({ name }: File, error: unknown) =>
    tellUnread(error, name, isAdded || files.length > 1 ? `Couldn't open ${name}.` : undefined);
  let { pid } = IM;
  for (const file of files) {
    if (IM.doc) {
      // Another design has been opened meanwhile: the rest isn't meant for that one.
      if (IM.pid !== pid) return;
      if (files.length > 1) selectEmptyFrame();
      await imAddImageBlob(file, file.name).catch((error) => tell(file, error));
      continue;
    }
    // Nothing begins before there is a picture to begin with.
    const picture = await readPicture(file).catch((error) => tell(file, error));
    if (!picture) continue;
    if (!(await beginWith(file, picture))) return;
    ({ pid } = IM);
  }
}

export const PICTURES: DesignFileKind = {
  id: 'pictures',
  order: 10_000,
  accept: PHOTO_FILES,
  takes: isPictureFile,
  open: openPictures,
};

/** The next picture begins a design. Until that has happened, the open one is kept. */
function putAside(): void {
  endOpenDesignGestures();
  openDesign();
  IM.doc = null;
}

/**
 * Each kind of file goes to the first row that takes it. At the start screen they begin a design of their own: the one
 * that was left must not change unseen.
 */
export async function openDesignFiles(files: readonly File[]): Promise<void> {
  const isAtStart = openDesign() !== null && byId('imEditor').hidden;
  if (isAtStart) putAside();
  try {
    await openByKind(files);
  } finally {
    bringBackDesign();
  }
}

async function openByKind(files: readonly File[]): Promise<void> {
  if (!files.some(kindOf)) showToast('Pick a PNG, JPG, WebP or GIF image.', 'warn');
  const all = [...files];
  for (const kind of designFiles.rows()) {
    const own = all.filter((file) => kindOf(file) === kind);
    if (own.length > 0) await kind.open(own, (made) => all.push(...made));
  }
}

/** Files that no editor had asked for: they begin a design, and the open one is kept. */
export async function takeFiles(files: readonly File[]): Promise<void> {
  await arrive('image');
  putAside();
  await imOpenFiles(files);
}
