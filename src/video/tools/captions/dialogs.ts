/** What the menus open. Loaded when one of them is first opened. */
export { shapeDialog } from './shapes';
export { vCaptionStyle } from './styles';
export { vTranslate } from './translate/dialog';
