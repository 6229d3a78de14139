/** Signing in with Google, usernames and the account itself, all below "/api/account/". */
import * as v from 'valibot';
import { type Account, type Accounts, MONTHLY, nextMonth } from './account-store';
import { makeCode, takeCode } from './desktop-signin';
import { personOf } from './google-tokens';
import { json, readJson, refusal, type Service } from './service';
import { googleAccounts, isSecure } from './settings';
import { HOUR_MS, limitRate } from './visitors';

/** A class signs in at the same time, some of them thrice. */
const maySignIn = limitRate(300, HOUR_MS);
/** They are asked for while people type. */
const mayCheckName = limitRate(5000, HOUR_MS);

const Credential = v.object({ credential: v.pipe(v.string(), v.maxLength(8000)) });
const Redeemed = v.object({ code: v.string(), verifier: v.pipe(v.string(), v.maxLength(200)) });
const Challenge = v.object({ challenge: v.pipe(v.string(), v.regex(/^[\w-]{43}$/)) });
/**
 * Length and characters are not checked here, so that the store can answer with the precise
 * reason.
 */
const Name = v.object({ username: v.string() });

const MONTH_S = 30 * 24 * 3600;
/** With that beginning, browsers take it from this very host alone. */
const cookieName = () => (isSecure() ? '__Host-velmoran' : 'velmoran');

/**
 * Browsers accept a name that begins with __Host- only together with Secure, Path=/ and no Domain,
 * so these parts belong together. With 0 seconds the browser drops the cookie at once, which is
 * how signing out clears it.
 */
function cookie(key: string, seconds = MONTH_S): string {
  const secure = isSecure() ? '; Secure' : '';
  return `${cookieName()}=${key}; Path=/; HttpOnly; SameSite=Lax; Max-Age=${seconds}${secure}`;
}

/**
 * The equals sign is part of what is looked for, so a cookie whose name merely begins alike does
 * not match. From "a=1; name=k" comes "k" if that is the name, and without the cookie an empty
 * key.
 */
function keyOf(request: Request): string {
  const all = (request.headers.get('Cookie') ?? '').split(/;\s*/);
  const name = `${cookieName()}=`;
  return all.find((one) => one.startsWith(name))?.slice(name.length) ?? '';
}

export const accountOf = (request: Request, accounts: Accounts) => accounts.find(keyOf(request));

/** What the page knows of its visitor. */
function told(account: Account | null, accounts: Accounts) {
  const { clientId } = googleAccounts();
  const month = { monthly: MONTHLY, resetAt: nextMonth(), clientId };
  if (!account) return { signedIn: false, ...month };
  const { name, username } = account;
  const needUsername = username === '';
  return {
    signedIn: true,
    credits: accounts.left(account),
    ...month,
    username,
    name,
    needUsername,
    ...(needUsername && { suggest: accounts.suggest(account) }),
  };
}

/**
 * The order follows what an operation needs: GET requests first, then the two ways in that work
 * without an account, then signing out. The refusal after that keeps strangers from the rest,
 * which relies on account not being null.
 */
async function answer(request: Request, accounts: Accounts, visitor: string): Promise<Response> {
  const { pathname, searchParams } = new URL(request.url);
  const operation = pathname.slice('/api/account/'.length);
  const isPost = request.method === 'POST';
  // Meanwhile somebody may sign out, so whose request it is counts only afterwards.
  const body = isPost ? await readJson(request) : null;
  const account = accountOf(request, accounts);
  // Takes the account that has just signed in, because the outer one was found by the cookie that
  // came with the request.
  const welcome = (signedIn: Account, key: string) => {
    const response = json(told(signedIn, accounts));
    response.headers.append('Set-Cookie', cookie(key));
    return response;
  };

  if (!isPost) {
    if (operation === 'me') return json(told(account, accounts));
    if (operation !== 'check') return refusal('request', 404);
    if (!account) return json({ ok: false, error: 'signin' });
    if (!mayCheckName(visitor)) return refusal('slow', 429);
    const error = accounts.refuse(searchParams.get('u') ?? '', account);
    return json(error ? { ok: false, error } : { ok: true });
  }

  if (operation === 'google' || operation === 'desktop/redeem') {
    if (!maySignIn(visitor)) return refusal('slow', 429);
    if (operation === 'google') {
      const given = v.safeParse(Credential, body);
      // There are three outcomes: undefined when the check itself breaks down, answered with 502;
      // null for a malformed body, answered with 401 like a refused token; otherwise the person.
      const person = given.success ? await personOf(given.output.credential).catch(() => undefined) : null;
      if (person === undefined) return refusal('failed', 502);
      if (!person) return refusal('signin', 401);
      const { account: signedIn, key } = await accounts.signIn(person);
      return welcome(signedIn, key);
    }
    const given = v.safeParse(Redeemed, body);
    const id = given.success ? takeCode(given.output.code, given.output.verifier) : null;
    // The account may have been deleted since the code was made, so even a good code can end in
    // 401.
    const signedIn = id === null ? null : accounts.get(id);
    return signedIn ? welcome(signedIn, await accounts.addSignIn(signedIn)) : refusal('signin', 401);
  }

  // Stands before the refusal of strangers, so that a cookie which no longer counts is cleared
  // too.
  if (operation === 'signout') {
    await accounts.signOut(keyOf(request));
    const response = json({ signedIn: false });
    response.headers.append('Set-Cookie', cookie('', 0));
    return response;
  }
  if (!account) return refusal('signin', 401);
  if (operation === 'delete') {
    await accounts.delete(account);
    const response = json({});
    response.headers.append('Set-Cookie', cookie('', 0));
    return response;
  }
  if (operation === 'username') {
    const given = v.safeParse(Name, body);
    // After a success, told() reads the new name from the same object, so rename has to change
    // that object and not a copy.
    const error = given.success ? await accounts.rename(account, given.output.username) : 'chars';
    return error ? refusal(error, error === 'taken' ? 409 : 400) : json(told(account, accounts));
  }
  // Counted by account instead of by visitor, though in the limiter that sign-ins use. A malformed
  // challenge counts as well.
  if (operation === 'desktop/code') {
    const given = v.safeParse(Challenge, body);
    // They wait in one list for all.
    if (!maySignIn(account.id)) return refusal('slow', 429);
    const code = given.success ? makeCode(account.id, given.output.challenge) : null;
    return code ? json({ code }) : refusal('request', 400);
  }
  return refusal('request', 404);
}

export const accountService: Service = {
  path: '/api/account',
  limit: 20_000,
  // Without accounts the page must still learn that nobody is signed in, so "me" gets 200 where
  // the rest gets 404.
  async answer(request, { accounts, visitor }) {
    const isMe = new URL(request.url).pathname === '/api/account/me';
    const none = isMe ? json({ signedIn: false, clientId: '' }) : refusal('unavailable', 404);
    const response = accounts ? await answer(request, accounts, visitor) : none;
    response.headers.set('Cache-Control', 'no-store');
    return response;
  },
};

/** What is left of the day's free AI. */
export const aiBudget: Service = {
  path: '/api/ai/budget',
  folder: 'account',
  limit: 0,
  answer(request, { accounts }) {
    if (!accounts) return refusal('unavailable', 404);
    // People who are not signed in get an answer too, with null in place of the account.
    const response = json(accounts.budget(accountOf(request, accounts)));
    response.headers.set('Cache-Control', 'no-store');
    return response;
  },
};
