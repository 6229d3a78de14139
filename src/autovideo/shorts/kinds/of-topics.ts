/** Lists of things of one kind, which rankings, tier lists and ratings are made of. */
import type { Ideas, Place, ShortsFormat } from '../format';
import { pickRandom, shuffled } from '../random';

/** Topics that suit everybody. */
const SURPRISING = [
  'snacks',
  'pizza toppings',
  'holiday destinations',
  'pets',
  'breakfast foods',
  'ice cream flavours',
  'school subjects',
  'sports',
  'board games',
  'superpowers',
  'fast food',
  'video game genres',
  'jobs',
  'drinks',
];

type Topic = Ideas['RANK_TOPICS'][number];

/** `placesOf` gives each thing its place; ratings begin at `worst`. */
export function ofTopics(
  titleOf: (count: number, topic: string) => string,
  placesOf: (count: number, worst: number) => readonly Place[],
): Pick<ShortsFormat, 'idea' | 'surprise'> {
  const listOf = ({ readNoted }: Ideas, [topic, , things]: Topic, count: number, worst: number) => {
    const items = shuffled(things).slice(0, count).map(readNoted);
    const places = placesOf(items.length, worst);
    return {
      title: titleOf(items.length, topic),
      items: items.map((item, i) => ({ ...item, place: places[i] })),
    };
  };
  return {
    idea(ideas, { count, draw }) {
      const topic = draw(ideas.RANK_TOPICS, ([name]) => name);
      return topic && { ...listOf(ideas, topic, count, 2), key: topic[0] };
    },
    surprise(ideas, count) {
      const topics = ideas.RANK_TOPICS.filter(([topic]) => SURPRISING.includes(topic));
      return listOf(ideas, pickRandom(topics), count, 3);
    },
  };
}
