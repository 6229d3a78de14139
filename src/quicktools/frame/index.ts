/** What all quick tools share. */
export * from './done';
export * from './files';
export { onlyPictures } from './only-pictures';
export * from './parts';
export { onPastedPicture } from './pasted';
export * from './text-box';
