// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { isEndlessDrawing } from './endless-drawing';

const drawing = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`;
/** Each piece shows the one before ten times. */
const tower = (floors: number) =>
  Array.from({ length: floors }, (_, i) => `<g id="p${i + 1}">${`<use href="#p${i}"/>`.repeat(10)}</g>`).join(
    '',
  );

test.each([
  ['shapes alone', '<path d="M0 0h9v9z"/>', false],
  ['a pattern of a thousand', `<circle id="p0" r="1"/>${tower(3)}`, false],
  ['ten million circles', `<circle id="p0" r="1"/>${tower(7)}`, true],
  ['a piece that shows itself', '<g id="a"><use href="#a"/></g>', false],
])('%s', (_, content, isEndless) => {
  expect(isEndlessDrawing(drawing(content))).toBe(isEndless);
});
