/** A ready text for posting a clip. */
import { sentencesOf } from '../../audio/dsp';
import { joinWords, languageOf } from '../../shell';
import type { Aspect } from '../../video/core';
import { isTelling, plainWord } from '../telling-words';
import { shortened } from './scoring';
import type { ClipAnalysis, ClipRecord, PostText } from './types';

/** Words that say nothing of what a clip is about. */
export const POST_STOP_WORDS: ReadonlySet<string> = new Set(
  `the a an and or but so if then than that this these those there here where when what which who whom whose why how
  i you he she it we they me him her us them my your his its our their mine yours ours theirs myself yourself itself
  themselves is am are was were be been being do does did done doing have has had having will would shall should can
  could may might must of in on at to from by with about into over after before under again through between out up down
  off for as not no nor only own same too very just also even still ever never always really actually basically
  literally maybe like well okay yeah yes gonna wanna gotta kinda sorta um uh hmm some any all both each every more most
  other another such much many little because while until since though although don't doesn't didn't can't won't
  isn't aren't wasn't weren't it's that's there's i'm you're we're they're i've you've we've they've i'll you'll we'll
  let's what's people person time times thing things something anything everything nothing someone anyone everyone
  know think want going come came goes went make made makes take took said says tell told look looks right good great
  back first last next back kind sort stuff today`
    .split(/\s+/)
    .flatMap((word) => [word, word.replaceAll("'", '')]),
);

const LONGEST_HOOK = 140;
const MOST_TAGS = 4;

/**
 * Counts the telling words and makes tags of the most frequent. Different forms of a word are
 * counted apart.
 */
function tagsFrom(words: readonly string[]): string[] {
  const counts = new Map<string, number>();
  // Judged from all the words together, since a single one says too little about its language.
  const language = languageOf(joinWords(words));
  for (const word of words) {
    // Punctuation inside a word goes too, so “don't” arrives as “dont”; that is why the stop words
    // are also listed without apostrophes. Combining marks stay, because some scripts can't spell
    // without them.
    const letters = plainWord(word, language).replace(/[^\p{L}\p{M}\p{N}]/gu, '');
    if (!isTelling(letters, language, POST_STOP_WORDS)) continue;
    counts.set(letters, (counts.get(letters) ?? 0) + 1);
  }
  // Most frequent first, then the longer word. The sort is stable, so words equal in both keep the
  // order in which they were first said.
  return [...counts]
    .sort(([a, often], [b, less]) => less - often || b.length - a.length)
    .slice(0, MOST_TAGS)
    .map(([word]) => `#${word}`);
}

/**
 * Without words the hook is made from an empty text, and only the usual tags are left.
 */
export function postText(
  { s, e, title }: Pick<ClipRecord, 's' | 'e' | 'title'>,
  words: ClipAnalysis['words'],
  format: Aspect,
): PostText {
  // A word counts when more than 0.05 s of it reaches into the clip. For a clip from 10 s, one
  // that ends at 10.04 is left out and one that ends at 10.2 is in.
  const said = (words ?? []).filter((word) => word.e > s + 0.05 && word.s < e - 0.05).map(({ w }) => w);
  // Punctuation may come as a word of its own: “degrees , even” becomes “degrees, even”.
  const text = joinWords(said).replace(/\s+([,.!?;:])/g, '$1');
  const sentence = sentencesOf(text)[0] ?? '';
  const usual = format === '16:9' ? '#youtube #video' : '#shorts #reels #fyp';
  return { title, hook: shortened(sentence, LONGEST_HOOK), tags: [...tagsFrom(said), usual].join(' ') };
}

/** The text as it is copied. */
export const postedText = ({ title, hook, tags }: PostText): string =>
  [title, hook, tags].filter((part) => part.trim()).join('\n\n');
