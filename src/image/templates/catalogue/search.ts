/** Finds templates by what people type. */
import type { DesignTemplate } from '../../core';
import { BASE_TOPICS, FMT26 } from '../topics';
import { searchedLetters } from './letters';
import type { SearchPrep, VirtualCatalogue } from './variants';
import { AHEAD, varied } from './variety';
import { asParts, asWords, sizesMeant, type Wish, wishesOf } from './wishes';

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
  templateCount(category: string): number;
}

/** Over the finished list of templates. */
export function templateSearch(templates: readonly DesignTemplate[], VC26: VirtualCatalogue): TemplateSearch {
  const real = templates.slice(0, VC26.nReal).map((template, index) => {
    const tags = ` ${searchedLetters(template.tags ?? '')} `;
    return {
      ...{ template, index, tags },
      names: ` ${searchedLetters(template.slice(0, 2).join(' '))} `,
      isMilestone: tags.startsWith(MILESTONE),
    };
  });
  type Row = (typeof real)[number];

  const meets = ({ tags }: Row, wishes: readonly Wish[], part: keyof Wish) =>
    wishes.every((wish) => wish[part].some((word) => tags.includes(word)));

  /** How far its words are from those that were typed. */
  const distance = ({ tags }: Row, wishes: readonly Wish[]) =>
    wishes.reduce((sum, { all }) => sum + all.findIndex((word) => tags.includes(word)), 0);

  /** "Restaurant menu", "Photographer business card": others have no such thing, and would stand before it by thousands. */
  const isMeant = ({ template, names, tags }: Row, wishes: readonly Wish[]) => {
    const has = (text: string, { all }: Wish) => all.some((word) => text.includes(` ${word.trim()} `));
    const isThing = ({ all }: Wish) => all.some((word) => THINGS.includes(word.trim()));
    return (
      !ENDLESS_SIZES.has(template[1]) &&
      wishes.some((wish) => isThing(wish) && has(names, wish)) &&
      wishes.every((wish) => has(names, wish) || (isSizeNamed(template, wishes) && has(tags, wish)))
    );
  };

  /** Made one by one, or about the one topic that has no endless designs. */
  const isOneOfFew = ({ template, isMilestone }: Row, wishes: readonly Wish[]) =>
    !template.gen || (isMilestone && wishes.some(({ own }) => own.some((word) => THANKS.includes(word))));

  const comesFirst = (row: Row, wishes: readonly Wish[]) =>
    (row.template.show && meets(row, wishes, 'near')) ||
    (isOneOfFew(row, wishes) && meets(row, wishes, 'own')) ||
    isMeant(row, wishes);

  /** In the size that was named, and by the very words that were typed. */
  function* nearerSearches(wishes: readonly Wish[], category: string): Generator<SearchPrep> {
    if (wishes.length === 0) return;
    const sizes = sizesMeant(wishes);
    yield VC26.prep(
      wishes.map(({ own }) => own),
      category,
      sizes,
    );
    if (sizes) yield VC26.prep(allOf(wishes), category, sizes);
  }

  /** As many endless designs as there is room for. Those come first that one of the nearer searches finds. */
  function endless(nearer: Iterable<SearchPrep>, search: SearchPrep, room: number): number[] {
    if (room <= 0) return [];
    const enough = room + AHEAD;
    const vids = new Set<number>();
    const add = (found: SearchPrep) => {
      // Looking for more than there are would take long.
      for (const vid of VC26.hits(found, 0, Math.min(enough, VC26.count(found)))) vids.add(vid);
      return vids.size >= enough;
    };
    for (const step of nearer) if (add(step)) break;
    if (vids.size < enough) add(search);
    return varied([...vids].slice(0, enough), room).map(VC26.mat);
  }

  function list(
    wishes: readonly Wish[],
    category: string,
    limit: number,
    nearer: Iterable<SearchPrep> = nearerSearches(wishes, category),
  ): TemplateList {
    const found = real.filter((row) => isIn(category, row.template) && meets(row, wishes, 'all'));
    const first = new Set(
      found.filter((row) => comesFirst(row, wishes)).sort((a, b) => distance(a, wishes) - distance(b, wishes)),
    );
    // Whoever wants a logo for a bakery can use any other.
    const others = real.filter(
      (row) => isIn(category, row.template) && isSizeNamed(row.template, wishes) && !found.includes(row),
    );
    const ahead = [...first, ...others];
    const search = VC26.prep(allOf(wishes), category);
    const indices = [
      ...ahead.map(({ index }) => index),
      ...endless(nearer, search, limit - ahead.length),
      ...found.flatMap((row) => (first.has(row) ? [] : [row.index])),
    ];
    return {
      total: found.length + others.length + VC26.count(search),
      list: indices.slice(0, limit).map((index) => [templates[index]!, index]),
    };
  }

  /** Designs that have one of the things, the rarest first. */
  function listAny(wishes: readonly Wish[], category: string, limit: number): TemplateList {
    const searches = wishes
      .map((wish) => ({ wish, search: VC26.prep([wish.all], category) }))
      .sort((a, b) => VC26.count(a.search) - VC26.count(b.search));
    const any = {
      typed: searches.flatMap(({ wish }) => wish.typed),
      near: searches.flatMap(({ wish }) => wish.near),
      own: searches.flatMap(({ wish }) => wish.own),
      all: searches.flatMap(({ wish }) => wish.all),
    };
    return list(
      [any],
      category,
      limit,
      searches.map(({ search }) => search),
    );
  }

  return {
    imTplList26(text, category, limit) {
      const query = text.toLowerCase().trim();
      const wishes = wishesOf(query);
      const ways = [wishes.map(asWords), wishes.map(asParts)];
      for (const way of ways) {
        const found = list(way, category, limit);
        if (found.total > 0 && (wishes.length > 0 || !query)) return found;
      }
      if (wishes.length > 1) {
        const note = `No designs have all of “${query}”, so here are designs that match part of it.`;
        for (const way of ways) {
          const found = listAny(way, category, limit);
          if (found.total > 0) return { ...found, note };
        }
      }
      const note = `Nothing matched “${query}” yet, so here are popular designs. Try a word like birthday, sale, menu or wedding.`;
      return { ...list([], category, limit), note };
    },

    templateCount: (category) =>
      VC26.catN(category) + real.filter(({ template }) => isIn(category, template)).length,
  };
}

const allOf = (wishes: readonly Wish[]) => wishes.map(({ all }) => all);

/** What people print or use again and again. Only these templates are made for it. */
const THINGS = ['card', 'logo', 'menu', 'letter', 'letterhead', 'certificate', 'document'];

const MILESTONE = ` ${searchedLetters(BASE_TOPICS['thanks']!.label)} `;
const THANKS = `${MILESTONE}thank you thanks followers `;

const ENDLESS_SIZES = new Set(FMT26.map(([size]) => size));

/** "Business card", "Logo": sizes of which there are few designs. */
const isSizeNamed = ({ 1: size }: DesignTemplate, wishes: readonly Wish[]) =>
  !ENDLESS_SIZES.has(size) &&
  searchedLetters(size)
    .split(' ')
    .every((word) => wishes.some(({ typed }) => typed.includes(word)));

const isIn = (category: string, { cat }: DesignTemplate) => category === 'All' || category === cat;
