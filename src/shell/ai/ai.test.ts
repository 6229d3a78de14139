/*
 * Checks how the model's answers are read, asked for and refused. `parseAiJson` gets bare values,
 * while `aiText` runs through the real `askAi` and `aiRefusal`, with only the global `fetch`
 * replaced, so request, status and error code are tested together. The tests that ask put their
 * own `fetch` in place, and it is taken away after each.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { parseAiJson } from './ai-json';
import { aiText } from './ai-text';
import { askAi } from './ask-ai';

afterEach(() => vi.unstubAllGlobals());

test('objects are found in what a model says, and mended', () => {
  // Strict parsing comes first, then `tidy`, then the full repair, and the results tell which was
  // enough. `tidy` makes the line break in "x\ny" a space; the raw tab in "two\tthree" defeats it,
  // so the repair escapes both signs instead. The text that ends in "cut o" loses its third object
  // before any mending, because the span stops at the last closing brace. The 50,000 nested
  // objects end in `null`, since the repair gives up at 100 open brackets.
  const cases: [said: unknown, meant: unknown][] = [
    ['Sure! Here it is: {"a": [1, 2]} Anything else?', { a: [1, 2] }],
    [{ a: 1 }, { a: 1 }],
    ['{“a”: [1, 2,], "b": "x\ny",}', { a: [1, 2], b: 'x y' }],
    ['{"a": [1 2 3] "b": true "c": null}', { a: [1, 2, 3], b: true, c: null }],
    ['{"a": "He said "hi" today", "b": "x""}', { a: 'He said "hi" today', b: 'x' }],
    ['{"a": "one\ntwo\tthree", "b": "\\"c\\" \\\\"}', { a: 'one\ntwo\tthree', b: '"c" \\' }],
    ['{"a": [{"b": 1}, {"b": 2}, {"b": "cut o', { a: [{ b: 1 }, { b: 2 }] }],
    ['{"a": {"b": 1]]}', { a: { b: 1 } }],
    ['{"a": [1, {"b": 2]}', { a: [1, { b: 2 }] }],
    ['{"a": [,1,, 2]}} and {more}', { a: [1, 2] }],
    ['{"a": -1.5e3 "b": ""}', { a: -1500, b: '' }],
    ['{a: 1}', null],
    [`${'{"a":'.repeat(50_000)}}`, null],
    ['no object', null],
    ['} {', null],
    [undefined, null],
    [null, null],
  ];
  // The input stands on both sides, so that a failure shows which case it was.
  for (const [said, meant] of cases) expect([said, parseAiJson(said)]).toEqual([said, meant]);
});

test('the model gets what was asked, through the one way that others extend', async () => {
  const sent: unknown[] = [];
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    sent.push([address, init.method, JSON.parse(String(init.body))]);
    return Response.json({ text: 'Hello' });
  });
  const passed: string[] = [];
  // The extension must call `next`, or no request goes out.
  askAi.extend('test', (next) => (service, body, signal) => {
    passed.push(service);
    return next(service, body, signal);
  });
  expect(await aiText('Be brief.', 'Greet me.', 60, 0.5)).toBe('Hello');
  expect(sent).toEqual([
    ['/api/ai/text', 'POST', { system: 'Be brief.', prompt: 'Greet me.', max: 60, temp: 0.5 }],
  ]);
  expect(passed).toEqual(['text']);
});

test('a refusal says which it is', async () => {
  // The status decides first: "budget" counts only with 429, so the same word with 500 gives "ai".
  // A 429 without readable JSON is taken for "limit". The last two replies are successful ones
  // whose body holds no `text`.
  const cases: [answer: () => Response, code: string][] = [
    [() => Response.json({ error: 'budget' }, { status: 429 }), 'budget'],
    [() => Response.json({ error: 'limit' }, { status: 429 }), 'limit'],
    [() => new Response('<html>', { status: 429 }), 'limit'],
    [() => Response.json({ error: 'budget' }, { status: 500 }), 'ai'],
    [() => new Response('<html>'), 'ai'],
    [() => Response.json({}), 'ai'],
  ];
  for (const [answer, code] of cases) {
    vi.stubGlobal('fetch', async () => answer());
    await expect(aiText('', '', 1, 1)).rejects.toMatchObject({ code });
  }
  // `aiText` catches nothing from `fetch`, so the browser's error arrives unchanged and not as an
  // `AiRefusal`.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
  await expect(aiText('', '', 1, 1)).rejects.toThrow(TypeError);
});
