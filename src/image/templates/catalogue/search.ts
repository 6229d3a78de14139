/** Finds templates by what people type. */
import type { DesignTemplate } from '../../core';
import { FMT26 } from '../topics';
import { PHRASES, TEMPLATE_SYNONYMS } from './synonyms';
import type { VirtualCatalogue, WordGroup } from './variants';

export interface TemplateList {
  /** How many match, shown or not. */
  readonly total: number;
  /** Up to the limit, each with its place in the list of all. */
  readonly list: (readonly [template: DesignTemplate, index: number])[];
  /** For the user, when these aren't quite what was looked for. */
  readonly note?: string;
}

export interface TemplateSearch {
  imTplList26(text: string, category: string, limit: number): TemplateList;
  listTemplates(groups: readonly WordGroup[], category: string, limit: number): TemplateList;
  templateCount(category: string): number;
}

/** The word and others for it: one of them is enough. */
export function expandSearchWord(word: string): string[] {
  const single = word.replace(/s$/, '');
  const synonyms = [word, single].flatMap((known) => TEMPLATE_SYNONYMS.get(known) ?? []);
  return [...new Set([word, single, ...synonyms])].filter(Boolean);
}

/** Known phrases first, then each word that is left. */
function groupsOf(query: string): string[][] {
  let rest = ` ${query} `.replace(/\s+/g, ' ');
  const phrases = PHRASES.filter((phrase) => {
    const without = rest.replace(` ${phrase} `, ' ');
    const isIn = without !== rest;
    rest = without;
    return isIn;
  });
  return [...phrases, ...rest.split(' ').filter(Boolean)].map(expandSearchWord);
}

/** Typed in full, these would else be found in too many others: "car" in "card", "spa" in "Spanish". */
const SHORT = 3;

/** Only where a word begins: "book" is no part of "Facebook" then, and "nail" none of "thumbnail". */
const atWordStart = (group: WordGroup): string[] =>
  group.map((word) => (word.length > SHORT ? ` ${word}` : ` ${word} `));

/** Over the finished list of templates. */
export function templateSearch(templates: readonly DesignTemplate[], VC26: VirtualCatalogue): TemplateSearch {
  const real = templates.slice(0, VC26.nReal).map((template, index) => {
    const names = template.slice(0, 2).join(' ').toLowerCase();
    return { template, index, tags: ` ${template.tags ?? ''} `.toLowerCase(), names: ` ${names} ` };
  });

  function listTemplates(groups: readonly WordGroup[], category: string, limit: number): TemplateList {
    const found = real.filter(
      ({ template, tags }) =>
        isIn(category, template) && groups.every((group) => group.some((word) => tags.includes(word))),
    );
    /** "Business card", "Restaurant menu": others have no such thing, and thousands of them would stand before it. */
    const isMeant = ({ template, names }: (typeof real)[number]) =>
      !ENDLESS_SIZES.has(template[1]) &&
      groups.every((group) => group.some((word) => names.includes(` ${word.trim()} `))) &&
      groups.some((group) => group.some((word) => THINGS.includes(word.trim())));
    const search = VC26.prep(groups, category);
    const variants = groups.length > 0 ? VC26.count(search) : VC26.catN(category);
    const featured = found.filter(({ template }) => template.show);
    const meant = found.filter((row) => !row.template.show && isMeant(row));
    const others = found.filter((row) => !row.template.show && !isMeant(row));
    const first = [...featured, ...meant].slice(0, limit);
    const made = VC26.hits(search, 0, Math.min(variants, limit - first.length)).map(VC26.mat);
    const indices = [...first, ...others].map(({ index }) => index);
    indices.splice(first.length, 0, ...made);
    return {
      total: found.length + variants,
      list: indices.slice(0, limit).map((index) => [templates[index]!, index]),
    };
  }

  return {
    listTemplates,

    imTplList26(text, category, limit) {
      const query = text.toLowerCase().trim();
      const groups = groupsOf(query);
      const ways = [groups.map(atWordStart), groups];
      for (const way of ways) {
        const found = listTemplates(way, category, limit);
        if (found.total > 0 || groups.length === 0) return found;
      }
      if (groups.length > 1) {
        const note = `No designs have all of “${query}”, so here are designs that match part of it.`;
        for (const way of ways) {
          const found = listTemplates([[...new Set(way.flat())]], category, limit);
          if (found.total > 0) return { ...found, note };
        }
      }
      const note = `Nothing matched “${query}” yet, so here are popular designs. Try a word like birthday, sale, menu or wedding.`;
      return { ...listTemplates([], category, limit), note };
    },

    templateCount: (category) =>
      VC26.catN(category) + real.filter(({ template }) => isIn(category, template)).length,
  };
}

/** What people print or use again and again. Only these templates are made for it. */
const THINGS = ['card', 'logo', 'menu', 'letter', 'letterhead', 'certificate', 'document'];

const ENDLESS_SIZES = new Set(FMT26.map(([size]) => size));

const isIn = (category: string, { cat }: DesignTemplate) => category === 'All' || category === cat;
