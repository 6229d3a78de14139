/** What a kind of short is: one record with all that the maker, the templates, the voice and the searches ask of it. */
import type { Choice } from '../../shell';
import type { TemplateText } from '../templates/record';
import type { ShortsLook, ShortsLookKey } from './looks';
import type { shortsText } from './texts';

/** A rank or score, a tier's letter, a price, "red" or "green", "a", "b" or "draw". */
export type Place = number | string;

export interface ShortsItem {
  name: string;
  place?: Place | undefined;
  /** Words to find its clip by, where the name isn't enough. */
  q?: string | undefined;
}

export interface RowLimits {
  min: number;
  max: number;
  /** So many come and go together. */
  step: number;
}

/** What stands beside each name. */
export interface PlaceField {
  readonly label: string;
  /** For so many rows. Without choices, something is typed. */
  choices?(rows: number): readonly Choice[];
  /** Each row has another rank. In a countdown those follow from the order of the rows. */
  readonly ranks?: 'any' | 'countdown';
  /** In a new row. */
  readonly usual: string;
  /** As it may be, whatever an idea says. */
  read(given: string): string;
}

// ---------------------------------------------------------------- What is seen and said

export interface DrawnRow {
  i: number;
  name: string;
  place: string;
  start: number;
  dur: number;
  /** From its start to its answer. */
  reveal: number;
}

export interface Drawing {
  look: ShortsLook;
  title: string;
  /** Seconds of the whole short. */
  total: number;
  rows: readonly DrawnRow[];
  text(...given: Parameters<typeof shortsText> extends [unknown, ...infer Rest] ? Rest : never): TemplateText;
  cue(k: string, t: number, vol: number): void;
}

/** One row, with signs as words. */
export interface Said {
  title: string;
  name: string;
  place: string;
  i: number;
  /** Rows. */
  n: number;
}

export interface ScriptLine {
  /** When its row begins. */
  a: string;
  /** With its answer. */
  b?: string;
}

/** A row for which a clip is searched. */
export interface Asked {
  title: string;
  name: string;
  place: unknown;
  /** What the title is about. */
  topic: string;
  i: number;
}

// ---------------------------------------------------------------- Lists

export interface ShortsIdea {
  title: string;
  cta?: string;
  items: readonly { name: string; search?: string | undefined; place?: Place | undefined }[];
  /** By which it is known, so that it doesn't come again soon. */
  key?: string;
}

export type Idea = Omit<ShortsIdea, 'cta'>;

/** The bank of ideas. It is handed in: only those who want a list load it. */
export type Ideas = typeof import('../ideas');

export interface Wanted {
  count: number;
  hasTopic: boolean;
  recent: readonly string[];
  /** The first of a list, in any order, that isn't used up and has to do with the topic. */
  draw<T>(list: readonly T[], keyOf: (entry: T) => string): T | undefined;
}

// ---------------------------------------------------------------- The record

export interface ShortsFormat {
  readonly k: string;
  readonly name: string;
  readonly blurb: string;
  /** Seconds for each row, as long as no voice needs more. */
  readonly dur: number;
  readonly music: string;
  /** Those that the catalogue of templates shows; the maker begins with the first. */
  readonly looks: readonly ShortsLookKey[];
  readonly title: string;
  /** The last line, which asks viewers for something. */
  readonly cta: string;
  readonly items: readonly ShortsItem[];

  readonly limits: RowLimits;
  /** Rows are called A, B, C, and viewers rank them. */
  readonly letters?: boolean;
  /** What a name is, where that isn't plain. */
  readonly nameLabel?: string;
  /** Names are whole sentences. */
  readonly isLong?: boolean;
  readonly place?: PlaceField;

  /** Seconds from a row's start to its answer when nobody speaks; missing where there is none. */
  answerAfter?(dur: number): number;
  /** Between a question that was read out and its answer, where a countdown runs. */
  readonly countdown?: number;
  layOut(drawing: Drawing): void;
  /** How many rows have passed when it shows best what it is. Lists do so at the end. */
  readonly stillAt?: number | 'end';
  /** Written on its card in the catalogue. */
  readonly cardLines?: readonly string[];

  say(said: Said): ScriptLine;
  /** Its first row says by itself what the short is about. */
  readonly isUntitled?: boolean;

  /** What to search for, the most exact first; missing where a row names a thing. */
  queries?(asked: Asked): string[];
  /** The title tells nothing about the clips. */
  readonly isOfAnything?: boolean;

  /** What a language model is told: about the title, and about the items. */
  rules(count: number): readonly [title: string, items: string];
  /** Last lines, one of which comes with an idea of the bank. */
  readonly ctas: readonly string[];
  /** A list of the bank that hasn't come lately, if there is one. */
  idea(ideas: Ideas, wanted: Wanted): Idea | undefined;
  /** One at random, of what suits everybody. */
  surprise(ideas: Ideas, count: number): Idea;
}

export const named = (names: string): ShortsItem[] => names.split(', ').map((name) => ({ name }));

export const placed = (names: string, places: readonly Place[]): ShortsItem[] =>
  named(names).map((item, i) => ({ ...item, place: places[i] }));

/** The place that is meant, in large or small letters. */
export const oneOf = (given: string, known: readonly string[], usual: string): string =>
  known.find((each) => each.toLowerCase() === given.toLowerCase()) ?? usual;
