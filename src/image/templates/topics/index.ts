/** What the designs of the catalogue are made from: words, colours, fonts, pages. */
export { BASE_TOPICS } from './base';
export * from './fonts';
export * from './formats';
export { LAYOUT_WORDS, LAYS26 } from './layout-words';
export { TOPICS_LOCAL } from './local';
export { PAIR_TEXTS, photoQueryOf, TH26, type TopicIndexEntry } from './moods';
export { TOPICS_NICHE } from './niche';
export { TOPICS_OCCASIONS } from './occasions';
export { PAL26, type WordedPalette } from './palettes';
export { TOPICS_SERVICES } from './services';
export { DESIGN_TOPICS } from './topics';
