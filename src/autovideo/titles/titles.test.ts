import { expect, test } from 'vitest';
import { allTitleStyles, findTitles, TITLE_CATEGORIES } from './styles';

test('title styles are complete and found by name, kind and words', () => {
  const all = allTitleStyles();
  expect(all.length).toBeGreaterThanOrEqual(66);
  expect(new Set(all.map(([name]) => name)).size).toBe(all.length);
  expect(new Set(['All', ...all.map(([, , category]) => category)])).toEqual(new Set(TITLE_CATEGORIES));
  expect(all.filter(([, { text, font, dur }]) => !text || !font || !dur)).toEqual([]);
  expect(findTitles('All', 'QUOTE').map(([name]) => name)).toEqual(
    expect.arrayContaining(['Quote', 'Serif quote', 'Bold quote', 'Soft quote', 'Movie line']),
  );
  const [[, fields]] = findTitles('Lower thirds', 'name and role') as [ReturnType<typeof findTitles>[0]];
  expect(fields).toEqual({
    text: 'Daniel Okafor\nHead of design',
    font: 'g:Inter',
    weight: 600,
    size: 's',
    style: 'box',
    boxColor: 'rgba(12,14,18,0.85)',
    bar: '#e3c58c',
    anim: 'slide',
    pos: 'bottom',
    align: 'left',
    dur: 5,
  });
});
