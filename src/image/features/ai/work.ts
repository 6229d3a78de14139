/** What is loaded when the AI is first asked to change a design. */
export { imNewBackground, imReplaceSky } from './backdrops';
export { imColorize } from './colourise';
export { imGenExpand } from './expand';
export { imGenFill } from './fill';
