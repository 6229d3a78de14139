/** The public catalogue of web fonts, and which of its families suit a search. */
import * as v from 'valibot';
import { Failure, FONT_INDEX, once } from '../../../shell';
import { fontAddress } from '../../core';

const texts = v.fallback(v.array(v.string()), []);
const Entry = v.object({
  family: v.pipe(v.string(), v.nonEmpty()),
  /** "serif" or "handwriting", say. */
  category: v.fallback(v.string(), ''),
  weights: v.fallback(v.array(v.number()), []),
  styles: texts,
  subsets: texts,
});
const Entries = v.array(v.fallback(v.nullable(Entry), null));

export type FontEntry = v.InferOutput<typeof Entry>;
export type FontCatalogue = ReadonlyMap<string, FontEntry>;

const fetchCatalogue = once(async (): Promise<FontCatalogue> => {
  const answer = await fetch(`${FONT_INDEX}/v1/fonts?type=google`);
  if (!answer.ok) throw new Failure('network');
  const entries = v.parse(Entries, await answer.json());
  const latin = entries.filter((entry) => entry?.subsets.includes('latin')) as FontEntry[];
  return new Map(latin.map((entry) => [entry.family, entry]));
});

/** Empty when it can't be had; then the next one to ask tries again. */
export function loadFontCatalogue(): Promise<FontCatalogue> {
  return fetchCatalogue().catch(() => new Map());
}

/** The stylesheet of a family with no more letters than the text needs. */
export function fontCssUrl(family: string, text: string): string {
  return `${fontAddress(family, '')}&text=${encodeURIComponent(text)}`;
}

export interface FontSearch {
  /** The user's own families, which belong to every category. */
  readonly own: readonly string[];
  readonly usual: readonly string[];
  readonly catalogue: FontCatalogue;
  /** Empty for all. */
  readonly category: string;
  readonly words: string;
}

/** The user's own, those that designs use most, then the whole catalogue by name. */
export function findFonts({ own, usual, catalogue, category, words }: FontSearch): string[] {
  const suits = (family: string) => !category || catalogue.get(family)?.category === category;
  const rest = [...catalogue.keys()].sort((a, b) => a.localeCompare(b, 'en'));
  const wanted = words.trim().toLowerCase();
  return [...new Set([...own, ...[...usual, ...rest].filter(suits)])].filter((family) =>
    family.toLowerCase().includes(wanted),
  );
}
