import { afterEach, describe, expect, it, vi } from 'vitest';
import type { TimedWord } from '../types';
import { captionsFromWords } from './captions';
import { transcribeCloud } from './cloud';
import { fillersIn, spreadWords, wholeWords, wordsOfParts } from './words';

const RATE = 16_000;

/** Words of 0.3 s, one after another, with pauses where told: "one two |1.5 three". */
function said(text: string): TimedWord[] {
  // The running time: "a |2 b" puts a at 0 to 0.3, moves on by 2 s and puts b at 2.3 to 2.6.
  let at = 0;
  return text.split(' ').flatMap((w) => {
    if (w.startsWith('|')) {
      at += Number(w.slice(1));
      return [];
    }
    const word = { w, s: at, e: at + 0.3 };
    at = word.e;
    return [word];
  });
}

describe('captions', () => {
  // In `words` mode the captions are a few words long, and a last word may join the one before
  // rather than stand alone. In `lines` mode they break at marks and at pauses, here one of 0.6 s,
  // and also when a line gets too long.
  it.each([
    ['words', 'one two three four five', ['one two three', 'four five']],
    ['words', 'one two three end.', ['one two three end.']],
    ['lines', 'yes. And now, finally, we go', ['yes.', 'And now,', 'finally, we go']],
    ['lines', 'before |0.6 after', ['before', 'after']],
    ['lines', 'a b c d e f g h', ['a b c d e f g', 'h']],
  ] as const)('%s of "%s"', (mode, text, lines) => {
    expect(captionsFromWords(said(text), 0, 60, mode).map((line) => line.text)).toEqual(lines);
  });

  it('stand a little longer than their words, inside the range', () => {
    // The words lie at 0 to 0.3 and 2.3 to 2.6, and caption times count from the start of the
    // range at 0.1. So the first word, begun before the range, is put at 0, and the second at 2.2.
    const words = said('one. |2 two.');
    const [first, last] = captionsFromWords(words, 0.1, 2.5, 'lines');
    expect(first).toMatchObject({ start: 0, words: [{ w: 'one.', s: 0 }] });
    expect(first!.dur).toBeCloseTo(0.8, 9);
    expect(last!.start).toBeCloseTo(2.2, 9);
    expect(last!.dur).toBeCloseTo(0.25, 9);
  });
});

it('shares the time of a sentence among its words', () => {
  // Each word weighs its letters and one more: 6, 4 and 6 of 16. Over 1.6 s that makes 0.6, 0.4
  // and 0.6 s.
  const times = spreadWords('seven big rooms', 1, 2.6).map(({ s, e }) => [s, e].map((time) => time.toFixed(1)));
  expect(times).toEqual([
    ['1.0', '1.6'],
    ['1.6', '2.0'],
    ['2.0', '2.6'],
  ]);
});

// "um" and "er" count only among English words, as they are ordinary words in German or
// Portuguese; sounds such as "hm" or "ähm" count in any language. In the first row only sounds
// stand around them, and they count as well.
it.each([
  ['um Uhh, erm… hmm. mhm uh-huh ah! er', 'um Uhh, erm… hmm. mhm uh-huh ah! er'],
  ['an umbrella for her, a ham and an arm', ''],
  ['So, um, I was like there and er, left.', 'um, er,'],
  ['Dann ging er hm, um zehn nach Hause.', 'hm,'],
  ['Äh, das ist ähm… ein Öhr.', 'Äh, ähm…'],
  ['Toen ging er uh, iemand naar huis.', 'uh,'],
  ['Ele comprou um carro para a mãe.', ''],
])('in "%s" these are hesitations: "%s"', (text, fillers) => {
  const words = said(text);
  expect([...fillersIn(words)].map((i) => words[i]!.w).join(' ')).toBe(fillers);
});

it('makes words of letters that were heard one by one', () => {
  // `said` makes a word of 0.3 s of each sign. The third and fourth become one word, which
  // therefore lasts from 0.6 to 1.2.
  const words = wholeWords(said('今 天 天 气 很 好， OK 吗？'));
  expect(words.map(({ w }) => w)).toEqual(['今天', '天气', '很好，', 'OK', '吗？']);
  expect(words[1]).toMatchObject({ s: 0.6, e: 1.2 });
  const line = captionsFromWords(words, 0, 60, 'lines')[0]!;
  expect(line.text).toBe('今天天气很好，');
  expect(spreadWords('今天天气', 0, 1).map(({ w }) => w)).toEqual(['今天', '天气']);
});

