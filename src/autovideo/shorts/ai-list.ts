/** Lists by the site's language model, for topics that the bank of ideas doesn't have. */
import * as v from 'valibot';
import { AiRefusal, isCancel, parseAiJson } from '../../shell';
import type { ShortsFormat } from './formats';
import { outside } from './outside';
import type { ShortsIdea } from './rows-of-list';

type Rules = readonly [title: string, items: string];

/** What each format needs: its title, and what its items are. */
function aiFormatRules(key: string, count: number): Rules {
  const countdown: Rules = [
    `"Top ${count} …" with the topic`,
    `a countdown in the order shown, from #${count} to #1; place is the rank as a number; keep the best or most surprising for #1`,
  ];
  const blind: Rules = [
    '"Blind ranking: …"',
    `in random order; place is a different rank for each, from 1 (best) to ${count}, well mixed`,
  ];
  const rules: Readonly<Record<string, Rules>> = {
    top5: countdown,
    top10: countdown,
    blind5: blind,
    blind10: blind,
    easyhard: [
      '"… from easiest to hardest"',
      `ordered from easiest to hardest; place counts from 1 to ${count}`,
    ],
    comment: ['"Rank these …"', `${count} things that viewers argue about; no place`],
    tier: ['"Tier list: …"', 'place is one of S, A, B, C, D, spread like a real opinion'],
    rate: ['"Rating …"', 'place is an honest whole score from 1 to 10; varied, at least one low and one high'],
    flags: [
      '"Red flag or green flag: …" with a theme, such as dating, roommates, work or friends',
      'name is a behaviour of at most 7 words; place is "red" or "green", both mixed',
    ],
    guess: [
      '"Guess the … in 3 seconds", with country, animal, food, city, sport, car brand or similar',
      'name is the answer in one or two words; search shows it without giving the name away',
    ],
    price: [
      '"Guess the price" or a variation of it',
      'name is a thing of 1 to 4 words; place is a realistic price in euros such as "€89" or "€3.50", from cheap to surprisingly expensive',
    ],
    facts: [
      `"${count} facts about …" with the topic`,
      'name is one true, surprising fact of at most 14 words that can be checked',
    ],
    wyr: [
      '"Would you rather…"',
      'exactly 2 items whose names start with "A: " and "B: ", at most 6 words each',
    ],
    thisorthat: [
      '"This or that?" or "This or that: …"',
      `${count} items that form ${count / 2} pairs, in order; one or two words each`,
    ],
    expreal: [
      'what was tried',
      'exactly the two names EXPECTATION and REALITY; the first search shows it done perfectly, the second shows it going wrong',
    ],
    thennow: [
      'something that has changed over time',
      'exactly 2 items named by years such as 2006 and 2026; the searches show the old and the modern version',
    ],
    day1: [
      '"100 days of …" or "Day 1 vs day 100: …"',
      'exactly the names DAY 1 and DAY 100; the searches show a beginner and an expert',
    ],
    versus: [
      '"X vs Y" with two things that could compete, never real people',
      'items are rounds named by a category of 1 to 3 words; place is "a" when the first in the title wins, "b" for the second, or "draw"; search shows the winner of the round',
    ],
  };
  return rules[key] ?? ['a catchy title', ''];
}

function system({ k, name }: ShortsFormat, count: number): string {
  const [title, items] = aiFormatRules(k, count);
  return [
    'You come up with ideas for viral short videos for TikTok, Reels and Shorts.',
    'Reply with JSON only: {"title": "", "cta": "", "items": [{"name": "", "place": "", "search": ""}]}.',
    'title: at most 7 words. cta: a short last line that gets comments, at most 7 words, with at most one emoji, at its end.',
    'For each item: name is the text on screen; place follows the rules below; search is an English stock video search of 1 to 3 words that shows exactly that item.',
    `Format: ${name}. Title: ${title}. Exactly ${count} items${items && `: ${items}`}.`,
    "English, fun and natural, things that everyone knows, nothing offensive, no real people's names. Every search is different and specific, never a generic word.",
  ].join('\n');
}

const MOST_AVOIDED = 12;

function prompt(topic: string, recent: readonly string[]): string {
  const avoided = recent.slice(-MOST_AVOIDED).join('; ');
  return [
    topic ? `Make it about: ${topic}.` : 'Pick a fresh, popular topic.',
    ...(avoided ? [`Don't repeat any of these: ${avoided}.`] : []),
    `Idea number ${Math.floor(Math.random() * 100_000)}.`,
  ].join(' ');
}

const text = v.fallback(v.pipe(v.union([v.string(), v.number()]), v.transform(String)), '');
const Item = v.object({
  name: text,
  place: text,
  search: text,
});
const Answer = v.object({ title: text, cta: text, items: v.array(v.unknown()) });

function readAnswer(reply: unknown): ShortsIdea | null {
  const read = v.safeParse(Answer, parseAiJson(reply));
  if (!read.success) return null;
  const items = read.output.items.flatMap((item) => {
    const one = v.safeParse(Item, item);
    return one.success && one.output.name.trim() ? [one.output] : [];
  });
  return items.length > 0 ? { ...read.output, items } : null;
}

/** Asking once more won't help. */
const isFinal = (error: unknown) =>
  isCancel(error) ||
  (error instanceof AiRefusal && (['budget', 'limit'].includes(error.code) || error.status === 503));

/** Fails with an `AiRefusal`. */
export async function aiShortsList(
  format: ShortsFormat,
  count: number,
  topic: string,
  recent: readonly string[],
): Promise<ShortsIdea> {
  for (const freedom of [1, 0.7]) {
    try {
      const reply = await outside.ai(system(format, count), prompt(topic, recent), 160 + 45 * count, freedom);
      const idea = readAnswer(reply);
      if (idea) return idea;
    } catch (error) {
      if (isFinal(error)) throw error;
    }
  }
  throw new AiRefusal('ai');
}
