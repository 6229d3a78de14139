/** Text from a language model: answers that lie in its folder, else those of the model that the settings name. */
import * as v from 'valibot';
import { json, type Service } from './service';
import { setAnswer } from './set-answers';
import { textModel } from './settings';

const Asked = v.object({ system: v.string(), prompt: v.string(), max: v.number(), temp: v.number() });
const Reply = v.object({
  choices: v.looseTuple([v.object({ message: v.object({ content: v.string() }) })]),
});

async function askModel({ system, prompt, max, temp }: v.InferOutput<typeof Asked>): Promise<Response> {
  const { address, model, key } = textModel();
  if (!address) return json({ error: 'unavailable' }, 503);
  const response = await fetch(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(key && { Authorization: `Bearer ${key}` }) },
    body: JSON.stringify({
      model,
      messages: [
        { role: 'system', content: system },
        { role: 'user', content: prompt },
      ],
      max_tokens: Math.round(max),
      temperature: temp,
    }),
  });
  if (response.status === 429) return json({ error: 'limit' }, 429);
  const reply = v.safeParse(Reply, await response.json());
  if (!response.ok || !reply.success) return json({ error: 'failed' }, 502);
  return json({ text: reply.output.choices[0].message.content });
}

export const aiText: Service = {
  path: '/api/ai/text',
  limit: 200_000,
  async answer(request, { folder }) {
    if (request.method !== 'POST') return new Response(null, { status: 405 });
    const asked = v.safeParse(Asked, await request.json().catch(() => null));
    if (!asked.success) return json({ error: 'request' }, 400);
    const set = await setAnswer(folder, asked.output);
    return set ?? askModel(asked.output).catch(() => json({ error: 'failed' }, 502));
  },
};
