/** The packaged program. */
import { join } from 'node:path';
import { app, autoUpdater } from 'electron';
import type { Updater } from '../platform';
import { startProgram } from '../program';
import { ORIGIN } from '../settings';
import { ElectronPlatform } from './platform';

/** Newer versions lie in the site's download folder. */
const updater: Updater = {
  installed: app.isPackaged,
  check: () =>
    new Promise((resolve, reject) => {
      autoUpdater.setFeedURL({ url: `${ORIGIN}/downloads/${process.platform}` });
      autoUpdater.once('update-available', () => resolve(true));
      autoUpdater.once('update-not-available', () => resolve(false));
      autoUpdater.once('error', reject);
      autoUpdater.checkForUpdates();
    }),
  onReady: (told) => {
    autoUpdater.on('update-downloaded', (_, __, name) => told(name));
  },
  restart: () => autoUpdater.quitAndInstall(),
};

const args = process.argv.slice(1);
await startProgram(new ElectronPlatform(updater), join(import.meta.dirname, 'site'), args);
