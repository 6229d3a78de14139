/*
 * Keeps `EFFECT_NAMES` equal to the ids and labels in `FX`, with none missing or left over.
 */
import { expect, test } from 'vitest';
import { FX } from '../dsp';
import { EFFECT_NAMES } from './effect-names';

test('links call the effects what the rack calls them', () => {
  expect(EFFECT_NAMES).toEqual(Object.fromEntries(Object.entries(FX).map(([id, { label }]) => [id, label])));
});
