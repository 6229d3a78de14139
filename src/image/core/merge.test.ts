import { expect, test } from 'vitest';
import { mergeDesigns, type SharedDesign } from './merge';

const design = (text: string): SharedDesign =>
  ({
    ...{ name: 'Flyer', w: 10, h: 10, v: 1 },
    pages: [{ id: 'p', bg: null, layers: [{ id: 'a', type: 'text', text, h: text.length, name: text }] }],
  }) as unknown as SharedDesign;

test('of two people who write in one text, both are heard, unless they change the same words', () => {
  for (const [origin, mine, theirs, both] of [
    ['Summer party', 'Summer party at the lake', 'The Summer party', 'The Summer party at the lake'],
    [
      'Summer party',
      'Summer party at the lake',
      'Summer party on Friday',
      'Summer party at the lake on Friday',
    ],
    // Both are typing.
    ['at the l on', 'at the la on', 'at the l on F', 'at the la on F'],
    ['the party on Friday', 'the party', 'the party at home on Friday', 'the party at home '],
    ['12 May, 8 pm', '12 June, 8 pm', '12 May, 9 pm', '12 June, 9 pm'],
    ['Sale', 'Sold', 'Male', null],
    ['5 €', '15 €', '50 €', null],
    ['Summer party', 'Winter party', 'Party', null],
  ] as const) {
    const { design: merged, clashes } = mergeDesigns(design(origin), design(mine), design(theirs), 'mine');
    const layer = merged.pages[0]!.layers[0] as { text?: string };
    expect([origin, layer.text]).toEqual([origin, both ?? mine]);
    expect(clashes).toEqual(both ? [] : ['/p/a/text']);
  }
});
