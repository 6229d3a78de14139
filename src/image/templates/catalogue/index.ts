/**
 * All templates: those made one by one, and those that make themselves from words. Loaded when somebody looks for one.
 */
import { once, publish } from '../../../shell';
import {
  type DesignTemplate,
  IM_LAYOUTS,
  IM_TEMPLATES,
  imUseTemplate,
  loadDesignFont,
  tplThumb,
} from '../../core';
import { ADDED_LAYOUTS } from '../layouts/added';
import { FMT26, FP26, LAYS26, PAL26, TH26 } from '../topics';
import { buildCatalogue } from './build';
import { type TemplateSearch, templateSearch } from './search';
import { type VirtualCatalogue, virtualCatalogue } from './variants';

export type { TemplateList } from './search';

export interface Catalogue extends TemplateSearch {
  /**
   * Read-only for those who get it, but not fixed in length: making a design through VC26 appends
   * it here.
   */
  readonly IM_TEMPLATES: readonly DesignTemplate[];
  readonly VC26: VirtualCatalogue;
}

export const openCatalogue = once(async (): Promise<Catalogue> => {
  for (const [id, make] of Object.entries(ADDED_LAYOUTS)) IM_LAYOUTS.add({ id, make });
  // Fills the shared array in place, so whoever imported it sees the templates too. A second run
  // would append them all again, so this must happen once.
  IM_TEMPLATES.push(...buildCatalogue());
  // Variants and search get the very array that was filled above, not a copy. The places they hand
  // out are indexes into it, and useTpl passes such an index on.
  const VC26 = virtualCatalogue(IM_TEMPLATES);
  const search = templateSearch(IM_TEMPLATES, VC26);
  publish('__velmoranImage', {
    ...{ VC26, imTplList26: search.imTplList26, PAL26, FP26, FMT26, LAYS26, TH26 },
    tplThumb: (canvas: HTMLCanvasElement, template: DesignTemplate) => tplThumb(canvas, template),
    font: (family: string) => loadDesignFont(family),
    useTpl: (index: number) => imUseTemplate(index),
  });
  return { IM_TEMPLATES, VC26, ...search };
});

export const loadCatalogue = async (): Promise<readonly DesignTemplate[]> =>
  (await openCatalogue()).IM_TEMPLATES;
