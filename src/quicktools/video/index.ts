/** Tools for one purpose that run on top of the video editor. */
export { qtCompressPlan } from './compress-dialog';
export { qtVideoStart } from './start';
export type { VideoTool } from './tools';
