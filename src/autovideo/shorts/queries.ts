/** What to search for, so that a row's clip shows what the row says. */
import type { Asked, ShortsFormat } from './format';
import type { ShortsList } from './list';
import { contentWords, keyWords, topicOf } from './words';

/** Without the letter of a choice. */
export const spokenName = (name: string): string => name.replace(/^\s*[AB]:\s*/i, '').trim();

/** The words that say most, where there are several. */
export const moreThanOne = (name: string): string => (/\s/.test(name) ? keyWords(name) : '');

function thingQueries({ name, topic }: Asked): string[] {
  const word = topic.split(' ').at(-1) ?? '';
  const isNamed = name.toLowerCase().includes(word.toLowerCase());
  return [name, moreThanOne(name), isNamed ? '' : `${name} ${word}`];
}

/** For one row, the most exact first. */
export function clipQueries(
  format: ShortsFormat,
  { title, items }: Pick<ShortsList, 'title' | 'items'>,
  i: number,
): string[] {
  const { name, place, q = '' } = items[i]!;
  const asked = { title, name: spokenName(name), place, topic: topicOf(title), i };
  const found = [q, ...(format.queries ?? thingQueries)(asked)].map((query) => query.trim());
  return [...new Set(found.filter(Boolean))];
}

/** What a short is about, which helps to choose among clips. */
export const titleWords = ({ isOfAnything }: ShortsFormat, title: string): string[] =>
  isOfAnything ? [] : contentWords(topicOf(title));
