/*
 * Asks the image services directly, without a running site, and compares status, type and body of
 * their answers. The first test replaces the global fetch, noting what would go to the model and
 * answering from a function that changes as the test goes on. The second puts answer files in the
 * folder that both share, so it must run after the first, which expects none there.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { aiImages } from './ai-image';
import { contextIn } from './test-kit';

const folder = mkdtempSync(join(tmpdir(), 'ai-image-'));
afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});
afterAll(() => rmSync(folder, { recursive: true }));

async function ask(name: string, asked: object): Promise<[number, string | null, string]> {
  const service = aiImages.find(({ path }) => path === `/api/ai/${name}`)!;
  const request = new Request('http://x/', { method: 'POST', body: JSON.stringify(asked) });
  const answer = await service.answer(request, await contextIn(folder));
  return [answer.status, answer.headers.get('content-type'), await answer.text()];
}

const CAT = { prompt: 'a cat', w: 1360, h: 768 };
const png = (colour: string) =>
  sharp({ create: { width: 2, height: 2, channels: 3, background: colour } })
    .png()
    .toBuffer();

test('a model that is set makes, changes and fills pictures; without one there are none', async () => {
  expect(await ask('image', CAT)).toEqual([503, 'application/json', '{"error":"unavailable"}']);

  vi.stubEnv('VELMORAN_AI_IMAGE_URL', 'https://model.example/images');
  // Sides go from 16 to 4096, so both are wrong here. As fetch is not replaced yet, the refusal
  // has to come before a model is asked.
  expect((await ask('image', { prompt: 'a cat', w: 1e9, h: 1 }))[0]).toBe(400);
  vi.stubEnv('VELMORAN_AI_IMAGE_KEY', 'secret');
  const asked: [address: string, init: RequestInit][] = [];
  // The first byte, 0x89, is 137, by which the service knows a PNG.
  let answer = () =>
    Response.json({ data: [{ b64_json: Buffer.from('\x89PNG', 'latin1').toString('base64') }] });
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    asked.push([address, init]);
    return answer();
  });
  expect((await ask('image', CAT)).slice(0, 2)).toEqual([200, 'image/png']);
  const [address, { headers, body }] = asked[0]!;
  expect(address).toBe('https://model.example/images/generations');
  expect(new Headers(headers).get('authorization')).toBe('Bearer secret');
  expect(JSON.parse(String(body))).toEqual({ prompt: 'a cat', size: '1360x768' });

  const white = (await png('#fff')).toString('base64');
  expect((await ask('fill', { prompt: '', image: white, mask: white }))[0]).toBe(200);
  expect(asked[1]![0]).toBe('https://model.example/images/edits');
  const sent = asked[1]![1].body as FormData;
  // What is white in the editor's mask is what the model may paint.
  const mask = await sharp(await (sent.get('mask') as File).arrayBuffer())
    .raw()
    .toBuffer();
  // White is 255, so alpha becomes 255 - 255 = 0, which is transparent, while the colour stays.
  expect([...mask.subarray(0, 4)]).toEqual([255, 255, 255, 0]);

  answer = () => new Response('slow down', { status: 429 });
  expect(await ask('image', CAT)).toEqual([429, 'application/json', '{"error":"limit"}']);
  const failed = [502, 'application/json', '{"error":"failed"}'];
  answer = () => new Response('<html>');
  expect(await ask('image', CAT)).toEqual(failed);
  // A page that says so is no picture.
  const gone = 'https://model.example/gone.png';
  // A call is noted before it is answered, so the last address is the one being fetched now. The
  // model's reply leads to a second fetch, which gets the 404.
  answer = () =>
    asked.at(-1)![0] === gone
      ? new Response('<html>', { status: 404 })
      : Response.json({ data: [{ url: gone }] });
  expect(await ask('image', CAT)).toEqual(failed);
});

test('answers and pictures may lie in the folder, for each service', async () => {
  writeFileSync(join(folder, 'cat.png'), 'miaow');
  // The service's name is part of the question, so this "when" fits "image" alone. An edit goes
  // past it to b.json, which sets no condition.
  writeFileSync(join(folder, 'a.json'), '{"when": "\\"service\\":\\"image\\"", "file": "cat.png"}');
  writeFileSync(join(folder, 'b.json'), '{"status": 403, "body": {"error": "daily"}}');
  expect(await ask('image', CAT)).toEqual([200, 'image/png', 'miaow']);
  expect(await ask('edit', { ...CAT, image: 'AAAA' })).toEqual([403, 'application/json', '{"error":"daily"}']);
});
