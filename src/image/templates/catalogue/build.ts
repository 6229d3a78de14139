/** Puts the list of templates together. Each step sees what the ones before it have made. */
import type { DesignTemplate } from '../../core';
import { addFeatured } from '../featured';
import { HAND_MADE } from './hand-made';
import { addOccasions } from './occasions';
import { addPlanTemplates } from './plan';
import { enrichTemplateTags } from './tag-words';
import { addTopicSets } from './topic-sets';

export function buildCatalogue(): DesignTemplate[] {
  const templates: DesignTemplate[] = [...HAND_MADE];
  addPlanTemplates(templates);
  enrichTemplateTags(templates);
  addOccasions(templates);
  addFeatured(templates);
  addTopicSets(templates);
  return templates;
}
