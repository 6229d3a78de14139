import { expect, test } from 'vitest';
import { remapMarkers } from './remap-markers';

const set = { markers: [0, 100, 150, 200, 1000], mnames: { 100: 'Start', 150: 'Middle', 200: 'End' } };

test.each([
  ['a removed range takes its markers along', 100, 200, 0, [0, 100, 900], { 100: 'End' }],
  [
    'sound put in moves what follows, a marker at that very place included',
    100,
    100,
    50,
    [0, 150, 200, 250, 1050],
    { 150: 'Start', 200: 'Middle', 250: 'End' },
  ],
  [
    'a longer replacement spreads its markers',
    100,
    200,
    200,
    [0, 100, 200, 300, 1100],
    { 100: 'Start', 200: 'Middle', 300: 'End' },
  ],
  [
    'markers that meet become one, with the name of the later one',
    100,
    200,
    1,
    [0, 100, 101, 901],
    { 100: 'Start', 101: 'End' },
  ],
])('%s', (_, a, b, n, markers, mnames) => {
  expect(remapMarkers(set, 1000, a, b, n)).toEqual({ markers, mnames });
});
