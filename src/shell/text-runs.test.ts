/*
 * Checks where lines may break and where words end, and that joined words have spaces just where
 * their script wants them.
 */
import { expect, test } from 'vitest';
import { joinWords, textRuns, wordsIn, wrapLines } from './text-runs';

test('text wraps at spaces, keeps its own line breaks and never breaks a word', () => {
  // Each character counts as one wide, so the widths below are numbers of characters.
  const surface = { measureText: (text: string) => ({ width: text.length }) as TextMetrics };
  // The double space counts as one, but "one two three" is still 13 wide. The empty paragraph
  // keeps its line.
  expect(wrapLines(surface, 'one two  three\n\nincomprehensible so', 8)).toEqual([
    'one two',
    'three',
    '',
    'incomprehensible',
    'so',
  ]);
  // "好" can't leave its comma behind: with both, the first line would be 7 wide.
  expect(wrapLines(surface, '今天天气很好，我们去公园。 OK', 6)).toEqual([
    '今天天气很',
    '好，我们去公',
    '园。 OK',
  ]);
});

test.each([
  ['今天天气很好，我们去「公园」吧。', ['今天', '天气', '很好，', '我们', '去', '「公园」', '吧。']],
  ['我用 iPhone 拍了3张。', ['我', '用 ', 'iPhone ', '拍', '了', '3', '张。']],
  ['สวัสดีครับ ผมชื่อสมชาย', ['สวัสดี', 'ครับ ', 'ผม', 'ชื่อ', 'สมชาย']],
  ['« Rien du tout ! » 😂 Oui', ['« Rien ', 'du ', 'tout ! » 😂 ', 'Oui']],
  ['😂', ['😂']],
])('the words of %s make it again', (text, words) => {
  expect(wordsIn(text)).toEqual(words);
  expect(joinWords(words)).toBe(text);
});

test('times and names are one word each, where others have no spaces, too', () => {
  // The mark in "50%" would draw on the next word too, but "オフ" is written without spaces.
  expect(wordsIn('18:00にWi-Fiで50%オフ')).toEqual(['18:00', 'に', 'Wi-Fi', 'で', '50%', 'オフ']);
});

test('words that were heard stand as their script has them, and Thai breaks between words', () => {
  expect(joinWords(['今', '天', '天', '气。', '好'])).toBe('今天天气。好');
  expect(joinWords(['Wait…', 'now,', '“yes”', 'no'])).toBe('Wait… now, “yes” no');
  expect(textRuns('สวัสดีครับ ผม')).toEqual(['สวัสดี', 'ครับ', ' ', 'ผม']);
});
