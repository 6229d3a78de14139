/** Times, movements, beats and captions: all that can be computed without a page. */
export * from './beats';
export * from './captions';
export * from './keyframes';
export * from './timecode';
export * from './timing';
export * from './volume';
