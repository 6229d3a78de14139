/** Newer versions of the packaged program, which lie in the site's download folder. */
import { join } from 'node:path';
import { autoUpdater } from 'electron-updater';
import type { Updater } from '../platform';
import { UPDATE_SETTINGS } from '../settings';

export function packagedUpdater(folder: string): Updater {
  return {
    /** False on Linux, too, where only packages and single-file programs can be renewed. */
    get installed() {
      return autoUpdater.isUpdaterActive();
    },
    async check() {
      autoUpdater.updateConfigPath = join(folder, UPDATE_SETTINGS);
      // The site has whole files only.
      autoUpdater.disableDifferentialDownload = true;
      const found = await autoUpdater.checkForUpdates();
      // It goes on in the background, and is tried again at the next start.
      found?.downloadPromise?.catch(() => {});
      return found?.isUpdateAvailable ?? false;
    },
    onReady(told) {
      autoUpdater.on('update-downloaded', ({ version }) => told(version));
    },
    restart: () => autoUpdater.quitAndInstall(),
  };
}
