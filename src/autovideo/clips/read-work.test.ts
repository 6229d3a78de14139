/*
 * Checks that `readWork` drops a stored `unheard` of a single word, such as 'failed', while the
 * rest of the analysis survives, and that a sentence with spaces comes through unchanged.
 */
import { expect, test } from 'vitest';
import { readWork } from './read-work';

test('nobody reads the code that older versions stored when no speech was heard', () => {
  const still = { t: [], diff: [], motion: [], motX: [], motM: [], skinX: [], skinM: [], cuts: [] };
  const an = { dur: 9, rate: 40, w: 1920, h: 1080, db: new Float32Array(), S: still, cuts: [] };
  const read = (unheard: string) =>
    readWork({ file: new File(['film'], 'talk.mp4'), an: { ...an, unheard } })?.work.an;
  expect(read('failed')).toMatchObject({ dur: 9, unheard: undefined });
  expect(read('No speech was found.')?.unheard).toBe('No speech was found.');
});
