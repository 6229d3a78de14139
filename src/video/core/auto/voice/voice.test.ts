/*
 * Checks how text is cut into sentences and how their sound is joined again. The cutting is tested
 * by itself; the joining runs through `ttsMake` with a made-up engine whose sound has a known
 * length, so that each time and sample can be worked out by hand.
 */
import { expect, test } from 'vitest';
import { ttsMake } from './make-speech';
import { ttsChunks } from './speech-text';
import { voiceEngines } from './voices';

test.each<[string, string[]]>([
  ['One. Two! “Three?” Four', ['One.', 'Two!', '“Three?”', 'Four']],
  ['A title\r\n\r\nand its text… Then more', ['A title', 'and its text…', 'Then more']],
  ['It costs 3.50 now. Yes.', ['It costs 3.50 now.', 'Yes.']],
  ['你好。“你好吗？”很好！', ['你好。', '“你好吗？”', '很好！']],
  ['नमस्ते। आप कैसे हैं?', ['नमस्ते।', 'आप कैसे हैं?']],
  [' \n ', []],
])('%j is said sentence by sentence', (text, sentences) => {
  expect(ttsChunks(text)).toEqual(sentences);
});

test.each([
  ['of words', 'word '.repeat(120)],
  ['without a single space', '字'.repeat(600)],
])('a long sentence %s is said in parts, and none of it is lost', (_, text) => {
  const parts = ttsChunks(text);
  // 600 characters in parts of at most 260 need three or more. Spaces are left out of the
  // comparison below, because each part is trimmed.
  expect(parts.length).toBeGreaterThan(2);
  expect(Math.max(...parts.map((part) => part.length))).toBeLessThanOrEqual(260);
  expect(parts.join('').replaceAll(' ', '')).toBe(text.replaceAll(' ', ''));
});

test('sentences follow each other without the silence around them', async () => {
  // One sample is a millisecond at this rate, so places in `pcm` read as milliseconds.
  const sr = 1000;
  // Half a second of silence, a tone of a tenth for each letter, half a second of silence.
  voiceEngines.add({
    id: 'tone',
    voices: () => [],
    suits: (voice) => voice === 'tone',
    speak: async (text) => {
      const audio = new Float32Array(sr + 100 * text.length);
      return { audio: audio.fill(0.5, sr / 2, sr / 2 + 100 * text.length), sampling_rate: sr };
    },
  });
  const told: string[] = [];
  const { pcm, parts } = await ttsMake('Hi. You.', 'tone', 1, (fraction, said) =>
    told.push(`${fraction} ${said}`),
  );
  expect(told).toEqual(['0.5 Hi.', '1 You.']);
  // "Hi." has three letters: 0.03 + 0.3 + 0.08 = 0.41. After the gap of 0.18 the next begins at
  // 0.59 and lasts 0.03 + 0.4 + 0.08 = 0.51.
  expect(parts.map(({ start, dur }) => [start, dur].map((t) => Number(t.toFixed(3))))).toEqual([
    [0, 0.41],
    [0.59, 0.51],
  ]);
  // The gap follows the last sentence too: 0.59 + 0.51 + 0.18 = 1.28 seconds.
  expect(pcm).toHaveLength(1280);
  expect([pcm[29], pcm[30], pcm[329], pcm[330], pcm[619], pcm[620]]).toEqual([0, 0.5, 0.5, 0, 0, 0.5]);
});
