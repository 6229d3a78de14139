/**
 * Files that come in: `import` brings them into the project, `mp4` reads their tables, `packets` their compressed
 * pictures and sound, and `frames`, `photos` and `sound` decode them.
 */
export { FrameCursor } from './frames/frame-cursor';
export { openFrameSource, openVideo } from './frames/frame-source';
export { pictureRate } from './frames/picture-rate';
export { SeekingVideoSource } from './frames/seeking-source';
export { aspectFor, endCopyOffer, readFiles } from './import/import-files';
export { importMade, releaseMedia } from './import/import-made';
export { measureMedia } from './import/import-media';
export { vAddMedia } from './import/place-media';
export { MP4 } from './mp4';
export { canDecodeVideo, decodeVideo } from './packets/table-packets';
export { decodeAudioRange } from './sound/sound-range';
