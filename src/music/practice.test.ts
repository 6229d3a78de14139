/*
 * Checks the parts of the practice tools that work without sound or page: the beat pattern and its
 * timing, the schema for stored patterns, the tempo helpers and the pitch reading. The first test
 * fills the shared `BM` and then changes its mute, tempo and swing step by step, so the order of
 * its lines matters. The others pass values in and compare what comes back, though the taps also
 * build up in the metronome's state.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { hitsOfBeat, stepTime } from './beat/playback';
import { presetBeat } from './beat/presets';
import { BM, beatSchema } from './beat/state';
import { tapMetronome, tempoName } from './metronome/metronome';
import { readPitch } from './tuner/tuner';

test('a preset fills the pattern, and swing delays every second step', () => {
  expect(presetBeat('Polka')).toBeNull();
  Object.assign(BM, presetBeat('Hip-hop'));
  expect(hitsOfBeat().filter(({ drum }) => drum === 'kick')).toEqual([
    { drum: 'kick', step: 0, accent: true },
    { drum: 'kick', step: 7, accent: false },
    { drum: 'kick', step: 10, accent: true },
  ]);
  BM.mute = { kick: true };
  expect(hitsOfBeat().some(({ drum }) => drum === 'kick')).toBe(false);
  BM.mute = {};
  // At 120 BPM a step lasts 0.125 s. Steps 2 and 16 stay on the grid at 0.25 s and 2 s, while
  // swing makes step 1 0.0495 s late.
  Object.assign(BM, { bpm: 120, swing: 60 });
  expect([0, 1, 2, 16].map((step) => stepTime(step).toFixed(4))).toEqual([
    '0.0000',
    '0.1745',
    '0.2500',
    '2.0000',
  ]);
});

test('a pattern from outside can only hold what a pattern may', () => {
  const read = v.parse(beatSchema, {
    bpm: 1e9,
    swing: -5,
    grid: { kick: [2, 7, 'x', 1], boom: [1] },
    mute: 'all',
  });
  expect(read).toMatchObject({ bpm: 220, swing: 0, mute: {} });
  expect(read.grid.kick).toEqual([2, 0, 0, 1, ...Array(12).fill(0)]);
  expect(read.grid.cow).toHaveLength(16);
  expect('boom' in read.grid).toBe(false);
  expect(v.is(beatSchema, { bpm: 100 })).toBe(false);
  // An earlier release may have sent it: there, the next preset must not take its place.
  expect(read.isSent).toBe(true);
});

test('taps and words for a tempo', () => {
  // Taps 500 ms apart give 120. The pause of three seconds starts a new series, so 5000 answers
  // null, and the 400 ms after it give 150.
  expect([1000, 1500, 2000, 5000, 5400].map(tapMetronome)).toEqual([null, 120, 120, null, 150]);
  expect([20, 60, 107, 108, 300].map(tempoName)).toEqual([
    'Grave',
    'Larghetto',
    'Andante',
    'Moderato',
    'Prestissimo',
  ]);
});

// The cents count from the named note: 100 Hz is 165 cents below A2 at 110 Hz, and 441 Hz about 4
// above A4.
test.each([
  [441, 440, 'chromatic', 'A4', 4, true],
  [100, 440, 'guitar', 'A2', -165, false],
  [432, 432, 'violin', 'A4', 0, true],
  [261.63, 440, 'chromatic', 'C4', 0, true],
] as const)('%d Hz against %d, %s: %s', (freq, ref, inst, note, cents, inTune) => {
  expect(readPitch(freq, ref, inst)).toMatchObject({ note, cents, inTune });
});
