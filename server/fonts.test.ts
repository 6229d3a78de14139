/*
 * Puts requests straight to the font service, without a running server, and reads its answers as a
 * page would: stylesheet first, then a file that it names. The results depend on the installed
 * font packages for Open Sans, Bangers and Anton.
 */
import { expect, test } from 'vitest';
import { fonts } from './fonts';
import { contextIn } from './test-kit';

const ask = async (path: string) =>
  fonts.answer(new Request(`http://localhost/api/fonts/${path}`), await contextIn(''));

test('a stylesheet names the styles that there are, and their files can be had', async () => {
  const sheet = await ask('css2?family=Open+Sans:ital,wght@0,400;0,700;0,900;1,400&display=swap');
  const css = await sheet.text();
  const latin = /\/\* latin \*\/\s*@font-face \{[^}]*font-weight: 700;[^}]*url\(\/api\/fonts\/([^)]+)\)/.exec(
    css,
  );
  expect(css).toContain('font-style: italic');
  // Weight 900 is asked for but has no stylesheet in the package, so it is left out without an
  // error.
  expect(css).not.toMatch(/font-weight: (300|900)|\.woff\b/);
  const file = await ask(latin![1]!);
  expect(Buffer.from(await file.arrayBuffer()).toString('latin1', 0, 4)).toBe('wOF2');
});

test('the list tells what each family is', async () => {
  const list = (await (await ask('v1/fonts?type=google')).json()) as { family: string }[];
  expect(list.find(({ family }) => family === 'Bangers')).toMatchObject({
    category: 'display',
    weights: [400],
    subsets: expect.arrayContaining(['latin']),
  });
});

// An encoded slash stays encoded in the path, so the last case doesn't match the pattern for
// files.
test.each([
  ['css2?family=No+Such+Family', 400],
  ['css2?family=../../server', 400],
  ['css2?family=Anton:wght@900', 400],
  ['css2?family=Anton', 200],
  ['anton/none.woff2', 404],
  ['anton/..%2Fpackage.json', 404],
])('%s is answered with %i', async (path, status) => {
  expect((await ask(path)).status).toBe(status);
});
