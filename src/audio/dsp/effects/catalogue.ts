/**
 * Every effect of the program by its id. Whoever brings a further one sets its record here (`FX['hum'] = { … }`) before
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

const effects = {
  ...cleanUp,
  ...volume,
  ...tone,
  ...space,
  ...timeAndPitch,
  ...music,
  ...creative,
  ...other,
};

export type EffectId = keyof typeof effects;

/** In the order of the rack's buttons inside their groups. */
export const FX: Record<string, EffectDef> = effects;

export function installEffectCatalogue(): void {
  publish('__velmoran', { FX });
  publish('__velmoranAudio', { FX, deClick });
}

/** The effect of that name, which may come from outside. */
export function effectOf(id: string): EffectDef | undefined {
  return Object.hasOwn(FX, id) ? FX[id] : undefined;
}
