/** Loaded when a video is first dubbed. */
export { vDub } from './dialog';
export { groupDubLines } from './lines';
export { dubRun, speak } from './run';
