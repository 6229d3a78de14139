/*
 * Puts requests to the text service through its own `answer` and compares status and raw body,
 * with `fetch` replaced so that no real model is asked. Both tests share one temporary folder,
 * whose files can answer in place of a model, while stubs are undone after each test.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { aiText } from './ai-text';
import { contextIn } from './test-kit';

const folder = mkdtempSync(join(tmpdir(), 'ai-'));
afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});
afterAll(() => rmSync(folder, { recursive: true }));

async function ask(prompt: string): Promise<[number, string]> {
  // The service rounds `max` before it asks: 99.5 becomes the 100 tokens expected below.
  const body = JSON.stringify({ system: 'Be brief.', prompt, max: 99.5, temp: 0.3 });
  const answer = await aiText.answer(
    new Request('http://x/', { method: 'POST', body }),
    await contextIn(folder),
  );
  return [answer.status, await answer.text()];
}

test('text comes from the folder, then from the model that is set, else there is none', async () => {
  expect(await ask('Hello')).toEqual([503, '{"error":"unavailable"}']);

  vi.stubEnv('VELMORAN_AI_TEXT_URL', 'https://model.example/chat');
  vi.stubEnv('VELMORAN_AI_TEXT_KEY', 'secret');
  // Kept in a variable, so that later steps change the model's answer without stubbing `fetch`
  // again.
  let answer = () => Response.json({ choices: [{ message: { content: 'Hi.' } }] });
  const asked: RequestInit[] = [];
  vi.stubGlobal('fetch', async (_: string, init: RequestInit) => {
    asked.push(init);
    return answer();
  });
  expect(await ask('Hello')).toEqual([200, '{"text":"Hi."}']);
  expect(new Headers(asked[0]?.headers).get('authorization')).toBe('Bearer secret');
  expect(JSON.parse(String(asked[0]?.body))).toMatchObject({
    messages: [
      { role: 'system', content: 'Be brief.' },
      { role: 'user', content: 'Hello' },
    ],
    max_tokens: 100,
    temperature: 0.3,
  });
  answer = () => new Response('slow down', { status: 429 });
  expect(await ask('Hello')).toEqual([429, '{"error":"limit"}']);
  answer = () => new Response('<html>');
  expect(await ask('Hello')).toEqual([502, '{"error":"failed"}']);

  // Written only now, as a fitting file goes before the model. The stubbed model still sends HTML,
  // so an answer that came from it would be a 502.
  const set = (name: string, given: object) => writeFileSync(join(folder, name), JSON.stringify(given));
  set('a.json', { when: 'used up', status: 429, body: { error: 'budget' } });
  set('b.json', { when: 'broken', body: '{"text": "cut o' });
  // Having no `when`, it answers the prompt that fits neither of the others.
  set('c.json', { body: { text: 'Always.' } });
  expect(await ask('It is used up')).toEqual([429, '{"error":"budget"}']);
  expect(await ask('It is broken')).toEqual([200, '{"text": "cut o']);
  expect(await ask('Hello')).toEqual([200, '{"text":"Always."}']);
});

test('pages learn whether there is a model before they offer what needs one', async () => {
  // A folder of its own, since the files of the first test stay in the shared one until the end.
  const empty = join(folder, 'empty');
  mkdirSync(empty);
  const there = async () =>
    (await aiText.answer(new Request('http://x/?there'), await contextIn(empty))).json();
  expect(await there()).toEqual({ there: false });
  vi.stubEnv('VELMORAN_AI_TEXT_URL', 'https://model.example/chat');
  expect(await there()).toEqual({ there: true });
});
