import { publish } from '../../shell';
import { IM_LAYOUTS } from '../core';
import { BASE_LAYOUTS } from './layouts';

export function installImageTemplates(): void {
  for (const [id, make] of Object.entries(BASE_LAYOUTS)) IM_LAYOUTS.add({ id, make });
  publish('__velmoranImage', {
    get IM_LAYOUTS() {
      return Object.fromEntries(IM_LAYOUTS.rows().map(({ id, make }) => [id, make]));
    },
  });
}
