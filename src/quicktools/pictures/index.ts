/** Tools for many pictures, and for one. */
export { qtImageBatch } from './batch-dialog';
export { defaultPictureFormat, loadPicture, qtPngQuant, renderPicture } from './render';
