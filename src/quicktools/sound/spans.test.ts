/*
 * Checks where recognised words are split into paragraphs and cues, how long a cue stays, and how
 * the text reads. The helper lays words out from the pauses between them, so that a case can put a
 * pause just under or over a limit. The grouping is judged by counts alone, the other tests by
 * exact times and text.
 */
import { expect, test } from 'vitest';
import { cuesToSrt, transcriptCues, transcriptParagraphs, transcriptText } from './spans';

/** Words of 0.2 s, each so many seconds after the one before. */
function speech(text: string, ...pauses: number[]) {
  let end = 0;
  return text.split(' ').map((w, i) => {
    const s = end + (pauses[i] ?? 0.05);
    end = s + 0.2;
    return { w, s, e: end };
  });
}

// The numbers are paragraphs and cues. The limit is tested before a word is added, so 111 of 112
// words fill one paragraph and the last begins another; eight to a cue make 14.
test.each([
  ['a short pause', speech('one two', 0, 0.6), 1, 1],
  ['a pause', speech('one two', 0, 0.8), 1, 2],
  ['a long pause', speech('one two', 0, 1.7), 2, 2],
  ['nine short words', speech('a b c d e f g h i'), 1, 2],
  ['a sentence that is long enough', speech('This was all of it. Next'), 1, 2],
  ['a short sentence', speech('So it was. Next'), 1, 1],
  ['46 words and a full stop', speech(`${'word '.repeat(45)}end. Next`), 2, 7],
  ['no full stop at all', speech('word '.repeat(112).trim()), 2, 14],
])('%s', (_, words, paragraphs, cues) => {
  expect(transcriptParagraphs(words)).toHaveLength(paragraphs);
  expect(transcriptCues(words)).toHaveLength(cues);
});

test('a short word stays long enough to be read, and longer ones end before the next', () => {
  expect(cuesToSrt(transcriptCues([{ w: 'Hi.', s: 1, e: 1.2 }]))).toBe(
    '1\n00:00:01,000 --> 00:00:01,600\nHi.\n',
  );
  const [first] = transcriptCues([
    { w: 'Wonderful', s: 0, e: 1 },
    { w: 'day', s: 1.8, e: 2 },
  ]);
  expect(first!.e).toBeCloseTo(1.4);
  // The eighth word ends at 2 and the ninth begins at 2.05, so the cue can't linger.
  expect(transcriptCues(speech('a b c d e f g h i'))[0]!.e).toBeCloseTo(2);
  expect(cuesToSrt([])).toBe('');
});

test('text reads as it is written, with the times that are asked for', () => {
  const words = speech('Hello , world ! Later.', 307, 0.1, 0.1, 0.1, 4000);
  expect(transcriptText(words, false)).toBe('Hello, world!\n\nLater.');
  expect(transcriptText(words, true)).toBe('[5:07] Hello, world!\n\n[1:11:48] Later.');
  expect(transcriptText(speech('你 好 world 世 界'), false)).toBe('你好 world 世界');
});
