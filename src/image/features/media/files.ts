/** The files of clips and songs. Their type tells what they are, since names get lost on the way to other devices. */
import { isVideo } from '../../../shell';

export const SONG_ENDINGS = '.mp3,.wav,.m4a,.aac,.ogg,.oga,.opus,.flac';
export const CLIP_FILES = 'video/*,.mp4,.mov,.webm,.m4v';

export const isFilm = (file: Blob) => isVideo(file as File);

export function isSong(file: Blob): boolean {
  const { name = '' } = file as Partial<File>;
  const ending = name.slice(name.lastIndexOf('.')).toLowerCase();
  return file.type.startsWith('audio/') || (!file.type && SONG_ENDINGS.split(',').includes(ending));
}

export const nameFrom = (file: string) => file.replace(/\.[^.]+$/, '');

/** The file as it is kept: systems that don't know its ending give it no type. */
export function withType(file: File, type: 'video/mp4' | 'audio/mpeg'): File {
  const [family] = type.split('/') as [string];
  return file.type.startsWith(`${family}/`) ? file : new File([file], file.name, { type });
}

/** How long the files are that were read so far, in seconds. */
export const knownLengths = new WeakMap<Blob, number>();
