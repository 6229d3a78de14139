/** What the page knows of the multitrack before anybody has opened it. */
import { fileTakers, isPicture, isVideo, linkTargets, publish, views, wing } from '../../shell';
import { sendToMixer } from '../dsp';
import { MX } from './state';

/**
 * The import stands inside an arrow function, so loading this module doesn't yet load './wing';
 * the handles from mix.fn name its functions by string.
 */
const mix = wing(() => import('./wing'));

export function addMixRows(): void {
  views.add({
    id: 'mix',
    wing: mix,
    tip: () =>
      'Add audio files as tracks. Drag a track to move it in time, and use each track’s slider for its volume.',
    words: 'multitrack tracks layers',
  });
  fileTakers.add({
    id: 'mix',
    // Two songs match, and so do a song and a picture. A single file, a selection with a video in
    // it, or nothing but pictures doesn't, nor does any arrival other than 'handed'.
    suits: (files, arrival) =>
      arrival === 'handed' && files.length > 1 && !files.some(isVideo) && !files.every(isPicture),
    open: mix.fn('openFiles'),
    drop: mix.fn('takeDropped'),
    keepsPictures: true,
  });
  linkTargets.add({ id: 'mix', multiple: true, open: mix.fn('openFiles') });
  sendToMixer.provide(mix.fn('receive'));

  // Made once, because both published objects carry the same handle.
  const mxMixdown = mix.fn('mxMixdown');
  publish('__velmoran', { MX, mxMixdown, mxDuckEnv: mix.fn('mxDuckEnv') });
  publish('__velmoranAudio', {
    MX,
    mxMixdown,
    mxAdd: mix.fn('mxAdd'),
    mxLoad: mix.fn('mxLoad'),
    mxRecToggle: mix.fn('mxRecToggle'),
    mxRecFinish: mix.fn('mxRecFinish'),
  });
}
