/**
 * Signing in to the desktop program through the user's own browser. There, a signed-in person lets the program in, which
 * gets a code by a link. Whoever else sees that link can do nothing with it: only the program knows what the challenge
 * was made of.
 */
import { createHash, randomBytes } from 'node:crypto';

const VALID_MS = 5 * 60_000;
const MOST_WAITING = 10_000;

interface Waiting {
  readonly account: string;
  readonly challenge: string;
  readonly until: number;
}

const waiting = new Map<string, Waiting>();

/** `null` when too many are on their way. */
export function makeCode(account: string, challenge: string): string | null {
  const now = Date.now();
  for (const [code, { until }] of waiting) if (until < now) waiting.delete(code);
  if (waiting.size >= MOST_WAITING) return null;
  const code = randomBytes(32).toString('base64url');
  waiting.set(code, { account, challenge, until: now + VALID_MS });
  return code;
}

/** The id of the account that a code is for. Each is taken once, also by a guess. */
export function takeCode(code: string, verifier: string): string | null {
  const found = waiting.get(code);
  waiting.delete(code);
  const challenge = createHash('sha256').update(verifier).digest('base64url');
  return found && found.until > Date.now() && found.challenge === challenge ? found.account : null;
}
