/** The kinds of shorts that can be made of a list. */
import type { VideoTemplate } from '../templates/record';
import type { ShortsFormat } from './format';
import { FACTS } from './kinds/facts';
import { FLAGS } from './kinds/flags';
import { GUESS, GUESS_PRICE } from './kinds/guessing';
import { PAIRS } from './kinds/pairs';
import { RANKINGS } from './kinds/rankings';
import { RATING } from './kinds/ratings';
import { TIER_LIST } from './kinds/tiers';
import { VERSUS } from './kinds/versus';

/**
 * RANKINGS and PAIRS hold several records each and are spread, so that a lookup by k goes through
 * one flat list.
 */
export const SHORTS_FORMATS: readonly ShortsFormat[] = [
  ...RANKINGS,
  TIER_LIST,
  RATING,
  FLAGS,
  GUESS,
  GUESS_PRICE,
  FACTS,
  ...PAIRS,
  VERSUS,
];

/**
 * Formats stand here by their k, as plain strings. The compiler doesn't check them against the
 * records, so a changed k has to be changed here too.
 */
export const SHORTS_GROUPS: readonly (readonly [heading: string, formats: readonly string[]])[] = [
  ['Rankings', ['top5', 'top10', 'blind5', 'easyhard', 'tier', 'comment', 'rate']],
  ['Quizzes and games', ['guess', 'price', 'flags', 'wyr', 'thisorthat', 'versus']],
  ['Before and after', ['expreal', 'thennow', 'day1']],
  ['Facts and tips', ['facts']],
];

/**
 * Null, undefined and unknown keys all give undefined.
 */
export const shortsFormat = (key: string | null | undefined): ShortsFormat | undefined =>
  SHORTS_FORMATS.find(({ k }) => k === key);

/**
 * A template carries its format's k in vv; without a template the lookup gets undefined and finds
 * nothing.
 */
export const formatOfTemplate = (template?: Pick<VideoTemplate, 'vv'>): ShortsFormat | undefined =>
  shortsFormat(template?.vv);
