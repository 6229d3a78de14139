/** Tools of the image editor that stand on its core. */
export { imAddChart, imAddTable } from './charts/add';
export { installImageFeatures } from './install';
