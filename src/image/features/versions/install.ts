/** Every design remembers how it was. */
import { later, publish, Store } from '../../../shell';
import { imOpenProject, imSaveNow, moreRows } from '../../core';
import { forgetVersionsOf, imSnapshotVersion } from './versions';

export function installVersions(): void {
  const imHistoryDialog = later(() => import('./dialog')).fn('imHistoryDialog');
  imSaveNow.extend('versions', (next) => async () => {
    const saved = await next();
    // Nobody waits for it, nor misses the one that the store had no room for.
    if (saved) imSnapshotVersion().catch(() => {});
    return saved;
  });
  imOpenProject.extend('versions', (next) => async (id) => {
    const opened = await next(id);
    // How it was last left, before anything happens to it now.
    if (opened) imSnapshotVersion(true).catch(() => {});
    return opened;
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
