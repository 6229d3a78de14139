/**
 * The speech service. This server knows no speech model: it answers what lies in its folder. Without that, the editor
 * listens on the user's device.
 */
import * as v from 'valibot';
import { json, type Service } from './service';
import { setAnswer } from './set-answers';

const Asked = v.object({ prompt: v.string(), audio: v.string(), lang: v.string() });

export const speech: Service = {
  path: '/api/ai/transcribe',
  // 100 s of sound as text, and some room.
  limit: 6_000_000,
  async answer(request, { folder }) {
    if (request.method !== 'POST') return new Response(null, { status: 405 });
    const asked = v.safeParse(Asked, await request.json().catch(() => null));
    if (!asked.success) return json({ error: 'request' }, 400);
    const { prompt, lang } = asked.output;
    return (await setAnswer(folder, { prompt, lang })) ?? json({ error: 'unavailable' }, 503);
  },
};
