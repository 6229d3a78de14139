// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { isEndlessDrawing } from './drawing';

/**
 * Binds the xlink namespace to the prefix `x`, so the row that turns `href` into `x:href` is still
 * well-formed XML.
 */
const drawing = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" xmlns:x="http://www.w3.org/1999/xlink">${content}</svg>`;
/** Each piece shows the one before ten times. */
const tower = (floors: number) =>
  Array.from({ length: floors }, (_, i) => `<g id="p${i + 1}">${`<use href="#p${i}"/>`.repeat(10)}</g>`).join(
    '',
  );

// The limit is 500,000 pieces. An element counts 1 plus what it holds and shows, so the floors of
// a tower weigh 21, 221, 2221 and so on: three floors stay far below, while the sixth alone passes
// 2 million. In the row of marks, 36,000 letters make 9001 marks of 362 pieces each, over 3
// million; `marker-end` counts its mark once per line, which keeps the arrows near 22,000.
test.each([
  ['shapes alone', '<path d="M0 0h9v9z"/>', false],
  ['a pattern of a thousand', `<circle id="p0" r="1"/>${tower(3)}`, false],
  ['ten million circles', `<circle id="p0" r="1"/>${tower(7)}`, true],
  ['by another prefix', `<circle id="p0" r="1"/>${tower(7).replaceAll('href', 'x:href')}`, true],
  ['masks in masks', tower(7).replaceAll('<use href="#', '<path mask="url(#').replaceAll('"/>', ')"/>'), true],
  [
    'masks that a style sheet names',
    `<style>${Array.from({ length: 7 }, (_, i) => `.m${i}{mask:url(#p${i})}`).join('')}</style>${tower(7).replaceAll('use href="#p', 'path class="m')}`,
    true,
  ],
  [
    'marks of many points at many points',
    `<marker id="m"><path d="${'L1 1'.repeat(9000)}"/></marker><path marker-mid="url(#m)" d="${'L1 1'.repeat(9000)}"/>`,
    true,
  ],
  [
    'a thousand shapes in one gradient',
    `<linearGradient id="g"/>${'<path fill="url(#g)"/>'.repeat(1000)}`,
    false,
  ],
  [
    'arrows at the ends of long lines',
    `<marker id="m"><path d="M0 0h9"/></marker>${`<path marker-end="url(#m)" d="${'L1 1'.repeat(9000)}"/>`.repeat(60)}`,
    false,
  ],
  ['links within it', `<g id="p">${'<a href="#p"><path/></a>'.repeat(2000)}</g>`, false],
  ['a piece that shows itself', '<g id="a"><use href="#a"/></g>', false],
])('%s', (_, content, isEndless) => {
  expect(isEndlessDrawing(drawing(content))).toBe(isEndless);
});
