/** What usernames may look like, and why one is refused. */

export const SHORTEST = 3;
export const LONGEST = 20;

export const UN_ERR: ReadonlyMap<string | undefined, string> = new Map([
  ['short', 'At least 3 characters.'],
  ['long', 'At most 20 characters.'],
  ['chars', 'Use letters, numbers, _ and . (not at the start or end).'],
  ['reserved', 'That name is reserved. Pick another one.'],
  ['words', 'Please pick a friendly name.'],
  ['taken', 'That username is taken.'],
  ['signin', 'Sign in again first.'],
]);

/** What can be said without asking the site. */
export function refusalOf(name: string): 'short' | 'long' | 'chars' | null {
  if (name.length < SHORTEST) return 'short';
  if (name.length > LONGEST) return 'long';
  return /^(?![_.])(?!.*\.\.)[\w.]+(?<![_.])$/.test(name) ? null : 'chars';
}
