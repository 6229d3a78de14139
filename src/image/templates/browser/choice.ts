/** What templates are looked for: the start screen and the editor's tab have it in common. */
import { later, once } from '../../../shell';
import { IM } from '../../core';
import type { Catalogue } from '../catalogue';

export const TPL_CATEGORIES = ['All', 'Social', 'Video', 'Banners', 'Work', 'Print', 'Brand'] as const;

export const chosenCategory = () => IM.tplCat ?? 'All';

const part = later(() => import('../catalogue'));

/** Fails with "network". */
export const bringCatalogue = once(async (): Promise<Catalogue> => (await part.quietly()).openCatalogue());
