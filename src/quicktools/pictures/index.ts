/** Tools for many pictures, and for one. */
export { writesWebp } from '../../image/core';
export { qtImageBatch } from './batch-dialog';
export { qtMeme } from './meme-dialog';
export { loadPicture, qtPngQuant, thumbOf } from './render';
export { qtWatermark } from './watermark-dialog';
