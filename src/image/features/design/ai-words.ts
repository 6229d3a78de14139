/** Words for designs from the site's language model. */
import { type AiReply, aiText, aiUnreached } from '../../../shell';

/** Every failure has a message for people. */
export function designAiText(
  system: string,
  prompt: string,
  max = 600,
  temp = 0.7,
  signal?: AbortSignal,
): Promise<AiReply> {
  return aiText(system, prompt, max, temp, signal).catch(aiUnreached);
}
