/** Lists by the site's language model, for topics that the bank of ideas doesn't have. */
import * as v from 'valibot';
import { AiRefusal, isCancel, parseAiJson } from '../../shell';
import type { ShortsFormat, ShortsIdea } from './format';
import { outside } from './outside';

/**
 * The keys asked for here are the ones that Answer and Item read, so they have to change together.
 */
function system({ name, rules }: ShortsFormat, count: number): string {
  const [title, items] = rules(count);
  return [
    'You come up with ideas for viral short videos for TikTok, Reels and Shorts.',
    'Reply with JSON only: {"title": "", "cta": "", "items": [{"name": "", "place": "", "search": ""}]}.',
    'title: at most 7 words. cta: a short last line that gets comments, at most 7 words, with at most one emoji, at its end.',
    'For each item: name is the text on screen; place follows the rules below; search is an English stock video search of 1 to 3 words that shows exactly that item.',
    `Format: ${name}. Title: ${title}. Exactly ${count} items: ${items}.`,
    "English, fun and natural, things that everyone knows, nothing offensive, no real people's names. Every search is different and specific, never a generic word.",
  ].join('\n');
}

const MOST_AVOIDED = 12;

/**
 * Just the last 12 entries are named, to keep the request short. The random number makes two
 * requests about the same topic differ.
 */
function prompt(topic: string, recent: readonly string[]): string {
  const avoided = recent.slice(-MOST_AVOIDED).join('; ');
  return [
    topic ? `Make it about: ${topic}.` : 'Pick a fresh, popular topic.',
    ...(avoided ? [`Don't repeat any of these: ${avoided}.`] : []),
    `Idea number ${Math.floor(Math.random() * 100_000)}.`,
  ].join(' ');
}

/**
 * A price may come as a number: 89 is read as "89". Anything else that isn't text becomes empty
 * instead of failing the whole answer.
 */
const text = v.fallback(v.pipe(v.union([v.string(), v.number()]), v.transform(String)), '');
const Item = v.object({
  name: text,
  place: text,
  search: text,
});
/**
 * Items stay unknown here, so that a malformed one is dropped later without losing the list.
 */
const Answer = v.object({ title: text, cta: text, items: v.array(v.unknown()) });

function readAnswer(reply: unknown): ShortsIdea | null {
  const read = v.safeParse(Answer, parseAiJson(reply));
  if (!read.success) return null;
  // Entries without a name are left out, so the list may be shorter than was asked for.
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
  // The second try asks with a lower value. An unusable answer or a passing error leads on to it,
  // while a final refusal or a cancel leaves at once.
  for (const freedom of [1, 0.7]) {
    try {
      // The third value grows with the list: 5 items give 160 + 225 = 385.
      const reply = await outside.ai(system(format, count), prompt(topic, recent), 160 + 45 * count, freedom);
      const idea = readAnswer(reply);
      if (idea) return idea;
    } catch (error) {
      if (isFinal(error)) throw error;
    }
  }
  // Reached when both tries brought nothing usable, so callers get an error and not an empty list.
  throw new AiRefusal('ai');
}
