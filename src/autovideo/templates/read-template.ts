/** Templates from links and settings, which anybody may have written: what comes out of here can be drawn and applied. */
import * as v from 'valibot';
import {
  type Aspect,
  isAspect,
  itemFields,
  plainColour,
  plainSize,
  type SavedField,
  TEXT_FONTS,
  TEXT_SIZES,
} from '../../video/core';
import type { TemplateSlot, TemplateText, VideoTemplate } from './record';

/** A talk of hours without its pauses has fewer. */
const MOST_SLOTS = 3000;
const MOST_TEXTS = 3000;
const LONGEST_TEXT = 10_000;
/** A day, in seconds. */
const LONGEST = 86_400;
/** Times of slots are rounded to this. */
export const SHORTEST = 0.01;

/** What a template's text never has: it gets its own when it comes into a video. */
export const NOT_IN_TEMPLATES: ReadonlySet<string> = new Set(['id', 'lane', 'words', 'kf', 'arranged']);

const seconds = v.pipe(plainSize, v.maxValue(LONGEST));
const length = v.pipe(seconds, v.minValue(SHORTEST));

/** Names of families go into addresses and style sheets. */
const font = v.custom<string>(
  (name) =>
    typeof name === 'string' && (Boolean(TEXT_FONTS.find(name)) || /^g:[\p{L}\d][\p{L}\d ]{0,60}$/u.test(name)),
);

/** Stricter than in projects, which are one's own. */
const TEXT_RULES: Readonly<Record<string, v.GenericSchema>> = {
  text: v.pipe(v.string(), v.maxLength(LONGEST_TEXT)),
  start: seconds,
  dur: length,
  font,
  size: v.picklist(Object.keys(TEXT_SIZES)),
  weight: v.picklist([100, 200, 300, 400, 500, 600, 700, 800, 900]),
};

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function readField({ id, schema }: SavedField, value: unknown): [string, unknown][] {
  const read = v.safeParse(schema, value);
  const strict = read.success && TEXT_RULES[id] ? v.safeParse(TEXT_RULES[id], read.output) : read;
  return strict.success && strict.output !== undefined ? [[id, strict.output]] : [];
}

/** The fields of a text that projects may have, as far as they are sound. */
function readLook(raw: unknown): Record<string, unknown> | null {
  if (!isRecord(raw)) return null;
  return Object.fromEntries(
    itemFields
      .rows()
      .filter(({ id, onlyStored }) => !onlyStored && !NOT_IN_TEMPLATES.has(id) && raw[id] !== undefined)
      .flatMap((row) => readField(row, raw[row.id])),
  );
}

const look = v.pipe(v.unknown(), v.transform(readLook));

const text = v.pipe(
  look,
  v.check((found) => found?.['start'] !== undefined && found['dur'] !== undefined),
  v.transform((found) => ({ text: '', ...found }) as unknown as TemplateText),
);

/** Those that are whole. */
function readTexts(list: unknown[]): TemplateText[] {
  return list.flatMap((raw) => {
    const read = v.safeParse(text, raw);
    return read.success ? [read.output] : [];
  });
}

const field = (id: string) =>
  v.pipe(
    v.unknown(),
    v.transform((value) => {
      const read = v.safeParse(itemFields.find(id)!.schema, value);
      return read.success ? read.output : undefined;
    }),
  );

function withoutMissing<T extends object>(record: T): T {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;
}

const slot = v.pipe(
  v.object({
    dur: length,
    fit: v.optional(v.fallback(v.picklist(['fill', 'fit', 'blur']), 'fill')),
    speed: v.optional(v.fallback(v.pipe(v.number(), v.minValue(0.1), v.maxValue(16)), 1)),
    fx: v.optional(field('fx')),
    efx: v.optional(field('efx')),
    tr: v.optional(field('tr')),
  }),
  v.transform((read): TemplateSlot => {
    const found = withoutMissing(read) as TemplateSlot;
    // Tables of colours belong to the video that the template was made of.
    return found.fx?.lut ? { ...found, fx: { ...found.fx, lut: null } } : found;
  }),
);

const name = v.pipe(
  v.string(),
  v.transform((given) => given.trim().slice(0, 120)),
  v.minLength(1),
);
const key = v.pipe(v.string(), v.regex(/^[\w-]{1,60}$/));
const orNone = <S extends v.GenericSchema>(schema: S) => v.optional(v.fallback(v.nullish(schema), undefined));

const Template = v.object({
  v: v.optional(v.fallback(v.optional(v.literal(1)), undefined)),
  id: v.fallback(key, 'link'),
  name: v.fallback(name, 'My template'),
  aspect: orNone(v.custom<Aspect>(isAspect)),
  bg: orNone(plainColour),
  slots: v.pipe(v.array(slot), v.minLength(1), v.maxLength(MOST_SLOTS)),
  texts: v.fallback(v.pipe(v.array(v.unknown()), v.maxLength(MOST_TEXTS), v.transform(readTexts)), []),
  caps: orNone(v.picklist(['words', 'lines'])),
  capStyle: orNone(look),
  music: orNone(key),
  musicVol: orNone(v.pipe(v.number(), v.minValue(0), v.maxValue(2))),
  q: orNone(v.pipe(v.string(), v.maxLength(200))),
  vv: orNone(key),
  look: orNone(key),
});

/** `null` when it is no template, or one without a place for clips. */
export function readTemplate(raw: unknown): VideoTemplate | null {
  const read = v.safeParse(Template, raw);
  return read.success ? (withoutMissing(read.output) as VideoTemplate) : null;
}

const formatted = (count: number) => count.toLocaleString('en');

/** Why this couldn't be read again, for the user; empty when it can. */
export function tooMuchIn({ slots, texts }: Pick<VideoTemplate, 'slots' | 'texts'>): string {
  const counts = [
    [slots.length, MOST_SLOTS, 'clips'],
    [texts.length, MOST_TEXTS, 'texts'],
    [Math.max(0, ...texts.map(({ text: said }) => said.length)), LONGEST_TEXT, 'letters in a text'],
  ] as const;
  const over = counts.find(([count, most]) => count > most);
  if (!over) return '';
  const [count, most, what] = over;
  return `This video has ${formatted(count)} ${what}. A template takes ${formatted(most)} at most.`;
}
