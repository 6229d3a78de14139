/** Tools of the image editor that stand on its core. */
export { installImageFeatures } from './install';
