/** Loaded when speakers are first looked for. */
export { detectSpeakers } from './detect';
export { vSpeakers } from './dialog';
