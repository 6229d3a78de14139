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
  const wanted = words.toLowerCase().split(/\s+/);
  return templates.filter(({ name, cat = '', style = '', prev, aspect }) => {
    if (category !== 'All' && cat !== category) return false;
    if (shape && aspect !== shape) return false;
    const told = [name, cat, style, prev?.title ?? ''].join(' ').toLowerCase();
    return wanted.every((word) => told.includes(word));
  });
}
