import { plainLetters } from '../../../shell';
import type { VideoTemplate } from '../record';

export interface TemplateSearch {
  /** "All", or one of the chips. */
  category: string;
  words: string;
  /** An aspect; empty for any. */
  shape: string;
}

/** What people look for who would be glad of a whole category. */
const ALSO_CALLED: Readonly<Record<string, string>> = { Food: 'restaurant cafe menu' };

/** Those that are called so come first, then those that show it. */
export function findTemplates(
  templates: readonly VideoTemplate[],
  { category, words, shape }: TemplateSearch,
): VideoTemplate[] {
  const wanted = plainLetters(words).split(/\s+/);
  const isIn = (...told: readonly string[]) => {
    const text = plainLetters(told.join(' '));
    return wanted.every((word) => text.includes(word));
  };
  const byName: VideoTemplate[] = [];
  const byPictures: VideoTemplate[] = [];
  for (const template of templates) {
    const { name, cat = '', style = '', prev, aspect, q = '' } = template;
    if ((category !== 'All' && cat !== category) || (shape && aspect !== shape)) continue;
    const told = [name, cat, style, prev?.title ?? ''];
    if (isIn(...told)) byName.push(template);
    else if (isIn(...told, q, ALSO_CALLED[cat] ?? '')) byPictures.push(template);
  }
  return [...byName, ...byPictures];
}
