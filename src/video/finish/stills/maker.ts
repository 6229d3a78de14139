/** What is loaded when somebody first wants something else than a video. */
export { vChapters } from './chapters-dialog';
export { vExportGif, vGifDialog } from './gif';
export { vThumbnail } from './thumbnail/dialog';
export { thMask } from './thumbnail/mask';
