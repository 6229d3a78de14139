/** What is loaded when the AI is first asked to change a design. */
export { imGenExpand } from './expand';
export { imGenFill } from './fill';
