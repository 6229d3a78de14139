/** GIFs, thumbnails and chapters. */
export { type Chapter, chapterList, chapterText } from './chapters';
export { frameCanvasAt, type RenderedFrame, renderFrames } from './frames';
export type { GifExportOptions } from './gif';
export { vExportGif, vGifDialog, vThumbnail } from './install';
export { savedThumbnail } from './thumbnail/saved';
