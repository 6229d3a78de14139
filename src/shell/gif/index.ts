/** Animated GIF files, and small palettes. */
export { ditheredIndices } from './dither';
export { type GifFile, openGif } from './file';
export { type GifWriter, gifEncoder } from './gif';
export { lzwEncode } from './lzw';
export { medianCutPalette, type Palette } from './palette';
