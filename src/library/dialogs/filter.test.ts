/*
 * Runs `matching` on the real sound list, for chips and words together.
 */
import { expect, test } from 'vitest';
import { SFX } from '../made/sounds';
import { matching } from './filter';

test('sounds are found by every word of theirs, in the category that is chosen', () => {
  const names = (chip: string, words: string) => matching(SFX, chip, words).map(({ name }) => name);
  expect(names('Nature', 'DOOR')).toContain('Door knock');
  expect(names('Game', 'door')).not.toContain('Door knock');
  // The double space must not count as a word.
  expect(names('All', 'kick  deep')).toContain('Kick · Deep');
  expect(names('All', 'kick  zebra')).toEqual([]);
  // Found through `sub`, which is "Ringtone" for twelve entries.
  expect(names('Phone tones', 'ringtone').length).toBeGreaterThanOrEqual(12);
});
