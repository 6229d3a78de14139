/** Short names for what the recipes of the site's sound files are made of. */
import { filteredNoise, type Recipe } from '../../src/library/made/effects/filtered-noise';
import type { NoiseColour } from '../../src/library/made/voices/noise';
import { colouredSweep, noiseLoop } from '../../src/library/made/voices/noise';
import { inRoom } from '../../src/library/made/voices/parts';
import { toneSweep } from '../../src/library/made/voices/tones';

export type { NoiseColour, Recipe };
export { colouredSweep, filteredNoise, inRoom, noiseLoop, toneSweep };

/** A recipe, and how many seconds it may last. */
export type Played = readonly [seconds: number, play: Recipe];

export const slug = (text: string): string => text.toLowerCase().replace(/[^a-z0-9]+/g, '-');
