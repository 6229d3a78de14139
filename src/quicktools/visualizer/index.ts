/** Songs as videos: bars, rings and waves that move with the sound. */
export { qtVisualizer } from './dialog';
export { qtSpectrum } from './spectrum';
