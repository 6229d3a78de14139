/** Words for designs from the site's language model. */
import { AiRefusal, type AiReply, aiText, isCancel } from '../../../shell';

/** Every failure has a message for people. */
export async function designAiText(
  system: string,
  prompt: string,
  max = 600,
  temp = 0.7,
  signal?: AbortSignal,
): Promise<AiReply> {
  return aiText(system, prompt, max, temp, signal).catch((cause: unknown) => {
    if (cause instanceof AiRefusal || isCancel(cause)) throw cause;
    throw new AiRefusal('network', "Couldn't reach the AI. Check your connection and try again.", { cause });
  });
}
