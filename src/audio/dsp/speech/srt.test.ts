/*
 * Checks that captions survive being written and read in both formats, and that files with odd
 * line ends, missing blank lines or broken times still give the captions that can be understood.
 * The texts are small and written by hand, each with several oddities at once.
 */
import { expect, test } from 'vitest';
import { parseSubs, toSRT } from './srt';

test('captions are written and read back in both formats', () => {
  // 3725.5 s is 1 h, 2 min and 5.5 s. The 0.0004 s of the second cue vanish when times are rounded
  // to milliseconds.
  const cues = [
    { start: 3725.5, dur: 2, text: 'First line\n\nand the second' },
    { start: 3730.0004, dur: 0.5, text: 'Next' },
  ];
  expect(toSRT(cues)).toBe(
    '1\n01:02:05,500 --> 01:02:07,500\nFirst line\nand the second\n\n2\n01:02:10,000 --> 01:02:10,500\nNext\n',
  );
  for (const vtt of [false, true]) {
    const read = parseSubs(toSRT(cues, vtt).replaceAll('\n', '\r\n'));
    expect(read.map(({ text }) => text)).toEqual(['First line\nand the second', 'Next']);
    expect(read[0]).toMatchObject({ start: 3725.5, dur: 2 });
  }
});

test('captions of other programs are read as far as they make sense', () => {
  // "a --> b" holds no times, so it stays text. The line with a single space still ends the
  // caption, and one that ends when it starts is dropped.
  const text = `WEBVTT - made elsewhere

NOTE nothing to say

intro
00:01.000 --> 00:02.500 align:start
<i>Hello</i> there
a --> b
 
00:03.000 --> 00:03.000
Never shown

soon --> later
Neither`;
  expect(parseSubs(text)).toEqual([{ start: 1, dur: 1.5, text: 'Hello there\na --> b' }]);

  const [one, two] = ['00:00:01,000 --> 00:00:02,000', '100:00:03,000 --> 100:00:04,000'];
  const texts: [file: string, said: string[]][] = [
    [`\uFEFF1\r${one}\rHi\r\r2\r${two}\rthere\r`, ['Hi', 'there']],
    [`1\n${one}\nHi\n2\n${two}\nthere`, ['Hi', 'there']],
    [`1\n${one}\nHi\n\n2\n0:0:1 --> 999999999999:0:1\nfor ever`, ['Hi']],
    [
      `${one}\n{\\an8}1 < 2 and 3 > 2<00:01.500> <c.loud>I &lt;3 it &amp; you</c>`,
      ['1 < 2 and 3 > 2 I <3 it & you'],
    ],
  ];
  for (const [file, said] of texts) expect(parseSubs(file).map((cue) => cue.text)).toEqual(said);
  const love = [{ start: 0, dur: 1, text: 'I <3 <b>you</b> &amp; me' }];
  expect(toSRT(love, true)).toContain('I &lt;3 &lt;b&gt;you');
  expect(parseSubs(toSRT(love, true))).toEqual(love);
});
