/** Which words of a title or a row say what can be seen. */

/** In small letters, with plain and with curly apostrophes. */
const STOP_WORDS: ReadonlySet<string> = new Set(
  `a an the of on in at to for and or is are was be by with my your his her its it this that these those than then from as about
  into over under very really just still every all any some no not never you we they i me us them our their what which who how
  why when where there here one two three four five six seven eight nine ten first last best worst top time times day days year
  years ever only can could would should will much many more most less least has have had does do did get gets got make makes
  made long longer can’t cant dont don’t won’t isn’t lot lots up out off live living being eat use watch play go own become
  always weighs weigh billions millions thousands hundreds tonnes kilos grams hours minutes seconds bigger smaller lasts
  completely around almost grains now later ago vs versus`.split(/\s+/),
);

const bare = (text: string) => text.replace(/[^\p{L}\p{N}\s'’-]/gu, ' ');
const wordsOf = (text: string) => bare(text).split(/\s+/).filter(Boolean);

/** Those that mean something by themselves, in small letters. */
export const contentWords = (text: string): string[] =>
  wordsOf(text.toLowerCase()).filter((word) => !STOP_WORDS.has(word) && !/^\d+$/.test(word));

const RANK = /^(?:top|best|worst)\s+\d+\s*/i;
const KIND =
  /^(?:blind ranking|ranking|tier list|rating|guess the|rank these|red flag or green flag|would you rather|this or that|(?:\d+ )?facts about):?\s*/i;
const ASIDE = /\bin \d+ seconds\b|\bof all time\b|\b(?:from )?easiest to hardest\b/gi;

/** "Top 5 snacks of all time" is about snacks. */
export function topicOf(title: string): string {
  return bare(title.replace(RANK, '').replace(KIND, '').replace(ASIDE, ' ')).replace(/\s+/g, ' ').trim();
}

/** The one or two words that say most: names, else the longest. */
export function keyWords(text: string): string {
  const names = wordsOf(text)
    .slice(1)
    .filter((word) => /^\p{Lu}/u.test(word) && !STOP_WORDS.has(word.toLowerCase()));
  if (names.length > 0) return names.slice(0, 2).join(' ').toLowerCase();
  return contentWords(text)
    .filter((word) => word.length > 2)
    .sort((a, b) => b.length - a.length)
    .slice(0, 2)
    .join(' ');
}
