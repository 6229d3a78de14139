import { expect, test, vi } from 'vitest';
import { tone } from '../basics/test-tones';
import { separateVocals } from '../models/separate';
import { runAutoTune } from './auto-tune';

vi.mock('../models/separate', () => ({
  separateVocals: vi.fn(async (song: Float32Array[]) => ({ vocals: [...song], inst: [...song], note: '' })),
  mixSounds: async ([tuned]: [Float32Array[], number]) => tuned,
}));

test('a song is taken apart once, however often its settings change', async () => {
  const song = [tone(1, 330, 16_000, 0.5)];
  // With source and key given, neither `isSungToMusic` nor `keyOfSinging` has to run.
  const settings = { source: 'song', key: '0', scale: 'major', speed: 15, keep: 40, str: 100 };
  await runAutoTune(song, 16_000, settings);
  await runAutoTune(song, 16_000, { ...settings, speed: 0 });
  expect(separateVocals).toHaveBeenCalledTimes(1);
  // The same memory, but another stretch of it.
  await runAutoTune([song[0]!.subarray(100)], 16_000, settings);
  expect(separateVocals).toHaveBeenCalledTimes(2);
});
