/** Video clips and music in designs: they play in the player, and films have their pictures and sound. */
import { later, publish } from '../../../shell';
import { decodeToCanvas, designFiles, layerTypes, leftSections, newCanvas, rightSections } from '../../core';
import { accompanists, motionSigns, movingTypes, openFilmSound } from '../motion';
import { CLIP, imAddVideo, MOVING_CLIP } from './clips';
import { CLIP_FILES, isFilm, isSong } from './files';
import { imSetMusic, openSong } from './music';
import { ADD_CLIP, MEDIA_FIELDS } from './panels';
import { CLIPS_AND_MUSIC } from './playing';
import { clipFile } from './reader';

const filmSound = later(() => import('./film-sound'));

/**
 * Must run before designs use clips or songs, since it registers their layer type, player, film
 * sound and file openers. Of several songs opened together only the first is used, because a
 * design holds one.
 */
export function installDesignMedia(): void {
  layerTypes.add(CLIP);
  movingTypes.add(MOVING_CLIP);
  motionSigns.add({
    id: 'clips and music',
    // A hidden clip still counts as moving, but not as sounding. A clip without a volume counts as
    // heard, since it plays at 1.
    moves: (layers, doc) => Boolean(doc?.music) || layers.some(({ type }) => type === 'video'),
    sounds: (layers, doc) =>
      Boolean(doc.music) || layers.some((layer) => layer.type === 'video' && !layer.hidden && layer.vol !== 0),
  });
  accompanists.add(CLIPS_AND_MUSIC);
  openFilmSound.extend('clips and music', () => async (film, _signal, lost) => {
    return (await filmSound.quietly()).soundOfFilm(film, lost);
  });
  // Films give their still picture; a song has none, so one pixel stands in for it. Other files go
  // on to the next decoder.
  decodeToCanvas.extend('clips and music', (next) => async (file, ...more) => {
    if (isFilm(file)) return (await clipFile.quietly()).stillOf(file);
    return isSong(file) ? newCanvas(1, 1) : next(file, ...more);
  });
  // After the pictures, which may begin the design.
  designFiles.add(
    {
      id: 'clips',
      order: 10_100,
      accept: CLIP_FILES,
      takes: isFilm,
      async open(files) {
        // One after the other, so that with no design open the first clip can begin one and the
        // following clips are added to it.
        for (const file of files) await imAddVideo(file);
      },
    },
    { id: 'songs', order: 10_200, takes: isSong, open: async ([first]) => openSong(first!) },
  );
  leftSections.add(ADD_CLIP);
  rightSections.add(...MEDIA_FIELDS);
  publish('__velmoranImage', { imAddVideo, imSetMusic });
}
