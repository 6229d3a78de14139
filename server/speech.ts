/**
 * The speech service. This server knows no speech model; it answers what stands in "answer.json" in its folder, an
 * object with `status` and `body`. Without one the editor listens on the user's device.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { json, type Service } from './service';

const Asked = v.object({ prompt: v.string(), audio: v.string(), lang: v.string() });
const Answer = v.object({ status: v.optional(v.number(), 200), body: v.unknown() });

export const speech: Service = {
  path: '/api/ai/transcribe',
  // 100 s of sound as text, and some room.
  limit: 6_000_000,
  async answer(request, { folder }) {
    if (request.method !== 'POST') return new Response(null, { status: 405 });
    if (!v.is(Asked, await request.json().catch(() => null))) return json({ error: 'request' }, 400);
    const text = await readFile(join(folder, 'answer.json'), 'utf8').catch(() => null);
    if (text === null) return json({ error: 'unavailable' }, 503);
    const { status, body } = v.parse(Answer, JSON.parse(text));
    return json(body, status);
  },
};
