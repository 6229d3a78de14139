import { expect, test } from 'vitest';
import { SFX } from '../made/sounds';
import { matching } from './filter';

test('sounds are found by every word of theirs, in the category that is chosen', () => {
  const names = (chip: string, words: string) => matching(SFX, chip, words).map(({ name }) => name);
  expect(names('Nature', 'DOOR')).toEqual(['Door knock']);
  expect(names('Game', 'door')).toEqual([]);
  expect(names('All', 'kick  deep')).toEqual(['Kick · Deep']);
  expect(names('Phone tones', 'ringtone')).toHaveLength(12);
});
