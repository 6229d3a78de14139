/** The quick tools themselves, each loaded when somebody wants it. */
import { later } from '../shell';

export const chords = later(() => import('./chords'));
export const generators = later(() => import('./generators'));
export const readText = later(() => import('./read-text'));
export const pictures = later(() => import('./pictures'));
