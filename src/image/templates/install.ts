import { later, publish } from '../../shell';
import { IM_LAYOUTS, loadTemplates } from '../core';
import { installTemplateBrowser } from './browser/install';
import { BASE_LAYOUTS } from './layouts';

export function installImageTemplates(): void {
  for (const [id, make] of Object.entries(BASE_LAYOUTS)) IM_LAYOUTS.add({ id, make });
  loadTemplates.provide(later(() => import('./catalogue')).fn('loadCatalogue'));
  installTemplateBrowser();
  publish('__velmoranImage', {
    get IM_LAYOUTS() {
      return Object.fromEntries(IM_LAYOUTS.rows().map(({ id, make }) => [id, make]));
    },
  });
}
