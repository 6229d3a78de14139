/** Masters, lists for other editors, camera files and smooth copies. */
import { later } from '../../../shell';
import { exportMenu, importMedia, mediaFields } from '../../core';
import { importProHook } from './camera/import';
import { proSchema } from './camera/pro-media';

const masters = later(() => import('./master/dialog'));

export function installMasters(): void {
  mediaFields.add({ id: 'pro', schema: proSchema });
  importMedia.extend('camera files', importProHook);
  exportMenu.add({
    id: 'master',
    order: 630,
    group: 'finishing',
    icon: 'film',
    label: 'Master file (ProRes or DNxHR)…',
    run: () => void masters.fn('masterDialog')(),
  });
}
