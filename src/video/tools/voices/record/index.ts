/** Loaded when somebody first records. */
export { vRecord } from './dialog';
export { recordScreenCamera } from './record';
