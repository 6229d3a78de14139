/*
 * Checks the title, first sentence and tags that `postText` makes from a clip's words. `said`
 * gives word i the time from i to i + 0.9, so a clip's start and end select words by their number.
 */
import { expect, test } from 'vitest';
import { postText } from './post-text';

const said = (text: string) => text.split(' ').map((w, i) => ({ w, s: i, e: i + 0.9 }));

test('a post has the first sentence, what is often spoken of, and the usual tags', () => {
  const words = said(
    'Robins sing at 3.5 degrees , even in winter. A robin sings under the streetlight because streetlight means day. People love winter robins',
  );
  // Three words occur twice, and the longest goes first; “robins” precedes “winter” at equal
  // length because it was said earlier. “robin” counts separately.
  expect(postText({ s: 0, e: 100, title: 'Night song' }, words, '9:16')).toEqual({
    title: 'Night song',
    hook: 'Robins sing at 3.5 degrees, even in winter.',
    tags: '#streetlight #robins #winter #degrees #shorts #reels #fyp',
  });
});

test('only the words of the clip count, and a long sentence ends with a whole word', () => {
  const words = said(`skipped ${'wonderful '.repeat(30).trim()}`);
  // “skipped” ends at 0.9, before the clip begins at 1.
  const { hook, tags } = postText({ s: 1, e: 40, title: '' }, words, '16:9');
  expect(hook).toMatch(/^(wonderful )+wonderful…$/);
  expect(hook.length).toBeLessThanOrEqual(140);
  expect(tags).toBe('#wonderful #youtube #video');
});

test.each([
  [
    'Ich habe nicht gewusst, dass der Garten im Winter nicht schläft. Der Garten!',
    '#garten #gewusst #schläft #winter',
  ],
  ['Ο κήπος δεν κοιμάται τον χειμώνα, ο κήπος είναι ζωντανός', '#κήπος #κοιμάται #ζωντανός #χειμώνα'],
])('hashtags of "%s"', (text, tags) => {
  expect(postText({ s: 0, e: 100, title: '' }, said(text), '16:9').tags).toBe(`${tags} #youtube #video`);
});
