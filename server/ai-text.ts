/** Text from a language model. */
import * as v from 'valibot';
import { askModel, modelService, noModel } from './model-service';
import { json } from './service';
import { textModel } from './settings';

const Reply = v.object({
  choices: v.looseTuple([v.object({ message: v.object({ content: v.string() }) })]),
});

export const aiText = modelService({
  path: '/api/ai/text',
  limit: 200_000,
  schema: v.object({ system: v.string(), prompt: v.string(), max: v.number(), temp: v.number() }),
  ask({ system, prompt, max, temp }) {
    const { address, model, key } = textModel();
    if (!address) return noModel();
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
    return askModel(address, key, { headers, body }, Reply, ({ choices: [{ message }] }) =>
      json({ text: message.content }),
    );
  },
});
