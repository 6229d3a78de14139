/** Text from a language model. */
import * as v from 'valibot';
import { askModel, modelService } from './model-service';
import { json } from './service';
import { textModel } from './settings';

const Reply = v.object({
  choices: v.looseTuple([v.object({ message: v.object({ content: v.string() }) })]),
});

/** In words' parts, of which four letters make about one. */
const LONG = 2000;

interface Asked {
  readonly system: string;
  readonly prompt: string;
  /** In the model's tokens. */
  readonly max: number;
  readonly temp: number;
}

/** Asks the model that is set. Answers as the service does. */
export function askTextModel({ system, prompt, max, temp }: Asked): Promise<Response> {
  const { address, model, key } = textModel();
  const body = JSON.stringify({
    model,
    messages: [
      { role: 'system', content: system },
      { role: 'user', content: prompt },
    ],
    max_tokens: Math.round(max),
    temperature: temp,
  });
  const headers = { 'Content-Type': 'application/json' };
  return askModel(address!, key, { headers, body }, Reply, ({ choices: [{ message }] }) =>
    json({ text: message.content }),
  );
}

export const aiText = modelService({
  path: '/api/ai/text',
  limit: 200_000,
  schema: v.object({ system: v.string(), prompt: v.string(), max: v.number(), temp: v.number() }),
  isThere: () => Boolean(textModel().address),
  cost: ({ prompt, max }) => (max > LONG || prompt.length > 4 * LONG ? 2 : 1),
  ask: askTextModel,
});
