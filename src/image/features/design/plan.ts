/** Asks the language model what a design should say and show. */
import * as v from 'valibot';
import { parseAiJson } from '../../../shell';
import { IM_ICONS } from '../../core';
import { GEN_SIZES } from '../../templates';
import { designAiText } from './ai-words';

/**
 * These names are compared letter by letter in `options.ts`: the last three have branches of their
 * own there, the others are looked up in `GEN_SIZES`. A name changed in one place only would
 * quietly get the first size.
 */
const DESIGN_FORMATS: readonly string[] = [
  ...GEN_SIZES.map(([name]) => name),
  'Logo',
  'Business card',
  'A4 document',
];

/**
 * Each is also a key of `MOOD_PALETTES`; a mood that isn't found there gets the palettes of
 * 'bright'.
 */
const MOODS = ['dark', 'light', 'bright', 'elegant', 'playful', 'calm'] as const;

/** Models write numbers for texts now and then, and leave out what they have nothing for. */
const text = v.fallback(
  v.pipe(
    v.union([v.string(), v.number()]),
    v.transform((value) => String(value).trim()),
  ),
  '',
);

/**
 * Lenient by design: a missing or wrong value becomes empty instead of failing the plan. `format`,
 * `mood` and `icon` are any text here, so their readers must cope with unknown names.
 */
const Plan = v.object({
  format: text,
  /** A few words above the title. */
  kicker: text,
  title: text,
  subtitle: text,
  /** What the button says. */
  cta: text,
  details: text,
  list: v.fallback(v.array(text), []),
  /** A number or price that matters. */
  number: text,
  image_prompt: text,
  mood: text,
  icon: text,
});

export type DesignPlan = v.InferOutput<typeof Plan>;

/** Only the title must be there. */
export type GivenPlan = Pick<DesignPlan, 'title'> & Partial<DesignPlan>;

/**
 * Fills the gaps of a partial plan through the same schema. A plan that has been through it before
 * comes out unchanged.
 */
export const fullPlan = (given: GivenPlan): DesignPlan => v.parse(Plan, given);

const LONGEST_WISH = 600;

function instructions(): string {
  // The values go into the prompt as they are, so those that stand for text carry their own
  // quotes: `"title": "short headline, max 6 words"`. The keys must match those of `Plan`.
  const keys = {
    format: `one of ${JSON.stringify(DESIGN_FORMATS)}`,
    kicker: '"2-4 word label"',
    title: '"short headline, max 6 words"',
    subtitle: '"one sentence, max 16 words"',
    cta: '"2-3 word button text"',
    details: '"date, time, place or website if relevant, else a short tagline"',
    list: '["three short points"]',
    number: '"a short number or price that matters, or empty"',
    image_prompt: '"a vivid description of a photo or illustration that fits, or empty if no picture suits"',
    mood: `one of ${JSON.stringify(MOODS)}`,
    icon: `one of ${JSON.stringify(Object.keys(IM_ICONS))}`,
  };
  const described = Object.entries(keys).map(([key, value]) => `"${key}": ${value}`);
  return [
    'You are a senior graphic designer. The user describes something to design. Reply with JSON only, no other words, using exactly these keys:',
    `{${described.join(', ')}}`,
    'Write the copy in the same language as the user. Make it specific to what they asked, natural and human, never generic. Use real details they gave.',
  ].join('\n');
}

export async function imDesignFromPrompt(wish: string, signal?: AbortSignal): Promise<DesignPlan> {
  const reply = await designAiText(instructions(), wish.slice(0, LONGEST_WISH), 600, 0.8, signal);
  const plan = v.safeParse(Plan, parseAiJson(reply));
  // An object without a title passes the schema with an empty one, so the title is checked
  // separately.
  if (!plan.success || !plan.output.title) {
    throw new Error("The AI couldn't plan that design. Try describing it a little differently.");
  }
  return plan.output;
}
