/** Chooses what to show of what is said: a few things that can be seen, well apart from each other. */
import type { TimedWord } from '../../../audio/dsp';
import { joinWords, type Language, languageOf } from '../../../shell';
import { isTelling, plainWord } from '../../telling-words';
import { BROLL_STOP_WORDS, BROLL_WEAK_WORDS } from './words';

export interface BrollPick {
  /** The keyword. */
  k: string;
  /** When it is said, in seconds. */
  t: number;
}

/** What follows them is most often a thing. */
const DETERMINERS = new Set(
  'a an the my our your his her their some this that these those of every each'.split(' '),
);

/** Shorter words with these endings are verbs and adverbs. */
const NO_THING = /(?:ing|ly|ed)$/;
const SURE_LENGTH = 8;

/** So long the speaker is seen at first, and in the end. */
const AFTER_START = 2.5;
const BEFORE_END = 2;
const LEAST_SPACING = 5;

const lettersOf = (word: string, language: Language | '') =>
  plainWord(word, language)
    .replace(/[^\p{L}\p{M}'-]/gu, '')
    .replace(/'s$/, '');

function isKeyword(word: string, language: Language | ''): boolean {
  if (!isTelling(word, language, BROLL_STOP_WORDS)) return false;
  if (language && language !== 'en') return true;
  return !BROLL_WEAK_WORDS.has(word) && (word.length >= SURE_LENGTH || !NO_THING.test(word));
}

interface Use {
  times: number[];
  isThing: boolean;
}

/** Moments for at most twice as many clips as are wanted, since not each of them will find one. */
export function brollPicks(words: readonly TimedWord[], duration: number, max: number): BrollPick[] {
  const language = languageOf(joinWords(words.map(({ w }) => w)));
  const plain = words.map(({ w }) => lettersOf(w, language));
  const uses = new Map<string, Use>();
  for (const [i, word] of plain.entries()) {
    if (!isKeyword(word, language)) continue;
    const use = uses.get(word) ?? { times: [], isThing: false };
    use.times.push(words[i]!.s);
    use.isThing ||= plain.slice(Math.max(0, i - 2), i).some((before) => DETERMINERS.has(before));
    uses.set(word, use);
  }
  const rank = ([word, { times, isThing }]: [string, Use]) =>
    2 * times.length + (isThing ? 3 : 0) + word.length / 10;
  const spacing = Math.max(LEAST_SPACING, duration / (max + 1));
  const picks: BrollPick[] = [];
  for (const [k, { times }] of [...uses].sort((a, b) => rank(b) - rank(a))) {
    if (picks.length >= 2 * max) break;
    const t = times.find(
      (time) =>
        time > AFTER_START &&
        time < duration - BEFORE_END &&
        picks.every((other) => Math.abs(other.t - time) > spacing),
    );
    if (t !== undefined) picks.push({ k, t });
  }
  return picks.sort((a, b) => a.t - b.t);
}
