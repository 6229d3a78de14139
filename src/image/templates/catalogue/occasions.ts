/*
 * Works on the caller's array in two steps: templates already in it are matched to a topic through
 * their tags and given a photo query, then the designs for the occasions are appended. Tags must
 * therefore be set before the call, and whatever joins the array later gets no query here.
 */
import type { DesignTemplate } from '../../core';
import { BASE_TOPICS, photoQueryOf, TOPICS_OCCASIONS } from '../topics';
import { topicSetTemplates } from './topic-sets';

/** They take turns from format to format. */
const OCCASION_LAYOUTS: Readonly<Record<string, string>> = {
  birthday: 'blobs photoTop border centered',
  xmas: 'photoFull border centered band',
  halloween: 'photoFull band centered bigNumber',
  valentine: 'photoTop border circlePhoto centered',
  blackfriday: 'bigNumber band centered split',
  newyear: 'bigNumber photoFull centered blobs',
  mothers: 'photoTop border circlePhoto split',
  giveaway: 'list bigNumber blobs photoTop',
  webinar: 'split left list circlePhoto',
  recipe: 'photoTop list split photoFull',
  workout: 'list photoFull bigNumber split',
  release: 'photoFull left band circlePhoto',
  newvideo: 'photoFull left bigNumber split',
  soon: 'centered blobs bigNumber photoFull',
  opening: 'photoTop band centered border',
  baby: 'border blobs circlePhoto centered',
  grad: 'bigNumber photoTop border centered',
  charity: 'photoFull list bigNumber split',
  pets: 'circlePhoto photoTop list photoFull',
  beauty: 'photoTop split circlePhoto border',
  coffee: 'photoTop photoFull bigNumber split',
  app: 'split list bigNumber left',
  news: 'left list split centered',
  hours: 'centered list band border',
  review: 'quote circlePhoto centered quote',
  realestate2: 'photoFull photoTop list split',
};

/** Holidays and events; and words to find photos by, for all that have none yet. */
export function addOccasions(templates: DesignTemplate[]): void {
  const topics = Object.entries({ ...BASE_TOPICS, ...TOPICS_OCCASIONS });
  for (const template of templates) {
    // The blank after the label fits the tags of topicTemplate, where the layout follows it. The
    // first topic that fits wins, and a template without tags fits none.
    const known = topics.find(([, { label }]) => template.tags?.includes(`${label} `));
    if (known) template.photoQ ??= photoQueryOf(...known);
  }
  const occasions = topicSetTemplates({
    topics: TOPICS_OCCASIONS,
    from: 1000,
    palette: [5, 1],
    fonts: [7, 3],
    layout: (key, format, _, turn) => {
      // Format 3 in turn 1 gives 5 % 4 = 1, so xmas gets border. In steps of two, a format
      // alternates between two of the four layouts. A topic without a row above throws here.
      const layouts = OCCASION_LAYOUTS[key]!.split(' ');
      return layouts[(format + 2 * turn) % layouts.length]!;
    },
  });
  templates.push(...occasions);
}
