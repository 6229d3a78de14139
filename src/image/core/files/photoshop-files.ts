/** Photoshop files among others. What reads them is loaded with the first one. */
import { later } from '../../../shell';
import type { DesignFileKind } from '../tables/files';

const reader = later(() => import('./psd/open'));

/** Opens it as a design of its own. */
export const imOpenPsd = reader.fn('openPsd');

export const PSD_FILES = {
  id: 'photoshop',
  order: 100,
  accept: '.psd,.psb,image/vnd.adobe.photoshop',
  takes: ({ name, type }) => /\.ps[db]$/i.test(name) || type === 'image/vnd.adobe.photoshop',
  async open(files) {
    for (const file of files) await imOpenPsd(file);
  },
} satisfies DesignFileKind;
