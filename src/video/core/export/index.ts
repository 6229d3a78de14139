/** Finished videos. */
export { pickVideoAudioCodec, pickVideoCodec, pickWebmCodec } from './codecs';
export { type Destination, diskFile, type FileUse, growFile } from './destination';
export { type DrawnFilm, type DrawnPicture, writeFilm } from './film';
export { vOpenExport } from './install';
export { clearDownloadedExports } from './old-exports';
export { drawSurely, Pictures } from './pictures';
export { exportedPart, isHeard, OPUS_IN_MP4 } from './plan';
export { primingOf, type Stereo, withoutPriming } from './priming';
export { progressText } from './progress-text';
export { mp4SoundNote } from './sound-note';
export { mixWhole, Soundtrack } from './soundtrack';
export { SOUND_RATE, USUAL_COLOURS, VideoWriter } from './writer';
