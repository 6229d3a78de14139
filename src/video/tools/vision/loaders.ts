/** Comes with the first model. */
export { faceFinder as face, personSegmenter as seg } from '../../../models';
