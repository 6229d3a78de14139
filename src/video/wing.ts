/** The video editor, which is loaded when somebody first needs it. The order is that of its links and rows. */
import type { Wing } from '../shell';
import { installVideoCore, videoViews } from './core';
import { installVideoFinish } from './finish';
import { installVideoTools } from './tools';

export { importProject, makeSampleEdit, showProjects, speechForEditor, vImport } from './core';
export { startTask } from './tasks';
export { vRecord } from './tools';

export function install(): void {
  installVideoCore();
  installVideoTools();
  installVideoFinish();
}

export const views: Wing['views'] = videoViews;
