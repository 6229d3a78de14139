/** The image editor, which is loaded when somebody first needs it. The order is that of its links and rows. */
import './core/view/image.css';
import './core/pages/pages.css';
import './core/store/start-screen.css';
import './features/ai/ai.css';
import './features/batch/batch.css';
import './features/charts/charts.css';
import './features/design/design.css';
import './features/library/library.css';
import './features/live/live.css';
import './features/media/media.css';
import './features/mockups/mockups.css';
import './features/motion/motion.css';
import './features/photo/photo.css';
import './features/raw/raw.css';
import './features/sync/sync.css';
import './features/versions/versions.css';
import './templates/browser/browser.css';
import type { Wing } from '../shell';
import { enterImageView, imageView, installImageCore, startImageView } from './core';
import { installImageFeatures, startLive } from './features';
import { installImageTemplates } from './templates';

export {
  imOpenFiles,
  imOpenPsd,
  startDesignTask,
  startTemplate,
  startWithPhoto,
  takeFiles,
} from './core';
export {
  imJoin,
  openBatchDialog,
  startColourising,
  startFeatureTask,
  startFill,
  startMockup,
  startWithSky,
} from './features';

/**
 * Core comes first, then templates, then features. What each adds appears in that order, so
 * swapping two calls would rearrange links and rows.
 */
export function install(): void {
  installImageCore();
  installImageTemplates();
  installImageFeatures();
}

/**
 * Belongs to the module, not to a visit, so it stays true when the view is left and entered again.
 */
let started = false;

export const views: Wing['views'] = {
  image: {
    markup: imageView,
    enter() {
      // The two starts run on the first visit only.
      if (!started) {
        startImageView();
        startLive();
      }
      // Set after both starts: if one throws, the flag stays false and the next visit runs both
      // again.
      started = true;
      // Runs on each visit, and its result goes back to the caller.
      return enterImageView();
    },
  },
};
