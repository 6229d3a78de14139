/** Who is signed in to TikTok. Small, since it is there before somebody posts. */
import * as v from 'valibot';

export const KEY = 'velmoran.tt';
const Kept = v.object({ token: v.string(), exp: v.number() });

/** Of this tab. */
export const TT = { token: null as string | null, exp: 0, user: '' };

try {
  const kept = v.safeParse(Kept, JSON.parse(sessionStorage.getItem(KEY) ?? 'null'));
  if (kept.success && kept.output.exp > Date.now()) Object.assign(TT, kept.output);
} catch {
  // Then the user signs in again.
}
