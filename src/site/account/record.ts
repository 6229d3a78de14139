/** Who is signed in, as the site last told it. */
import * as v from 'valibot';

/**
 * A value of the wrong type becomes undefined, so one bad field doesn't cost the whole record.
 */
const text = v.fallback(v.optional(v.string()), undefined);
const number = v.fallback(v.optional(v.pipe(v.number(), v.finite())), undefined);

/**
 * Since each field has its fallback, parsing fails only when the body is no object at all. Without
 * a valid signedIn the record counts as signed out.
 */
const AccountRecord = v.object({
  signedIn: v.fallback(v.boolean(), false),
  credits: number,
  monthly: number,
  resetAt: v.fallback(v.optional(v.union([v.string(), v.number()])), undefined),
  username: text,
  name: text,
  /** Empty where the site has no accounts. */
  clientId: text,
  needUsername: v.fallback(v.optional(v.boolean()), undefined),
  suggest: text,
  error: text,
});
export type AccountRecord = v.InferOutput<typeof AccountRecord>;

export const MONTHLY = 50;

let me: AccountRecord | null = null;
let tell = () => {};

export const currentRecord = () => me;
/**
 * Also true while there is no record, or when it came without a clientId.
 */
export const hasAccounts = () => me?.clientId !== '';
export const monthlyCredits = () => me?.monthly ?? MONTHLY;

/** Runs whenever the record has changed. */
export function onRecord(run: () => void): void {
  // There is one listener: a second call replaces the first.
  tell = run;
}

export function takeRecord(record: AccountRecord): void {
  me = record;
  tell();
}

export interface AccountAnswer extends AccountRecord {
  ok: boolean;
}

async function read(answer: Response): Promise<AccountAnswer> {
  const body: unknown = await answer.json();
  // An error answer with a JSON body still gives a record, with ok false. A body that isn't JSON
  // rejects.
  return { ...v.parse(AccountRecord, body), ok: answer.ok };
}

/** Fails only without a connection, or when no service has answered. */
export async function postAccount(path: string, body: object = {}): Promise<AccountAnswer> {
  const answer = await fetch(`/api/account/${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
  return read(answer);
}

export async function loadMe(): Promise<AccountRecord> {
  // Noted before the request, because the record can be replaced while it is under way.
  const wasIn = me?.signedIn;
  const answer = await fetch('/api/account/me', { cache: 'no-store' })
    .then(read)
    .catch(() => null);
  // Somebody has signed in since this was asked.
  if (me?.signedIn && !wasIn) return me;
  // A failed request keeps the last record, so a lost connection signs nobody out on the page.
  // With none yet, a signed-out one with 50 credits a month stands in.
  const record = answer?.ok ? answer : (me ?? v.parse(AccountRecord, { monthly: MONTHLY }));
  takeRecord(record);
  return record;
}

export function setCredits(left: unknown): void {
  // Anything but a finite number is ignored. A new object is made, and the listener told, so the
  // button shows the balance at once.
  if (me?.signedIn && typeof left === 'number' && Number.isFinite(left)) takeRecord({ ...me, credits: left });
}

/** "August 1"; today when nobody knows. */
export function resetDay(at: string | number | undefined = me?.resetAt): string {
  const date = new Date(at ?? Date.now());
  const known = Number.isNaN(date.getTime()) ? new Date() : date;
  return known.toLocaleDateString('en-US', { month: 'long', day: 'numeric' }).replace(' ', '\u00a0');
}
