/** Tones and noise. */
export { qtNoise } from './noise-dialog';
export { qtTone } from './tone-dialog';
