/*
 * Checks that markers and their names follow their sound through an edit and return when it is
 * taken back. One shared marker set goes forward through `on`, and `markersBack` rebuilds it from
 * the state before the edit and the present one. The last cases call single place functions
 * directly, at the clip's very end.
 */
import { expect, test } from 'vitest';
import { markersBack, moveMarkers, waysOfKept, waysOver } from './remap-markers';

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
  expect(moveMarkers(set, waysOver(1000, a, b, n).on)).toEqual({ markers, mnames });
});

test('where pieces are cut out, each marker stays at its sound, there and back', () => {
  const ways = waysOfKept([
    { a: 20, b: 120 },
    { a: 180, b: 1000 },
  ]);
  const after = moveMarkers(set, ways.on);
  // The first piece is 100 samples long, so 150, which lies in the gap, lands on the seam at 100.
  // Marker 200 is 20 samples into the second piece and comes to 120.
  expect(after).toEqual({
    markers: [0, 80, 100, 120, 920],
    mnames: { 80: 'Start', 100: 'Middle', 120: 'End' },
  });
  expect(markersBack(set, ways, after)).toEqual(set);
});

test.each([
  ['a removed range', 100, 200, 0],
  ['a longer replacement', 100, 200, 233],
  ['sound put in', 100, 100, 50],
])('markers of before are back after %s, and those set since stay at their sound', (_, a, b, n) => {
  const ways = waysOver(1000, a, b, n);
  const after = moveMarkers(set, ways.on);
  expect(markersBack(set, ways, after)).toEqual(set);
  // Sample 700 lies behind the range and shifts with the change in length: to 600 when 100 samples
  // are removed.
  const late = 700 + n - (b - a);
  const now = { markers: [50, ...after.markers, late], mnames: { ...after.mnames, [late]: 'Late' } };
  expect(markersBack(set, ways, now)).toEqual({
    markers: [0, 50, 100, 150, 200, 700, 1000],
    mnames: { ...set.mnames, 700: 'Late' },
  });
});

/**
 * The empty last range stands for a cut up to the clip's end. `back` has to pass over it, or 800
 * would come back as 1000.
 */
const tail = [
  { a: 0, b: 800 },
  { a: 1000, b: 1000 },
];

test.each([
  ['is put in there', waysOver(800, 800, 800, 200).on],
  ['is back after Undo', waysOver(1000, 800, 1000, 0).back],
  ['is back after words were cut there', waysOfKept(tail).back],
])("a marker at the clip's end stays behind its sound when more %s", (_, place) => {
  expect(place(800)).toBe(800);
});
