/** All ready-made video templates. */
import { templateKinds } from '../kinds';
import type { VideoTemplate } from '../record';
import { TPL_IDEAS } from './ideas';
import { filedStarters } from './starters';
import { ideaTemplates } from './styles';
import { TRENDING_TPL } from './trending';

export { STARTER_TPL } from './starters';

/**
 * The order counts: findTemplates keeps it within both of its groups, so trending formats lead and
 * ideas close the list. Each call builds a new array and asks templateKinds again, but the idea
 * templates in it are shared objects.
 */
export const TP_ALL = (): VideoTemplate[] => [
  ...TRENDING_TPL,
  ...templateKinds.rows().flatMap((kind) => kind.templates()),
  ...filedStarters(),
  ...ideaTemplates(),
];

/** The chips over the catalogue. */
export const videoTemplateCategories = (): string[] => [
  'All',
  'Trending',
  ...templateKinds.rows().map(({ category }) => category),
  ...new Set(TPL_IDEAS.map(({ cat }) => cat)),
];
