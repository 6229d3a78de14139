/** The multitrack itself, which is loaded when somebody first needs it. */
import { go, isPicture, players, showToast, type Wing } from '../../shell';
import type { SoundForMixer } from '../dsp';
import { prepareDucking } from './graph';
import { forgetMixSteps } from './history';
import { installMixInput } from './input';
import { mixView } from './mix-view';
import { mixReady, renderMixRows } from './operations';
import { stopMix } from './playback';
import { withdrawRecording } from './recording';
import { installMixRefresh } from './refresh';
import { MX } from './state';
import { addMixFiles, mxAdd, tracksAdded } from './tracks';

export { mxDuckEnv } from './graph';
export { mxLoad } from './operations';
export { mxRecFinish, mxRecToggle } from './recording';
export { mxMixdown } from './rendering';
export { mxAdd };

/**
 * Registers the mix as a player that keeps sounding only while its own view is shown. Stopping it
 * withdraws a recording first, then stops playback without waiting for it to end.
 */
export function install(): void {
  forgetMixSteps();
  installMixRefresh();
  installMixInput();
  players.add({
    id: 'mix',
    staysIn: (view) => view === 'mix',
    stop: () => {
      withdrawRecording();
      void stopMix();
    },
  });
}

export const views: Wing['views'] = {
  mix: {
    markup: mixView,
    // The rows are drawn only once the saved mix is there. Ducking is prepared without waiting, so
    // it doesn't hold up the view.
    enter: async () => {
      await mixReady();
      renderMixRows();
      void prepareDucking();
    },
  },
};

export function openFiles(files: File[]): Promise<void> {
  go('mix');
  return addMixFiles(files);
}

/** Pictures alone have no place here. */
export async function takeDropped(files: File[]): Promise<void> {
  // One file that isn't a picture lets the whole lot through; addMixFiles then names those it
  // couldn't open.
  if (files.every(isPicture)) {
    showToast(
      "Pictures can't go in the multitrack. Drop sound or video files here, or open the picture in the video or image editor.",
      'warn',
    );
    return;
  }
  await addMixFiles(files);
}

export async function receive(sounds: readonly SoundForMixer[]): Promise<void> {
  await stopMix();
  await mixReady();
  // Read after mixReady, as saved tracks would otherwise be missed and the view zoomed as for a
  // new mix. The sounds are added one by one, which keeps their order.
  const wasEmpty = MX.tracks.length === 0;
  for (const { ch, sr, name, ...about } of sounds) await mxAdd(ch, sr, name, about);
  go('mix');
  tracksAdded(wasEmpty);
}
