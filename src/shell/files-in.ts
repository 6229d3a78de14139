/** Files that come from outside: picked, dropped, opened with the program or shared to it. */

import { byId } from '../base';
import type { ViewKey } from './current-view';
import { operation } from './operation';
import type { Row } from './table';
import { table } from './table';

const PICTURE_NAME =
  /\.(png|jpe?g|webp|gif|bmp|avif|hei[cf]|tiff?|svg|psd|psb|cr2|cr3|nef|nrw|arw|srf|sr2|dng|raf|orf|rw2|pef|srw|x3f|3fr|iiq|rwl|kdc|mrw)$/i;
const VIDEO_NAME = /\.(mp4|mov|m4v|webm|mkv|avi|mxf|3gp|mts|m2ts|wmv|flv)$/i;

/** For pickers that want photos. Some systems know no type for the last ones. */
export const PHOTO_FILES = 'image/*,.heic,.heif,.tif,.tiff';

export function isPicture(file: File): boolean {
  return file.type.startsWith('image/') || PICTURE_NAME.test(file.name);
}

export function isVideo(file: File): boolean {
  return file.type.startsWith('video/') || (!file.type.startsWith('audio/') && VIDEO_NAME.test(file.name));
}

/** How files reach the program when no editor has asked for them. */
export type Arrival = 'picked' | 'dropped' | 'handed';

/** An editor that takes files. Rows are asked in their order; the first that suits opens them. */
export interface FileTaker extends Row {
  readonly id: ViewKey;
  /** Whether files that came with no editor open belong here. */
  suits(files: readonly File[], arrival: Arrival): boolean;
  /** Whether nobody else can read this file: dropped on any view, it comes here. */
  claims?(file: File): boolean;
  /** Shows its view and opens the files. */
  open(files: File[], arrival: Arrival): void | Promise<void>;
  /** Takes files dropped while its view shows; when absent, `open` does. */
  drop?(files: File[]): void | Promise<void>;
  /** Pictures dropped while its view shows are its own business, too; else they open in the image editor. */
  readonly keepsPictures?: boolean;
}

export const fileTakers = table<FileTaker>('fileTakers');

/** Sends files to the editor that suits them; false when none does. */
export async function openFiles(files: readonly (File | null)[], arrival: Arrival): Promise<boolean> {
  const given = files.filter((file) => file !== null);
  if (given.length === 0) return false;
  const taker = fileTakers.rows().find((row) => row.suits(given, arrival));
  await taker?.open(given, arrival);
  return taker !== undefined;
}

const MEDIA =
  'audio/*,video/*,image/*,.psd,.psb,.dng,.cr2,.cr3,.nef,.arw,.raf,.orf,.rw2,.mp3,.wav,.m4a,.aac,.ogg,.oga,.opus,.flac,.webm,.mp4,.mov,.m4v,.mxf,.mts,.m2ts,.avi,.mkv,.mpg,.mpeg,.ts,.wmv,.flv,.dv,.vob,.3gp,.y4m,.ogv';

/** For pickers that want sound; also that of videos. */
export const SOUND_FILES =
  'audio/*,video/*,.mp3,.wav,.m4a,.aac,.ogg,.oga,.opus,.flac,.webm,.mp4,.mov,.m4v,.mkv,.avi,.wmv,.3gp';

/** Lets the user choose files; none when the picker was dismissed. Must be called from a press. */
export function pickFiles(options: { accept?: string; multiple?: boolean } = {}): Promise<File[]> {
  const input = byId<HTMLInputElement>('fileIn');
  input.accept = options.accept ?? MEDIA;
  input.multiple = options.multiple ?? true;
  // The same file can be picked again, and a picker that was opened before has no say any more.
  input.value = '';
  return new Promise((resolve) => {
    input.onchange = () => resolve([...(input.files ?? [])]);
    input.oncancel = () => resolve([]);
    input.click();
  });
}

/** Does what a tool does to each of several sounds, by itself; false for what can't be done to many at once. */
export const workOnEach = operation<(tool: string, files: File[]) => Promise<boolean>>('workOnEach');
