/** For tests of rooms that change the mix: the mixer without its view, and what people do to its tracks. */
import { drawMix, mixFrame, mxLoad, renderMixRows, saveMixSoon } from './operations';

export { chooseTake, dropOtherTakes, duplicateTrack, removeTrack } from './commands';
export { redoMix, undoMix } from './history';
export { moveClip, trimClip } from './lane-drag';
export { addRecorded } from './recording';
export { addEditorClipToMix } from './tracks';

/** Needs `happy-dom`. */
export function installMixer(): void {
  for (const idle of [renderMixRows, drawMix, mixFrame, saveMixSoon]) idle.provide(() => {});
  mxLoad.provide(async () => {});
}
