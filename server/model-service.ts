/** Services that hand on what they are asked to a model. */
import * as v from 'valibot';
import type { Payment } from './account-store';
import { accountOf } from './accounts';
import { json, refusal, type Service, type ServiceContext } from './service';
import { setAnswer } from './set-answers';

interface ModelService<Asked extends object> extends Pick<Service, 'path' | 'folder' | 'limit'> {
  readonly schema: v.GenericSchema<unknown, Asked>;
  /** Whether the owner has set up a model. */
  isThere(): boolean;
  /** In credits, where the site has accounts. */
  cost(asked: Asked): number;
  ask(asked: Asked): Response | Promise<Response>;
}

/** Takes the credits for a piece of work; a refusal when somebody can't pay. Without accounts, it is free. */
function pay(
  request: Request,
  credits: number,
  accounts: ServiceContext['accounts'],
): Payment | Response | null {
  if (!accounts) return null;
  const account = accountOf(request, accounts);
  if (!account) return refusal('signin', 401);
  if (!account.username) return refusal('username', 401);
  const paid = accounts.pay(account, credits);
  if (!('status' in paid)) return paid;
  const { status, ...why } = paid;
  return json(why, status);
}

/** Answers that lie in its folder come before the model's. Whatever goes wrong with that one is a refusal. */
export function modelService<Asked extends object>(about: ModelService<Asked>): Service {
  const { schema, isThere, cost, ask, ...service } = about;
  return {
    ...service,
    async answer(request, { accounts, folder }) {
      if (request.method !== 'POST') return new Response(null, { status: 405 });
      const asked = v.safeParse(schema, await request.json().catch(() => null));
      if (!asked.success) return json({ error: 'request' }, 400);
      const set = await setAnswer(folder, asked.output);
      if (!set && !isThere()) return refusal('unavailable', 503);
      const payment = pay(request, cost(asked.output), accounts);
      if (payment instanceof Response) return payment;
      const answer =
        set ??
        (await Promise.resolve(asked.output)
          .then(ask)
          .catch(() => refusal('failed', 502)));
      if (!payment) return answer;
      if (answer.ok) answer.headers.set('X-Credits-Left', String(await payment.spend()));
      else payment.giveBack();
      return answer;
    },
  };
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
  if (!response.ok) throw new Error(`The model answers ${response.status}.`);
  return answer(v.parse(schema, await response.json()));
}
