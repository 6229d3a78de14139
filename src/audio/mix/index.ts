/** The multitrack: several sounds on one timeline, mixed, recorded over and kept. */
export { songTempo } from './buses';
export { openTrackInEditor } from './mixdown';
export {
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
export { clearMix, type MixSnapshot, mixSnapshot, readMix, restoreMix } from './snapshot';
export * from './state';
export { mixZoomFit } from './timeline';
export { addMixFiles, mxAdd, type TrackOptions } from './tracks';
