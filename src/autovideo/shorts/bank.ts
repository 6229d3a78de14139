/** Lists from the bank of ideas, and random ones. Nobody is asked for them. */
import * as ideas from '../ideas';
import type { ShortsFormat, ShortsIdea, Wanted } from './format';
import { pickRandom, shuffled } from './random';

/** With a space before each word, so that "cat" isn't found in "vacation". */
const spaced = (text: string) => ` ${text.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, ' ')}`;

/** A list for the format that hasn't come lately; none when the bank has nothing about the topic. */
export function pickIdeaFromBank(
  format: ShortsFormat,
  count: number,
  recent: readonly string[],
  topic = '',
): ShortsIdea | undefined {
  const about = spaced(topic).trimEnd().replace(/s$/, '');
  const draw: Wanted['draw'] = (list, keyOf) => {
    const fresh = shuffled(list).filter((entry) => !recent.includes(keyOf(entry)));
    const named = fresh.find((entry) => spaced(keyOf(entry)).includes(about));
    // One that only has such a thing in it is better than none.
    return named ?? fresh.find((entry) => spaced(JSON.stringify(entry)).includes(about));
  };
  const idea = format.idea(ideas, { count, hasTopic: about !== '', recent, draw });
  return idea && { ...idea, cta: pickRandom(format.ctas) };
}

/** A random list. */
export const surpriseList = (format: ShortsFormat, count: number): ShortsIdea => format.surprise(ideas, count);
