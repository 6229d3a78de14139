/** Films among the files that a design is saved as. */
import { nothing } from 'lit-html';
import { until } from 'lit-html/directives/until.js';
import { type FileSink, failureCode, later, once } from '../../../shell';
import {
  type DesignDocument,
  type DesignExportFormat,
  endOpenDesignGestures,
  IM,
  imSyncPage,
  makeFile,
  pagesOf,
  whereProperties,
} from '../../core';
import { filmOf, hasMotion, motionSigns } from './film';
import type { FilmKind } from './film-file';

/**
 * `FilmKind` comes in as a type only, so this dynamic import is the one place here that loads the
 * code of `film-file`.
 */
const film = later(() => import('./film-file'));
const filmFile = film.fn('filmFile');
/**
 * If that part fails to load or to answer, the note becomes `nothing`, so a missing hint never
 * turns into an error in the dialog.
 */
const soundNote = once(() =>
  film.quietly().then(
    (part) => part.mp4SoundNote(),
    () => nothing,
  ),
);

const SOUND_LOST = 'The video is ready, but sound is missing from it.';

/**
 * The design is handed on explicitly, since `hasMotion` would otherwise judge by the open one in
 * `IM.doc`.
 */
const moves = (doc: DesignDocument) => pagesOf(doc).some(({ layers }) => hasMotion(layers, doc));

/**
 * `sounds` is optional on a sign; one without it counts as silent.
 */
const sounds = (doc: DesignDocument) =>
  pagesOf(doc).some(({ layers }) => motionSigns.rows().some((sign) => sign.sounds?.(layers, doc)));

/**
 * Two pages of 3 and 2.5 seconds give "5.5 seconds, 2 pages"; a single page is not counted.
 */
function info(doc: DesignDocument): string {
  const { pages, seconds } = filmOf(doc);
  const count = pages.length > 1 ? `, ${pages.length} pages` : '';
  const place = whereProperties() === 'below' ? 'under Edit' : 'in the right panel';
  return `${seconds.toFixed(1)} seconds${count}. Set the time per page and the animations ${place}`;
}

const format = (
  kind: FilmKind,
  name: string,
  own: Pick<DesignExportFormat, 'id' | 'order' | 'title' | 'failed' | 'shared' | 'note'>,
): DesignExportFormat => ({
  ...own,
  label: (doc) => `${name} (${moves(doc) ? 'animated' : 'pages as a slideshow'})`,
  fields: ['scale'],
  whole: true,
  limited: true,
  leads: moves,
  info,
  async make(doc, file, { scale }, tools) {
    // A set, so the same sentence stands once however often `soundLost` is called. It is read only
    // after the file is made, and without a warning the result has no such key.
    const warnings = new Set<string>();
    const soundLost = () => void warnings.add(SOUND_LOST);
    const blob = await filmFile(doc, kind, scale, { ...tools, soundLost });
    const [warning] = warnings;
    return { name: `${file}.${kind}`, blob, ...(warning && { warning }) };
  },
});

const MP4 = format('mp4', 'MP4 video', {
  id: 'mp4',
  order: 900,
  title: 'Making the video',
  failed: (error) =>
    failureCode(error) === 'unsupported'
      ? 'This browser cannot make MP4 files. Use Chrome, Edge or Safari, or download a GIF.'
      : "Couldn't make the video. Try the GIF instead.",
  note: (doc) => (sounds(doc) ? until(soundNote(), nothing) : nothing),
  // `typeof` also works where the browser has no such global; naming it directly would throw
  // there.
  shared: (doc) => moves(doc) && typeof VideoEncoder !== 'undefined',
});

const GIF = format('gif', 'GIF', {
  id: 'agif',
  order: 910,
  title: 'Making the GIF',
  failed: () => "Couldn't make the GIF.",
});

export const FILM_FORMATS = [MP4, GIF];

/** Saves the open design as a film, or gives it to `sink`. */
export async function imExportMotion(
  kind: string,
  size = 1,
  { sink }: { sink?: FileSink } = {},
): Promise<void> {
  // Gestures end and the page is synced before the file is made, so that it is made from the
  // design's current state.
  endOpenDesignGestures();
  const { doc } = IM;
  if (!doc) return;
  imSyncPage(doc);
  const choices = { pages: [], scale: size, quality: 1, transparent: false };
  // Any kind but 'gif' becomes an MP4. Of the choices, `make` reads only `scale`.
  await makeFile(doc, kind === 'gif' ? GIF : MP4, choices, { sink });
}
