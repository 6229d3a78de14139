/** The same designs on all devices that know one code. */
import { html } from 'lit-html';
import { byId, icon, later, listen, publish, Store } from '../../../shell';
import {
  IM,
  imOpenProject,
  imSaveNow,
  placesOfDesigns,
  renderStartScreen,
  savedDesignButtons,
  savedDesigns,
  showDesignEditor,
} from '../../core';
import { syncCode } from './code';
import { deletingDesign, imSyncMerge } from './merge';
import { bringNewest, catchUp, imSyncPull } from './pull';
import { imSyncPush, schedulePush } from './push';

/** Shows the designs again when the cloud knows of others. */
async function compare(showAgain: () => Promise<void>): Promise<void> {
  // The start screen can be shown again while a merge is running; the flag lets that second
  // comparison drop out.
  if (!syncCode() || IM.syncMerging) return;
  IM.syncMerging = true;
  try {
    // The start screen is looked at after the merge, as a design may have been opened meanwhile.
    if ((await imSyncMerge()) && !byId('imStart').hidden) await showAgain();
  } finally {
    IM.syncMerging = false;
  }
}

export function installSync(): void {
  const imSyncDialog = later(() => import('./dialog')).fn('imSyncDialog');
  imSaveNow.extend('sync', (next) => async () => {
    const saved = await next();
    // Only a save that succeeded is sent, and each further one restarts the wait in schedulePush.
    if (saved && IM.pid) schedulePush(IM.pid);
    return saved;
  });
  imOpenProject.extend('sync', (next) => async (id) => (await bringNewest(id)) && next(id));
  renderStartScreen.extend('sync', (next) => async () => {
    await next();
    // `compare` gets the inner `next`, not renderStartScreen: showing the list again through the
    // extended one would start another comparison. It isn't awaited, so the list appears without
    // waiting for the cloud.
    void compare(next);
  });
  showDesignEditor.extend('sync', (next) => (isOn) => {
    next(isOn);
    // Somebody may have gone on with it elsewhere since it was left for the list of designs.
    if (isOn)
      void imSyncMerge()
        .then((isNews) => (isNews ? catchUp() : undefined))
        .catch(() => {});
  });
  Store.del.extend('sync', (next) => (key) => {
    // The key of an empty id is the prefix that all designs share, so what follows it is the id.
    // Other keys, and the list under "index", are deleted as usual.
    const start = savedDesigns.key('');
    const id = key.slice(start.length);
    if (!key.startsWith(start) || id === 'index') return next(key);
    return deletingDesign(id, () => next(key));
  });
  // This event also fires when the page is hidden; catchUp does nothing then.
  listen(document, 'visibilitychange', () => void catchUp().catch(() => {}));
  listen(window, 'online', () => void catchUp().catch(() => {}));
  placesOfDesigns.extend(
    'sync',
    (next) => () => (syncCode() ? 'this browser and from your cloud space' : next()),
  );
  savedDesignButtons.add({
    id: 'sync',
    body: () =>
      html`<button class="btn ghost" id="imSyncB" @click=${imSyncDialog}>${icon('globe')}${
        syncCode() ? 'Synced across your devices' : 'Use on all your devices'
      }</button>`,
  });
  publish('__velmoranImage', { imSyncPush, imSyncPull, imSyncMerge, imSyncDialog });
}
