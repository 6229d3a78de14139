/*
 * Checks the arithmetic behind the template cards: where cards land in columns, how many columns
 * fit a width, and which found photos a template takes.
 */
import { describe, expect, it } from 'vitest';
import { columnsFor, intoColumns } from './columns';
import { picks } from './photos';

describe('cards of templates', () => {
  it('join the column that is shortest, and stay there when more come', () => {
    const heights = [300, 100, 200, 50, 400, 120, 90];
    const { places, height } = intoColumns(heights, 3);
    expect(places.map(({ column, top }) => [column, top])).toEqual([
      ...[
        [0, 0],
        [1, 0],
        [2, 0],
        [1, 100],
        [1, 150],
        [2, 200],
        [0, 300],
      ],
    ]);
    // The columns end at 390, 550 and 320; the tallest counts.
    expect(height).toBe(550);
    expect(intoColumns(heights.slice(0, 4), 3).places).toEqual(places.slice(0, 4));
    // For 700 pixels, (700 + 14) / (190 + 14) is 3.5, so 3 columns; 150 gives 0, which is raised
    // to 1.
    expect([1360, 700, 150].map((width) => columnsFor(width, 190, 14, 6).count)).toEqual([6, 3, 1]);
  });

  it.each([
    ['many: neighbours begin at different ones', 7, 24, [7, 10, 13, 16, 19]],
    ['three: each is taken before one comes again', 4, 3, [1, 2, 0, 1, 1]],
    ['one for all frames', 9, 1, [0, 0, 0, 0, 0]],
    ['none', 2, 0, []],
  ])('take their photos from those that were found: %s', (_, place, found, taken) => {
    expect(picks(place, found)).toEqual(taken);
  });
});
