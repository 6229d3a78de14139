/** The designs made by hand that the catalogue begins with. */
import type { DesignTemplate } from '../../core';
import { POSTS } from './posts';
import { PRINT_AND_WORK } from './print-and-work';
import type { FeaturedRow } from './row';
import { STORIES } from './stories';
import { THUMBNAILS } from './thumbnails';

export const FEATURED_TEMPLATES: readonly FeaturedRow[] = [
  ...POSTS,
  ...STORIES,
  ...THUMBNAILS,
  ...PRINT_AND_WORK,
];

/** What photos suit a design, by a word in its name or tags. The first row that fits counts. */
const PHOTOS_BY_WORDS: readonly (readonly [words: RegExp, query: string])[] = [
  [/podcast/, 'podcast microphone'],
  [/food|menu|recipe|dinner/, 'food plate'],
  [/travel|lisbon|trip/, 'travel city'],
  [/fitness|gym|workout/, 'workout gym'],
  [/wedding|invitation/, 'wedding flowers'],
  [/real estate|house|home/, 'modern house'],
  [/fashion|collection|shop|sale|promo/, 'fashion model'],
  [/thumbnail|youtube|vlog/, 'surprised face'],
  [/team|hiring|business|office/, 'team office'],
  [/party|celebrat/, 'party confetti'],
  [/music|concert|event|jazz/, 'concert lights'],
  [/quote|motivation/, 'mountain sunrise'],
];

function guessPhotos({ 0: name, tags = '' }: DesignTemplate): string {
  const told = `${name} ${tags}`.toLowerCase();
  return PHOTOS_BY_WORDS.find(([words]) => words.test(told))?.[1] ?? 'lifestyle';
}

function recordOf([name, sizeName, w, h, page, layers, cat, words, photoQ]: FeaturedRow): DesignTemplate {
  const tags = `${name} ${sizeName} featured ${words}`;
  const record: DesignTemplate = [name, sizeName, w, h, page, layers];
  return Object.assign(record, { cat, tags, show: true, ...(photoQ && { photoQ }) });
}

/** Puts them in front, and has photos looked for wherever a design made by hand has room for some. */
export function addFeatured(catalogue: DesignTemplate[]): void {
  catalogue.unshift(...FEATURED_TEMPLATES.map(recordOf));
  for (const record of catalogue) {
    if (!record.photoQ && record[5].some(({ type }) => type === 'frame')) record.photoQ = guessPhotos(record);
  }
}
