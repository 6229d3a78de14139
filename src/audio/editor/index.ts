/** The waveform editor: one clip, cut, cleaned and saved. */
export { noteBackup } from './backup';
export { clearClip, sliceAudio } from './clip';
export { drawTicks } from './draw/ruler';
export { fill, fitCanvas, MONO, SANS, type Surface, surfaceOf, uprightLine } from './draw/surface';
export { inTurn } from './edit';
export { button, subTabs } from './editor-view';
export { meterPosition } from './meter';
export { openErrorText, openOrJoin } from './open';
export { mayReplaceClip, openInEditor } from './open-in-editor';
export {
  keepClip,
  openAudioFile,
  resumeLastClip,
  scheduleSave,
  setAudio,
  startFresh,
  updateUI,
} from './operations';
export { hideResumeButton, showResumeButton } from './resume';
export { A, type AudioClipState, chosenPart } from './state';
export { startWithSound } from './tools';
export { beginsLater, type ClipVersion, partAfter, wayBetween } from './versions';
