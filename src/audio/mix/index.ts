/** The multitrack: several sounds on one timeline, mixed, recorded over and kept. */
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
