/** All topics of the catalogue by their keys. Their order is part of the data: designs are numbered by it. */
import type { DesignTopic } from '../../core';
import { BASE_TOPICS } from './base';
import { TOPICS_LOCAL } from './local';
import { TOPICS_NICHE } from './niche';
import { TOPICS_OCCASIONS } from './occasions';
import { TOPICS_SERVICES } from './services';

/** A topic that comes again takes the place of the first: "thanks" is a milestone at first, then Thanksgiving. */
export const DESIGN_TOPICS: Readonly<Record<string, DesignTopic>> = {
  ...BASE_TOPICS,
  ...TOPICS_OCCASIONS,
  ...TOPICS_LOCAL,
  ...TOPICS_NICHE,
  ...TOPICS_SERVICES,
};