it.each([
  [" C|'est| peut|-on| dire| l|'un| po'| ?| »", "C'est|peut-on|dire|l'un|po' ? »"],
  [' There| were| 10|,000| well|-known| men,| uh|-huh|...', 'There|were|10,000|well-known|men,|uh-huh...'],
  [" 3'te| 2'si,| Türkiye|'nin| -|ve", "3'te|2'si,|Türkiye'nin|-ve"],
  [
    '今日は|、いい天気です|。Wi|-Fiで18|:00|！「はい|」と',
    '今日|は、|いい|天気|です。|Wi-Fi|で|18:00！|「はい」|と',
  ],
  [' 오늘| 10|,000원입니다.', '오늘|10,000원입니다.'],
])('on the device, the parts "%s" are these words', (parts, words) => {
  // Part i lasts from second i to i + 1, so the last word has to end at the number of parts.
  const heard = parts.split('|').map((w, i) => ({ w, s: i, e: i + 1 }));
  const found = wordsOfParts(heard);
  expect(found.map(({ w }) => w).join('|')).toBe(words);
  expect([found[0]!.s, found.at(-1)!.e]).toEqual([0, heard.length]);
  // Words must have a length and not overlap; the tiny allowance is for rounding when a part's
  // time is divided among its letters.
  for (const [i, { s, e }] of found.entries()) expect(s < e && s >= (found[i - 1]?.e ?? 0) - 1e-9).toBe(true);
});

describe('the speech service', () => {
  afterEach(() => vi.unstubAllGlobals());

  interface Asked {
    prompt: string;
    lang: string;
    seconds: number;
  }

  // Answers the list of requests, which fills while the code under test runs. `answer` gets each
  // request with its index from 0.
  function serve(answer: (asked: Asked, index: number) => Response): Asked[] {
    const requests: Asked[] = [];
    vi.stubGlobal('fetch', async (_: string, init: RequestInit) => {
      const { prompt, audio, lang } = JSON.parse(String(init.body)) as Record<string, string>;
      const wav = Buffer.from(audio!, 'base64');
      // In a WAV header the channel count stands at byte 22 and the sample rate at 24. The samples
      // begin after 44 bytes and take two bytes each, which gives the seconds below.
      expect([wav.toString('latin1', 0, 4), wav.readUInt16LE(22), wav.readUInt32LE(24)]).toEqual([
        'RIFF',
        1,
        RATE,
      ]);
      const asked = { prompt: prompt!, lang: lang!, seconds: (wav.length - 44) / 2 / RATE };
      requests.push(asked);
      return answer(asked, requests.length - 1);
    });
    return requests;
  }

  it('gets long speech in pieces that end in quiet places', async () => {
    // Loud but for a tenth of a second at 95 s.
    const samples = Float32Array.from({ length: 150 * RATE }, (_, i) => (i % 2 ? 0.3 : -0.3));
    samples.fill(0, 95 * RATE, 95.1 * RATE);
    const requests = serve((_, i) =>
      Response.json({
        text: ` piece ${i} `,
        segs: [{ s: 1, e: 2, t: 'ignored', w: [{ s: 1, e: 1, w: 'word' }] }],
      }),
    );
    const words = await transcribeCloud(samples, 'german');
    // The name "german" is sent as a code, and the trimmed text of the first piece goes along as
    // the prompt of the second.
    expect(requests.map(({ prompt, lang }) => [prompt, lang])).toEqual([
      ['', 'de'],
      ['piece 0', 'de'],
    ]);
    // The cut falls inside the quiet tenth. A word at 1 s of the second piece is thus at 95.01 + 1
    // = 96.01, and a word without length is given 0.05 s.
    expect(requests[0]!.seconds).toBeCloseTo(95.01, 2);
    expect(words[0]).toEqual({ w: 'word', s: 1, e: 1.05 });
    expect(words[1]!.s).toBeCloseTo(96.01, 2);
  });

  it('gets no silent piece, in which it might hear something all the same', async () => {
    // Silence for 200 s, then 50 s of sound. The answer has no single words, so they must come
    // from the segment's text, moved by the start of the piece.
    const samples = new Float32Array(250 * RATE).fill(0.5, 200 * RATE);
    const requests = serve(() => Response.json({ text: '', segs: [{ s: 0, e: 1, t: 'Hello.' }] }));
    const words = await transcribeCloud(samples);
    expect(requests).toHaveLength(1);
    expect(words.map(({ w }) => w)).toEqual(['Hello.']);
    expect(words[0]!.s).toBeGreaterThan(170);
  });

  it('hears nothing in silence, and says why it failed', async () => {
    const requests = serve(() => Response.json({ error: 'budget' }, { status: 429 }));
    expect(await transcribeCloud(new Float32Array(RATE))).toEqual([]);
    expect(requests).toEqual([]);
    const loud = new Float32Array(RATE).fill(0.5);
    await expect(transcribeCloud(loud)).rejects.toMatchObject({ code: 'budget', status: 429, budget: true });
    serve(() => new Response('<html>', { status: 502 }));
    await expect(transcribeCloud(loud)).rejects.toMatchObject({ code: 'failed', status: 502 });
  });
});
