/** Times, movements and beats: all that can be computed without a page. */
export * from './beats';
export * from './keyframes';
export * from './timecode';
export * from './timing';
export * from './volume';
