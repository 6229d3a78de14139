/** The AI is free, up to a share for each day. */
import * as v from 'valibot';
import { SERVICES } from '../../base';
import { layers } from '../layers';
import { optionalOperation } from '../operation';
import { siteAccount } from './site-account';

const DAY_MS = 86_400_000;

/** What a refusal tells about the share that is used up. */
const Used = v.object({
  /** "you" for the visitor's own share, else that of everybody. */
  scope: v.fallback(v.optional(v.string()), undefined),
  resetAt: v.fallback(v.optional(v.union([v.string(), v.number()])), undefined),
});

/** "today at 14:30", "tomorrow at 02:00", "Friday 02:00". */
function resetTimeText(at: string | number | undefined): string {
  const date = new Date(at ?? Number.NaN);
  if (Number.isNaN(date.getTime())) return 'later';
  const clock = { hour: '2-digit', minute: '2-digit' } as const;
  const time = date.toLocaleTimeString([], clock);
  const day = date.toDateString();
  if (day === new Date().toDateString()) return `today at ${time}`;
  if (day === new Date(Date.now() + DAY_MS).toDateString()) return `tomorrow at ${time}`;
  return date.toLocaleString([], { weekday: 'long', ...clock });
}

const Left = v.object({
  /** Of everybody's share; a picture takes 100. */
  left: v.number(),
  /** Of the visitor's own. */
  mine: v.number(),
  resetAt: Used.entries.resetAt,
});
export type AiBudgetReply = v.InferOutput<typeof Left>;

export const AI_BUDGET = {
  /** When the notice was last shown, in milliseconds. */
  shown: 0,
  state: undefined as AiBudgetReply | undefined,
  /** How many features at work tell by themselves when the share is used up. */
  quiet: 0,
};

/** For what has words of its own when the AI's share is used up, or can do without the AI. */
export async function withoutAiNotice<T>(work: () => Promise<T>): Promise<T> {
  AI_BUDGET.quiet++;
  try {
    return await work();
  } finally {
    AI_BUDGET.quiet--;
  }
}

/** Why there is no more AI today, and when there will be. */
export function aiBudgetMessage(refusal: unknown): string {
  const parsed = v.safeParse(Used, refusal);
  const { scope, resetAt } = parsed.success ? parsed.output : {};
  const used =
    scope === 'you' ? 'You have used your free AI for today' : 'The free AI for today has been used up';
  return `${used}. It will be available again ${resetTimeText(resetAt)}. Everything else in Velmoran keeps working.`;
}

/** Tells people that there is no more AI today. */
export const showAiLimitNotice = optionalOperation<(refusal: unknown) => void>('showAiLimitNotice');

/** Remembers that the day's share is used up, and says so where nobody else will. The answer stays unread. */
export async function noteAiLimit(reply: Response): Promise<void> {
  if (reply.status !== 429) return;
  const refusal: unknown = await reply
    .clone()
    .json()
    .catch(() => null);
  if (!v.is(v.looseObject({ error: v.literal('budget') }), refusal)) return;
  const { resetAt } = v.parse(Used, refusal);
  AI_BUDGET.state = { left: 0, mine: 0, resetAt };
  // What asks from within a dialog shows the reason there; the notice would take the dialog's place.
  if (AI_BUDGET.quiet === 0 && !layers.dialog) showAiLimitNotice(refusal);
}

/** What is left today, as far as that is known. A site without accounts counts nothing. */
export async function fetchAiBudget(): Promise<AiBudgetReply | undefined> {
  const me = siteAccount()?.me();
  if (!me || me.clientId === '') return AI_BUDGET.state;
  try {
    const reply = await fetch(`${SERVICES}/api/ai/budget`, { cache: 'no-store' });
    await noteAiLimit(reply);
    if (reply.ok) AI_BUDGET.state = v.parse(Left, await reply.json());
  } catch {
    // The AI says by itself when there is none left.
  }
  return AI_BUDGET.state;
}
