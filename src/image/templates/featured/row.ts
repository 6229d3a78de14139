import type { DesignTemplate } from '../../core';

/** A template as it is written down, and the words that its photos are looked for with. */
export type FeaturedRow = readonly [
  name: string,
  sizeName: string,
  w: number,
  h: number,
  page: DesignTemplate[4],
  layers: DesignTemplate[5],
  category: string,
  tags: string,
  photoQuery: string,
];
