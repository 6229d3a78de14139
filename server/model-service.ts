/** Services that hand on what they are asked to a model. */
import * as v from 'valibot';
import { json, type Service } from './service';
import { setAnswer } from './set-answers';

interface ModelService<Asked extends object> extends Pick<Service, 'path' | 'folder' | 'limit'> {
  readonly schema: v.GenericSchema<unknown, Asked>;
  ask(asked: Asked): Response | Promise<Response>;
}

/** Answers that lie in its folder come before the model's. Whatever goes wrong with that one is a refusal. */
export function modelService<Asked extends object>({ schema, ask, ...about }: ModelService<Asked>): Service {
  return {
    ...about,
    async answer(request, { folder }) {
      if (request.method !== 'POST') return new Response(null, { status: 405 });
      const asked = v.safeParse(schema, await request.json().catch(() => null));
      if (!asked.success) return json({ error: 'request' }, 400);
      const set = await setAnswer(folder, asked.output);
      if (set) return set;
      try {
        return await ask(asked.output);
      } catch {
        return json({ error: 'failed' }, 502);
      }
    },
  };
}

export const noModel = () => json({ error: 'unavailable' }, 503);

/** Posts to a model, and makes the answer of what it says. */
export async function askModel<Reply>(
  address: string,
  key: string | undefined,
  { headers, body }: Pick<RequestInit, 'headers' | 'body'>,
  schema: v.GenericSchema<unknown, Reply>,
  answer: (reply: Reply) => Response | Promise<Response>,
): Promise<Response> {
  const response = await fetch(address, {
    method: 'POST',
    headers: { ...headers, ...(key && { Authorization: `Bearer ${key}` }) },
    body,
  });
  if (response.status === 429) return json({ error: 'limit' }, 429);
  if (!response.ok) throw new Error(`The model answers ${response.status}.`);
  return answer(v.parse(schema, await response.json()));
}
