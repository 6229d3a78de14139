/**
 * Every effect of the program by its id. Whoever brings a further one sets its record here (`FX.hum = { … }`) before
 * the audio editor installs its effects; the rack, the tools and batch processing offer what is there by then.
 */
import { publish } from '../../../shell';
import { cleanUp, deClick } from './clean-up';
import { creative } from './creative';
import { music } from './music';
import { other } from './other';
import { space } from './space';
import { timeAndPitch } from './time-pitch';
import { tone } from './tone';
import type { EffectDef } from './types';
import { volume } from './volume';

/** The order of the rack's buttons inside their groups. */
export const FX_RACK_ORDER = [
  ...['enhance', 'ainr', 'nr', 'deess', 'declick', 'hum', 'gate', 'silence'],
  ...['loud', 'normalize', 'amplify', 'limit', 'fadein', 'fadeout'],
  ...['eq', 'filter', 'comp'],
  ...['echo', 'reverb', 'widen'],
  ...['speed', 'tempo', 'pitch'],
  ...['tune', 'tuneed', 'stems', 'vocal'],
  ...['chorus', 'flanger', 'phaser', 'tremolo', 'drive', 'crush', 'phone'],
  ...['reverse', 'mono'],
] as const;

export type EffectId = (typeof FX_RACK_ORDER)[number];

export const FX: Partial<Record<EffectId, EffectDef>> = {
  ...cleanUp,
  ...volume,
  ...tone,
  ...space,
  ...timeAndPitch,
  ...music,
  ...creative,
  ...other,
};

export function installEffectCatalogue(): void {
  publish('__velmoran', { FX });
  publish('__velmoranAudio', { FX, deClick });
}

export function isEffect(id: string): id is EffectId {
  return Object.hasOwn(FX, id);
}
