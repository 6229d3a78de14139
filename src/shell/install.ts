/** Sets up the shell, before any other room. */
import { installLimitNotice } from './ai/limit-notice';
import { installBoot } from './boot/boot';
import { installErrorReports } from './error-reports';
import { installFetchAhead } from './fetch-ahead';
import { installFileDrop } from './file-drop';
import { installFind } from './find/install';
import { openToolFromUrl } from './find/run-tool';
import { keepPlaceOfFocus } from './focus-place';
import { installGuidance } from './guide/install';
import { startHandedFiles } from './handed-files';
import { publish } from './hooks';
import { coverPage } from './layers';
import { installLinks } from './links/dialog';
import { arrive, fillViews, go, startRouter } from './router';
import { saveBlob } from './save-file';
import { installSiteScripts } from './site-scripts';
import { installSliders } from './sliders';
import { installStartPage } from './start/install';
import { Store } from './store/store';
import { installTabKeys } from './tab-keys';
import { readThemeColours } from './theme-colours';
import { installToast } from './toast';
import { views } from './views';
import { loadView } from './wing';

export function installShell(): void {
  installErrorReports();
  installBoot();
  readThemeColours();
  installToast();
  installLimitNotice();
  installFileDrop();
  installSliders();
  keepPlaceOfFocus();
  installTabKeys();
  installLinks();
  views.add({ id: 'home' });
  publish('__velmoran', { Store, saveBlob });
  // Once `arrive` completes, the editor's hook objects are complete.
  publish('__velmoranAudio', { go, arrive, loadView, coverPage });
}

/** Shows the page, after every room has been installed. */
export function startShell(): void {
  fillViews();
  installFind();
  installStartPage();
  installGuidance();
  startRouter();
  openToolFromUrl(new URLSearchParams(location.search));
  startHandedFiles();
  installSiteScripts();
  installFetchAhead();
  // For the page, which was there before.
  dispatchEvent(new Event('started'));
}
