/** All templates: those made one by one, and those that make themselves from words. Loaded when somebody looks for one. */
import { once } from '../../../shell';
import { type DesignTemplate, IM_LAYOUTS, IM_TEMPLATES } from '../../core';
import { ADDED_LAYOUTS } from '../layouts/added';
import { buildCatalogue } from './build';

export const loadCatalogue = once(async (): Promise<readonly DesignTemplate[]> => {
  for (const [id, make] of Object.entries(ADDED_LAYOUTS)) IM_LAYOUTS.add({ id, make });
  IM_TEMPLATES.push(...buildCatalogue());
  return IM_TEMPLATES;
});
