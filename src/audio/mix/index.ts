/** The multitrack: several sounds on one timeline, mixed, recorded over and kept. */
export { isTrackHeard, songTempo } from './buses';
export { type ClipPart, clipPart, noteClipPart } from './clip-parts';
export { mixEdited } from './history';
export { mixForFile, mixTitle, openTrackInEditor } from './mixdown';
export { mixReady, mxLoad, newMix, saveMixSoon } from './operations';
export { isMixPlaying, isMixRecording, stopMix } from './playback';
export { clearMix, type MixSnapshot, mixSnapshot, readMix, restoreMix } from './snapshot';
export { type MixTrack, MX, mixRate, type TrackTake } from './state';
export { mixZoomFit } from './timeline';
export { mxAdd, useTake } from './tracks';
