/** Services that hand on what they are asked to a model. */
import * as v from 'valibot';
import type { Account, Accounts, Refusal } from './account-store';
import { accountOf } from './accounts';
import { warn } from './log';
import { json, readJson, refusal, type Service } from './service';
import { setAnswer, setAnswersIn } from './set-answers';

interface ModelService<Asked extends object> extends Pick<Service, 'path' | 'folder' | 'limit'> {
  readonly schema: v.GenericSchema<unknown, Asked>;
  /** Whether the owner has set up a model. */
  isThere(): boolean;
  /** In credits, where the site has accounts. */
  cost(asked: Asked): number;
  ask(asked: Asked): Response | Promise<Response>;
}

/** Whoever has spent all is told so before their picture is read. */
const LEAST = 0.01;

/** Whose credits pay for a request; a refusal for somebody who can't pay at all. Without accounts, it is free. */
function payerOf(request: Request, accounts: Accounts | null): Account | Response | null {
  if (!accounts) return null;
  const account = accountOf(request, accounts);
  if (!account) return refusal('signin', 401);
  if (!account.username) return refusal('username', 401);
  const refused = accounts.refusePay(account, LEAST);
  return refused ? refusalOf(refused) : account;
}

const refusalOf = ({ status, ...why }: Refusal) => json(why, status);

/** Answers that lie in its folder come before the model's. Whatever goes wrong with that one is a refusal. */
export function modelService<Asked extends object>(about: ModelService<Asked>): Service {
  const { schema, isThere, cost, ask, ...service } = about;
  return {
    ...service,
    async answer(request, { accounts, folder }) {
      const there = isThere() || (await setAnswersIn(folder)).length > 0;
      // Pages ask before they offer it.
      if (request.method === 'GET') return json({ there });
      if (request.method !== 'POST') return new Response(null, { status: 405 });
      if (!there) return refusal('unavailable', 503);
      const payer = payerOf(request, accounts);
      if (payer instanceof Response) return payer;
      const asked = v.safeParse(schema, await readJson(request, service.limit));
      if (!asked.success) return json({ error: 'request' }, 400);
      const set = await setAnswer(folder, asked.output);
      if (!set && !isThere()) return refusal('unavailable', 503);
      const payment = payer && accounts ? accounts.pay(payer, cost(asked.output)) : null;
      if (payment && 'status' in payment) return refusalOf(payment);
      const answer = set ?? (await Promise.resolve(asked.output).then(ask).catch(modelFailed));
      if (!payment) return answer;
      if (answer.ok) answer.headers.set('X-Credits-Left', String(await payment.spend()));
      else payment.giveBack();
      return answer;
    },
  };
}

/** What it says of itself may hold the key, so only its number is told. */
class ModelFault extends Error {}

export function modelFailed(error: unknown): Response {
  const cause = (error as Error).cause as NodeJS.ErrnoException | undefined;
  const why = error instanceof ModelFault ? error.message : (cause?.code ?? (error as Error).name);
  warn(`The AI model gave no answer (${why}). Look at its address, name and key: VELMORAN_AI_…`);
  return refusal('failed', 502);
}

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
  if (!response.ok) throw new ModelFault(`status ${response.status}`);
  return answer(v.parse(schema, await response.json()));
}
