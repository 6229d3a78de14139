/** What has no state and knows no room. The scripts of the site's other pages use it, too. */
export * from './at-once';
export * from './dom';
export * from './escape-html';
export * from './failure';
export * from './file-names';
export * from './keys';
export * from './numbers';
export * from './once';
export * from './one-by-one';
export * from './read-body';
export * from './readable';
export * from './settings';
export * from './shortcut-key';
export * from './site';
export * from './time-text';
export * from './waiting';
