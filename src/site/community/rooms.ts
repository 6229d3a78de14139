/** All that is loaded when somebody comes to the community. */
export { mount, openPanel, shareItem } from './panel';
export { review } from './review';
export { USE } from './use';
