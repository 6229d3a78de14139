/** Text from the site's language model. */
import * as v from 'valibot';
import { askAi } from './ask-ai';
import { AiRefusal, aiRefusal, readReply } from './refusal';

/** Some models answer with the object itself that they were asked for. */
const Reply = v.object({ text: v.union([v.string(), v.record(v.string(), v.unknown())]) });

export type AiReply = v.InferOutput<typeof Reply>['text'];

/**
 * Asks the model once. Its failures are "budget" when today's free share is used up, "limit" when somebody asked too
 * often, and "ai", each with a message for people; without a connection the browser's own error comes through.
 *
 * @param system What the model is, and the form of its answer.
 * @param max How long the answer may get, in the model's tokens.
 * @param temp How freely it answers: 0.3 keeps to the point, 1 has ideas.
 */
export async function aiText(
  system: string,
  prompt: string,
  max: number,
  temp: number,
  signal?: AbortSignal,
): Promise<AiReply> {
  const response = await askAi('text', { system, prompt, max, temp }, signal);
  if (!response.ok) throw await aiRefusal(response);
  const reply = v.safeParse(Reply, await readReply(response));
  if (!reply.success) throw new AiRefusal('ai');
  return reply.output.text;
}
