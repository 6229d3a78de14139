import { plainLetters } from '../../../shell';
import type { VideoTemplate } from '../record';

export interface TemplateSearch {
  /** "All", or one of the chips. */
  category: string;
  words: string;
  /** An aspect; empty for any. */
  shape: string;
}

export function findTemplates(
  templates: readonly VideoTemplate[],
  { category, words, shape }: TemplateSearch,
): VideoTemplate[] {
  const wanted = plainLetters(words).split(/\s+/);
  return templates.filter(({ name, cat = '', style = '', prev, aspect }) => {
    if (category !== 'All' && cat !== category) return false;
    if (shape && aspect !== shape) return false;
    const told = plainLetters([name, cat, style, prev?.title ?? ''].join(' '));
    return wanted.every((word) => told.includes(word));
  });
}
