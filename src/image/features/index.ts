/** Tools of the image editor that stand on its core. */
export { startColourising, startWithSky } from './ai/photo-tools';
export { openBatchDialog } from './batch/install';
export { installImageFeatures } from './install';
export { namePages } from './live/collab';
export { startLive } from './live/install';
export { imJoin } from './live/share';
export { imAddVideo } from './media/clips';
export { designCredits } from './media/credits';
export { imSetMusic } from './media/music';
export { startMockup } from './mockups/install';
export { imExportMotion } from './motion';
export { type FeatureTask, startFeatureTask, startFill } from './tasks';
