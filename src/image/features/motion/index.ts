/**
 * Designs that move. What brings more into them (clips, music) adds rows to `motionSigns`, `movingTypes` and
 * `accompanists`, and extends `openFilmSound`.
 */
export { currentPage, imAnimateAll } from './animate';
export * from './film';
export { imExportMotion } from './formats';
export { imPlayer } from './player';
export { imPageDur } from './timing';
