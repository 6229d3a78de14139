/** What the AI asks for before it works: somebody signed in, a username, credits. Then the request goes on by itself. */
import { html } from 'lit-html';
import * as v from 'valibot';
import { dialogResult, openKind, showNotice } from './dialog';
import { currentRecord, hasAccounts, monthlyCredits, resetDay, setCredits } from './record';
import { signIn } from './sign-in';
import { askUsername } from './username';

const Refusal = v.object({
  error: v.optional(v.string()),
  credits: v.optional(v.number()),
  need: v.optional(v.number()),
  monthly: v.optional(v.number()),
  resetAt: v.optional(v.union([v.string(), v.number()])),
});
type Refusal = v.InferOutput<typeof Refusal>;

const AI = '/api/ai/';

/** Only this site's own AI may ask for an account, or get a body twice. */
export function isAiRequest(asked: unknown): boolean {
  const address = typeof asked === 'string' ? asked : asked instanceof Request ? asked.url : '';
  const { origin, pathname = '' } = URL.parse(address, location.href) ?? {};
  return origin === location.origin && pathname.startsWith(AI) && !pathname.startsWith(`${AI}budget`);
}

/** Reads a copy: whoever asked gets the answer unread. */
async function refusalOf(answer: Response): Promise<Refusal> {
  const read = v.safeParse(
    Refusal,
    await answer
      .clone()
      .json()
      .catch(() => null),
  );
  return read.success ? read.output : {};
}

function outOfCredits({ credits, need, monthly = monthlyCredits(), resetAt }: Refusal): void {
  if (openKind()) return;
  const why = credits
    ? `This needs ${need} credits and you have ${credits} left.`
    : `You’ve used all ${monthly} of your free AI credits.`;
  showNotice(
    'You’ve used this month’s AI credits',
    html`<p>${why} They’re topped up again on <b>${resetDay(resetAt)}</b>.</p>
      <p>Everything else in Velmoran keeps working, including tools that run on your device, like captions, voices, background removal and stems.</p>`,
  );
}

/** Refusals that people have seen a dialog about, so that no feature has to tell them again. */
const settled = new WeakSet<Response>();
export const isSettled = (answer: Response) => settled.has(answer);

function pickUsername(): Promise<boolean> {
  const result = dialogResult();
  // What is being typed stays.
  if (openKind() !== 'username') askUsername(currentRecord()?.suggest ?? '', false);
  return result;
}

const ASKED: ReadonlyMap<string | undefined, () => Promise<boolean>> = new Map([
  ['signin', () => signIn('ai')],
  ['username', pickUsername],
]);

export function accountFetch(next: typeof fetch): typeof fetch {
  /** Sends the same once more; `null` when its body can be read only once. */
  function again(asked: RequestInfo | URL, options?: RequestInit): (() => Promise<Response>) | null {
    if (options?.body instanceof ReadableStream) return null;
    if (!(asked instanceof Request)) return () => next(asked, options);
    if (asked.bodyUsed) return null;
    const copy = asked.clone();
    return () => next(copy, options);
  }

  return async (asked, options) => {
    if (!isAiRequest(asked)) return next(asked, options);
    const repeat = again(asked, options);
    let answer = await next(asked, options);
    const ask = answer.status === 401 ? ASKED.get((await refusalOf(answer)).error) : undefined;
    if (ask && (!currentRecord() || hasAccounts())) {
      const isIn = await ask();
      if (isIn && repeat) answer = await repeat();
      else if (hasAccounts()) settled.add(answer);
    }
    if (answer.status === 402) {
      const refusal = await refusalOf(answer);
      if (refusal.error === 'credits') {
        setCredits(refusal.credits);
        outOfCredits(refusal);
        settled.add(answer);
      }
    }
    const left = answer.headers.get('X-Credits-Left');
    if (left) setCredits(Number(left));
    return answer;
  };
}
