/** Files for the video tools. What isn't a film is told, and leaves nothing behind. */
import { showToast } from '../../shell';
import { type MediaRecord, readFiles, releaseMedia } from '../../video/core';

function refusal(files: readonly File[], read: readonly MediaRecord[], takesPhotos: boolean): string | null {
  const films = read.filter(({ kind }) => kind !== 'audio');
  if (films.length === 0) return `“${files[0]?.name}” is a sound file with no picture. Choose a video file.`;
  const isFilm = takesPhotos || films[0]?.kind === 'video';
  return isFilm ? null : 'That file has no video in it. Choose a video file.';
}

interface Films {
  read: MediaRecord[];
  /** Says what couldn't be read. A dialog that opens takes messages away, so it comes after that. */
  tellOthers(): void;
}

/** What could be read, pictures among it; none when there is nothing to work on, which the user has been told. */
export async function readFilms(files: readonly File[], takesPhotos: boolean): Promise<Films | null> {
  if (files.length === 0) return null;
  const { read, warning } = await readFiles(files);
  const refused = read.length > 0 ? refusal(files, read, takesPhotos) : warning;
  if (refused || read.length === 0) {
    read.forEach(releaseMedia);
    if (refused) showToast(refused, 'warn');
    return null;
  }
  return { read, tellOthers: () => warning && showToast(warning, 'warn') };
}
