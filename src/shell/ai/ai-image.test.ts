import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cancelled } from '../../base';
import { imAiImage } from './ai-image';
import { aiImageErrorText } from './refusal';

const PICTURE = { headers: { 'Content-Type': 'image/png' } };

// Only a body that reads "picture" can be decoded here. The result needs `close`, because
// aiPicture calls it.
beforeEach(() => {
  vi.stubGlobal('createImageBitmap', async (blob: Blob) => {
    if ((await blob.text()) !== 'picture') throw new DOMException('', 'InvalidStateError');
    return { close() {} };
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// For 9:16 the sides are 768 and about 1365, which is 85.3 blocks of 16 and becomes 85 × 16 =
// 1360. A ratio of 3 is held to 2.5, giving about 1619 and 648, so 1616 and 640. NaN counts as a
// square.
test('pictures have about a megapixel in whole blocks, whatever their shape', async () => {
  const sent: unknown[] = [];
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    sent.push([address, JSON.parse(String(init.body))]);
    return new Response('picture', PICTURE);
  });
  await imAiImage('a cat');
  await imAiImage('a cat', 'neon', 9 / 16);
  await imAiImage('a cat', '', 3);
  await imAiImage('a cat', '', Number.NaN);
  expect(sent).toEqual([
    ['/api/ai/image', { prompt: 'a cat', w: 1024, h: 1024 }],
    ['/api/ai/image', { prompt: 'a cat, neon', w: 768, h: 1360 }],
    ['/api/ai/image', { prompt: 'a cat', w: 1616, h: 640 }],
    ['/api/ai/image', { prompt: 'a cat', w: 1024, h: 1024 }],
  ]);
});

const NOT_DONE = "The AI couldn't make that one. Try again or change the words.";
const TOO_MANY = 'You have made a lot of AI images this hour. Try again in a little while.';

test('every refusal has its own words', async () => {
  // The clock stands at eight in the evening and the reset is at two the next morning, hence
  // "tomorrow". Both are local times, so the time zone of the machine doesn't matter.
  vi.useFakeTimers({ now: new Date(2026, 4, 6, 20) });
  const resetAt = new Date(2026, 4, 7, 2).toISOString();
  const budget =
    /^You have used your free AI for today\. It will be available again tomorrow at .*2:00.*\. Every/;
  // The status counts as well as the word: "daily" means this hour's limit with 429, but the day's
  // images with 403.
  const cases: [body: unknown, status: number, words: string | RegExp][] = [
    [{ error: 'budget', scope: 'you', resetAt }, 429, budget],
    [{ error: 'budget' }, 429, /^The free AI for today has been used up\. It will be available again later\./],
    [{ error: 'daily' }, 429, TOO_MANY],
    [{ error: 'limit' }, 403, TOO_MANY],
    [{ error: 'daily' }, 403, 'The free AI images for today have run out. They come back tomorrow.'],
    [{ error: 'unavailable' }, 503, "The AI isn't set up on this site."],
    [{ error: 'else' }, 500, NOT_DONE],
    ['no JSON', 502, NOT_DONE],
  ];
  for (const [body, status, words] of cases) {
    // A function, because the body of a response can be read only once and each case needs it
    // twice.
    const reply = () => new Response(typeof body === 'string' ? body : JSON.stringify(body), { status });
    expect(await aiImageErrorText(reply())).toMatch(words);
    vi.stubGlobal('fetch', async () => reply());
    await expect(imAiImage('a cat')).rejects.toMatchObject({ message: expect.stringMatching(words), status });
  }
});

/** An answer that ends half-way. */
const breaking = (error: Error) =>
  new ReadableStream({
    // Fails when the body is read, so the headers have already arrived as if all were well.
    pull: (answer) => answer.error(error),
  });
const UNREACHED = "Couldn't reach the AI. Check your connection and try again.";

test('what is no picture is a failure, too', async () => {
  // In order: no image type, an image type with a body that can't be decoded, no connection, a
  // connection lost within the picture, and a cancellation while the refusal is read. The last
  // keeps its own message and isn't told as a lost connection.
  const cases: [reply: () => Promise<Response>, message: string][] = [
    [async () => new Response('picture'), NOT_DONE],
    [async () => new Response('<html>', PICTURE), NOT_DONE],
    [() => Promise.reject(new TypeError('Failed to fetch')), UNREACHED],
    [async () => new Response(breaking(new TypeError('network error')), PICTURE), UNREACHED],
    [async () => new Response(breaking(cancelled())), 'cancel'],
  ];
  for (const [reply, message] of cases) {
    vi.stubGlobal('fetch', reply);
    await expect(imAiImage('a cat')).rejects.toThrow(message);
  }
});
