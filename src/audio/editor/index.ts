/** The waveform editor: one clip, cut, cleaned and saved. */
export { noteBackup, saveState } from './backup';
export * from './clip';
export * from './commands';
export { drawTicks } from './draw/ruler';
export * from './draw/surface';
export { inTurn, isStillOpen, keepRange, replaceRange } from './edit';
export { button, subTabs } from './editor-view';
export { makeExampleClip } from './example-clip';
export { redo, undo, undoToastAction } from './history';
export * from './markers';
export {
  insertFiles,
  joinFiles,
  openErrorText,
  openOrJoin,
  pickAndInsert,
  pickAndOpen,
  type SoundSource,
} from './open';
export { mayReplaceClip, openInEditor } from './open-in-editor';
export * from './operations';
export { freeHistory } from './parked-history';
export {
  goToEdge,
  isPlaying,
  playPosition,
  restartIfPlaying,
  startPlayback,
  stopPlayback,
  togglePlay,
} from './playback';
export { toggleSpec } from './pointer/spectral-bar';
export { spectralEdit } from './pointer/spectral-edit';
export { openAddSilence } from './rack/add-silence';
export { applyFx } from './rack/apply';
export { playAbPreview, setPreviewBypass, stopFxPreview } from './rack/preview';
export { type MarkerSet, moveMarkers, remapMarkers } from './remap-markers';
export { hideResumeButton, showResumeButton } from './resume';
export * from './state';
export * from './zoom';
