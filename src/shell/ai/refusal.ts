/** How the site's AI says no, in words for people. */
import * as v from 'valibot';
import { Failure, isCancel } from '../../base';
import { aiBudgetMessage } from './budget';
import { NO_AI } from './offered';

const Refused = v.looseObject({ error: v.string() });

/** What a reply says; `null` when that is no JSON. Who is cut off or stops meanwhile is told as much. */
export async function readReply(reply: Response): Promise<unknown> {
  const text = await reply.text();
  try {
    return JSON.parse(text) as unknown;
  } catch {
    return null;
  }
}

async function read(reply: Response) {
  const parsed = v.safeParse(Refused, await readReply(reply));
  return parsed.success ? parsed.output : { error: '' };
}

const NOT_DONE = "The AI couldn't make that one. Try again or change the words.";

function wordsFor(status: number, refused: { error: string }): string {
  const { error } = refused;
  if (error === 'budget') return aiBudgetMessage(refused);
  if (status === 429 || error === 'limit')
    return 'You have made a lot of AI images this hour. Try again in a little while.';
  if (error === 'daily') return 'The free AI images for today have run out. They come back tomorrow.';
  if (error === 'unavailable') return NO_AI;
  return NOT_DONE;
}

/** What people read when a request for a picture, or for the words of a design, was refused. */
export async function aiImageErrorText(reply: Response): Promise<string> {
  return wordsFor(reply.status, await read(reply));
}

/** Its message is for people; its code is "budget", "limit", "ai", or "network" when there was no reply at all. */
export class AiRefusal extends Failure {
  /** Of the reply; 0 without one. */
  readonly status: number;

  constructor(
    code: string,
    message = NOT_DONE,
    { status = 0, ...options }: ErrorOptions & { status?: number } = {},
  ) {
    super(code, options);
    this.message = message;
    this.status = status;
  }
}

export async function aiRefusal(reply: Response): Promise<AiRefusal> {
  const { status } = reply;
  const refused = await read(reply);
  const code = status !== 429 ? 'ai' : refused.error === 'budget' ? 'budget' : 'limit';
  return new AiRefusal(code, wordsFor(status, refused), { status });
}

/** Whatever kept a request from its answer, in words for people. Stopping on purpose stays that. */
export function aiUnreached(cause: unknown): never {
  if (cause instanceof AiRefusal || isCancel(cause)) throw cause;
  throw new AiRefusal('network', "Couldn't reach the AI. Check your connection and try again.", { cause });
}
