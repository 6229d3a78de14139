import { later, pageRests, publish } from '../../shell';
import { IM_LAYOUTS, loadTemplates } from '../core';
import { bringCatalogue } from './browser/choice';
import { installTemplateBrowser } from './browser/install';
import { BASE_LAYOUTS } from './layouts';

export function installImageTemplates(): void {
  for (const [id, make] of Object.entries(BASE_LAYOUTS)) IM_LAYOUTS.add({ id, make });
  loadTemplates.provide(later(() => import('./catalogue')).fn('loadCatalogue'));
  installTemplateBrowser();
  // Page scripts look for the list, and so do those who open the tab next.
  void pageRests()
    .then(bringCatalogue)
    .catch(() => {});
  publish('__velmoranImage', {
    get IM_LAYOUTS() {
      return Object.fromEntries(IM_LAYOUTS.rows().map(({ id, make }) => [id, make]));
    },
  });
}
