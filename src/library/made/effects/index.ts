import { comedy } from './comedy';
import type { Recipe } from './filtered-noise';
import { game } from './game';
import { interfaces } from './interface';
import { nature } from './nature';
import { stingers } from './stingers';
import { transitions } from './transitions';

/** By the key of the effect in the list of sounds. */
export const RECIPES: Readonly<Record<string, Recipe>> = {
  ...transitions,
  ...interfaces,
  ...game,
  ...comedy,
  ...stingers,
  ...nature,
};
