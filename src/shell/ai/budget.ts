/** The AI is free, up to a share for each day. */
import * as v from 'valibot';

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

/** Why there is no more AI today, and when there will be. */
export function aiBudgetMessage(refusal: unknown): string {
  const parsed = v.safeParse(Used, refusal);
  const { scope, resetAt } = parsed.success ? parsed.output : {};
  const used =
    scope === 'you' ? 'You have used your free AI for today' : 'The free AI for today has been used up';
  return `${used}. It will be available again ${resetTimeText(resetAt)}. Everything else in Velmoran keeps working.`;
}
