/** The multitrack: several sounds on one timeline, mixed, recorded over and kept. */
import {
  fileTakers,
  go,
  isPicture,
  isVideo,
  linkTargets,
  players,
  publish,
  showToast,
  views,
} from '../../shell';
import { type NamedAudio, sendToMixer } from '../dsp';
import { installMixCommands } from './commands';
import { mxDuckEnv, prepareDucking } from './graph';
import { installMixInput } from './input';
import { mixView } from './mix-view';
import { mixReady, mxLoad, renderMixRows } from './operations';
import { stopMix } from './playback';
import { mxRecFinish, mxRecToggle, withdrawRecording } from './recording';
import { installMixRefresh } from './refresh';
import { mxMixdown } from './rendering';
import { installMixSaving } from './saving';
import { MX } from './state';
import { addMixFiles, mxAdd, tracksAdded } from './tracks';

export { songTempo } from './buses';
export { mixToEditor, openTrackInEditor } from './mixdown';
export {
  catchUpMix,
  drawMix,
  mixReady,
  mxLoad,
  newMix,
  renderMixRows,
  saveMixSoon,
} from './operations';
export { isMixPlaying, isMixRecording, stopMix } from './playback';
export { updateMixButtons } from './refresh';
export { type MixdownOptions, mxMixdown } from './rendering';
export { cancelMixSave, type MixSnapshot, mixSnapshot, restoreMix } from './saving';
export * from './state';
export { mixZoomFit } from './timeline';
export { addMixFiles, mxAdd, type TrackOptions } from './tracks';

/** Pictures alone have no place here. */
async function takeDropped(files: File[]): Promise<void> {
  if (files.every(isPicture)) {
    showToast(
      "Pictures can't go in the multitrack. Drop sound or video files here, or open the picture in the video or image editor.",
      'warn',
    );
    return;
  }
  await addMixFiles(files);
}

async function receive(sounds: readonly (NamedAudio & { voice?: boolean })[]): Promise<void> {
  await stopMix();
  await mixReady();
  const wasEmpty = MX.tracks.length === 0;
  for (const { ch, sr, name, ...voice } of sounds) await mxAdd(ch, sr, name, voice);
  go('mix');
  tracksAdded(wasEmpty);
}

export function installMix(): void {
  installMixCommands();
  installMixSaving();
  installMixRefresh();
  installMixInput();

  views.add({
    id: 'mix',
    markup: mixView,
    enter: async () => {
      await mixReady();
      renderMixRows();
      void prepareDucking();
    },
    tip: () =>
      'Add audio files as tracks. Drag a track to move it in time, and use each track’s slider for its volume.',
    words: 'multitrack tracks layers',
  });
  players.add({
    id: 'mix',
    staysIn: (view) => view === 'mix',
    stop: () => {
      withdrawRecording();
      void stopMix();
    },
  });
  fileTakers.add({
    id: 'mix',
    suits: (files, arrival) =>
      arrival === 'handed' && files.length > 1 && !files.some(isVideo) && !files.every(isPicture),
    open: (files) => {
      go('mix');
      return addMixFiles(files);
    },
    drop: takeDropped,
    keepsPictures: true,
  });
  linkTargets.add({
    id: 'mix',
    multiple: true,
    open: (files) => {
      go('mix');
      return addMixFiles(files);
    },
  });
  sendToMixer.provide(receive);

  publish('__velmoran', { MX, mxMixdown, mxDuckEnv });
  publish('__velmoranAudio', { MX, mxMixdown, mxAdd, mxLoad, mxRecToggle, mxRecFinish });
}
