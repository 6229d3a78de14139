/** Files that come in: their tables, exact frames, sound, and their way into the project. */
export { FrameCursor } from './frame-cursor';
export { MP4 } from './mp4';
export { SeekingVideoSource } from './seeking-source';
export { canDecodeVideo, decodeVideo } from './table-packets';
