/** Tools of the image editor that stand on its core. */
export { startColourising, startWithSky } from './ai/photo-tools';
export { openBatchDialog } from './batch/install';
export { imAddChart, imAddTable } from './charts/add';
export { installImageFeatures } from './install';
export { startMockup } from './mockups/install';
