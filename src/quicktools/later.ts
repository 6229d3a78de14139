/** The quick tools themselves, each loaded when somebody wants it. */
import { later } from '../shell';

/**
 * The import stands inside a function, so a module is fetched when `later` calls it and not when
 * this list is read. Literal paths let a bundler find the modules.
 */
export const chords = later(() => import('./chords'));
export const generators = later(() => import('./generators'));
export const readText = later(() => import('./read-text'));
export const conversions = later(() => import('./links/conversion'));
export const karaoke = later(() => import('./links/karaoke'));
export const pictures = later(() => import('./pictures'));
export const textOnPhoto = later(() => import('./links/text-on-photo'));
export const videos = later(() => import('./video'));
export const sound = later(() => import('./sound'));
export const visualizer = later(() => import('./visualizer'));
