/** Every design remembers how it was. */
import { later, publish, Store } from '../../../shell';
import { imOpenProject, imSaveNow, moreRows, showDesignEditor } from '../../core';
import { APART_MS, forgetVersionsOf, imSnapshotVersion } from './versions';

export function installVersions(): void {
  const imHistoryDialog = later(() => import('./dialog')).fn('imHistoryDialog');
  // Nobody waits for it, nor misses the one that the store had no room for.
  const keep = (forced = false) => void imSnapshotVersion(forced).catch(() => {});
  let rest: ReturnType<typeof setTimeout> | undefined;
  imSaveNow.extend('versions', (next) => async () => {
    const saved = await next();
    if (!saved) return saved;
    keep();
    // Short work may be over before there is another one.
    clearTimeout(rest);
    rest = setTimeout(keep, APART_MS);
    return saved;
  });
  imOpenProject.extend('versions', (next) => async (id) => {
    const opened = await next(id);
    // How it was last left, before anything happens to it now.
    if (opened) keep(true);
    return opened;
  });
  // From the list of designs it comes back without being opened.
  showDesignEditor.extend('versions', (next) => (isOn) => {
    next(isOn);
    if (!isOn) keep(true);
  });
  Store.del.extend('versions of designs', (next) => async (key) => {
    await next(key);
    await forgetVersionsOf(key).catch(() => {});
  });
  moreRows.add({
    id: 'version history',
    order: 150,
    icon: 'resume',
    label: 'Version history…',
    run: imHistoryDialog,
  });
  publish('__velmoranImage', { imSnapshotVersion, imHistoryDialog });
}
