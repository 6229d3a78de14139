/** The image and design editor. */
export * from './bitmaps';
export * from './content/colours';
export * from './content/fonts';
export * from './content/photo';
export * from './content/sizes';
export * from './document';
export * from './history/undo';
export * from './ids';
export * from './operations';
export * from './render/document';
export * from './render/draw-layer';
export * from './render/fill';
export * from './render/matrices';
export * from './state';
export * from './tables';
export * from './types';
