/*
 * Checks signing in, usernames, desktop codes and AI credits by sending requests to a running
 * site, with a test issuer taking Google's place. One issuer serves the whole run, while the site
 * starts anew for each test with a data folder of its own. A Visitor carries the cookie from one
 * request to the next, so several people can act in one test. Some tests restart the site on the
 * same folder to see what lasts, or move a faked Date to see what runs out.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { exportSPKI, generateKeyPair, UnsecuredJWT } from 'jose';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { CLIENT_ID, startIssuer } from '../e2e/kit/issuer';
import { Accounts } from './account-store';
import { type Site, startSite } from './server';

const folder = mkdtempSync(join(tmpdir(), 'accounts-'));
let issuer: Awaited<ReturnType<typeof startIssuer>>;
let site: Site;
let data = '';
let next = 0;

/**
 * Called again after site.end(), it opens the same data folder, which is how a test plays a
 * restart. Port 0 lets the system choose a free port, so the address can change.
 */
async function start() {
  for (const [name, value] of Object.entries(issuer.settings)) vi.stubEnv(name, value);
  site = await startSite({ site: folder, data, port: 0 });
}
beforeAll(async () => {
  issuer = await startIssuer();
});
beforeEach(async () => {
  data = join(folder, `data${next++}`);
  await start();
});
// The site ends while its settings are still there. Without the return to real timers, a Date set
// to 2027 would reach the next test.
afterEach(async () => {
  await site.end();
  vi.unstubAllEnvs();
  vi.useRealTimers();
});
afterAll(() => {
  issuer.stop();
  rmSync(folder, { recursive: true });
});

/** A browser with its cookie. */
class Visitor {
  cookie = '';

  /**
   * With a body it is a POST, even for an empty object, and otherwise a GET. The address is read
   * at each call, so a visitor can go on after a restart.
   */
  async ask(path: string, body?: unknown, headers: Record<string, string> = {}) {
    const response = await fetch(`${site.address}/api/${path}`, {
      headers: { cookie: this.cookie, ...headers },
      ...(body === undefined ? {} : { method: 'POST', body: JSON.stringify(body) }),
    });
    // Keeps what stands before the first semicolon: "name=key; Path=/; Max-Age=5" is stored as
    // "name=key". Max-Age is not obeyed, so an old cookie is still sent and the server itself must
    // refuse it.
    for (const set of response.headers.getSetCookie()) this.cookie = set.split(';')[0]!;
    const answer = (await response.json().catch(() => null)) as Record<string, unknown>;
    return { status: response.status, answer, headers: response.headers };
  }

  /**
   * Neither answer is checked, so a failed sign-in shows up in what the test asks next. A falsy
   * username leaves an account that has still to choose its name.
   */
  async signIn(sub: string, username = sub): Promise<this> {
    await this.ask('account/google', { credential: await issuer.token(sub) });
    if (username) await this.ask('account/username', { username });
    return this;
  }
}

function offer(answer: object): void {
  mkdirSync(join(data, 'ai-text'), { recursive: true });
  writeFileSync(join(data, 'ai-text/a.json'), JSON.stringify(answer));
}
const QUESTION = { system: '', prompt: 'Hello', max: 10, temp: 0 };

test('only a token that Google signed, for this site and for now, signs anybody in', async () => {
  const now = Math.floor(Date.now() / 1000);
  const other = await generateKeyPair('RS256');
  // The public key's text serves as an HMAC secret here. A check that let the token choose its own
  // algorithm would accept that signature, though anybody can know the key.
  const spki = new TextEncoder().encode(await exportSPKI(issuer.publicKey));
  const unsigned = new UnsecuredJWT({ sub: 'eve', aud: CLIENT_ID, iss: 'https://accounts.google.com' });
  const cases: [string, string, number][] = [
    ['good', await issuer.token('ann'), 200],
    ['the issuer without https', await issuer.token('ann', { iss: 'accounts.google.com' }), 200],
    ['another key', await issuer.token('eve', {}, {}, other.privateKey), 401],
    ['an unknown key', await issuer.token('eve', {}, { kid: 'two' }, other.privateKey), 401],
    ['the public key as a secret', await issuer.token('eve', {}, { alg: 'HS256' }, spki), 401],
    ['no signature', unsigned.setIssuedAt().setExpirationTime('1h').encode(), 401],
    ['expired', await issuer.token('eve', { exp: now - 1 }), 401],
    ['endless', await issuer.token('eve', { exp: undefined }), 401],
    ['years old', await issuer.token('eve', { iat: now - 9e7, exp: now + 9e7 }), 401],
    ['for nobody', await issuer.token('eve', { sub: undefined }), 401],
    ['for another site', await issuer.token('eve', { aud: 'other.apps.googleusercontent.com' }), 401],
    ['for any site', await issuer.token('eve', { aud: undefined }), 401],
    ['from elsewhere', await issuer.token('eve', { iss: 'https://accounts.google.com.evil.example' }), 401],
    ['nonsense', 'a.b.c', 401],
  ];
  for (const [name, credential, status] of cases) {
    const visitor = new Visitor();
    const { status: found } = await visitor.ask('account/google', { credential });
    const { answer } = await visitor.ask('account/me');
    // The status would not show whether the visitor is now signed in, so account/me is asked too.
    // The name is there to tell which case failed.
    expect([name, found, answer['signedIn']]).toEqual([name, status, status === 200]);
  }
  const elsewhere = { origin: 'https://evil.example' };
  const given = { credential: await issuer.token('ann') };
  expect((await new Visitor().ask('account/google', given, elsewhere)).status).toBe(403);
});

test('an account is known by its cookie alone, also after a restart, and its record gives nothing away', async () => {
  const ann = await new Visitor().signIn('109876543210', '');
  const { answer, headers } = await ann.ask('account/me');
  expect(answer).toMatchObject({
    signedIn: true,
    credits: 50,
    monthly: 50,
    needUsername: true,
    clientId: CLIENT_ID,
  });
  expect(headers.get('Cache-Control')).toBe('no-store');
  expect((await ann.ask(`account/check?u=${answer['suggest']}`)).answer).toEqual({ ok: true });
  // The data folder is new, so the one account has the first entry. File name and content are
  // joined because the cookie's key must be in neither.
  const [record] = readdirSync(join(data, 'account'));
  const kept = record + readFileSync(join(data, 'account', record!), 'utf8');
  expect(kept).not.toContain(ann.cookie.split('=')[1]);
  expect(record).not.toContain('109876543210');

  await site.end();
  await start();
  expect((await ann.ask('account/me')).answer).toMatchObject({ signedIn: true });
  // Signing out empties the visitor's cookie, so the old one is put back: the key itself must no
  // longer count on the server.
  const before = ann.cookie;
  await ann.ask('account/signout', {});
  ann.cookie = before;
  expect((await ann.ask('account/me')).answer).toMatchObject({ signedIn: false });

  await ann.signIn('109876543210', '');
  // One day more than the cookie's 30 days. Date alone is faked, so the timers that fetch and the
  // server may need go on running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 24 * 3_600_000 });
  expect((await ann.ask('account/me')).answer).toMatchObject({ signedIn: false });
});

test('a username belongs to one person, in whatever capitals', async () => {
  const ann = await new Visitor().signIn('ann', 'Bluebird');
  const ben = await new Visitor().signIn('ben', 'ben');
  for (const [username, error] of [
    ['bluebird', 'taken'],
    ['ab', 'short'],
    ['a'.repeat(21), 'long'],
    ['_ben', 'chars'],
    ['b..en', 'chars'],
    ['bén', 'chars'],
    ['moderator', 'reserved'],
    ['fuckface', 'words'],
  ]) {
    const { status, answer } = await ben.ask('account/username', { username });
    // "taken" comes with 409 and the others with 400, hence the comparison. The check while typing
    // must then give the same reason as the attempt.
    expect([username, status >= 400, answer['error']]).toEqual([username, true, error]);
    expect((await ben.ask(`account/check?u=${username}`)).answer).toEqual({ ok: false, error });
  }
  expect((await ann.ask('account/username', { username: 'BLUEBIRD' })).answer).toMatchObject({
    username: 'BLUEBIRD',
  });
  expect((await new Visitor().ask('account/check?u=free')).answer).toEqual({ ok: false, error: 'signin' });
  await ann.ask('account/delete', {});
  expect((await ben.ask('account/username', { username: 'bluebird' })).status).toBe(200);
});

test('a code lets in the program that asked for it, and nobody else', async () => {
  const ann = await new Visitor().signIn('ann');
  const verifier = 'v'.repeat(43);
  // SHA-256 gives 32 bytes, which make 43 characters in base64url without padding, the length that
  // the server demands of a challenge.
  const challenge = createHash('sha256').update(verifier).digest('base64url');
  const makeCode = async () => (await ann.ask('account/desktop/code', { challenge })).answer['code'];
  const redeem = async (code: unknown, proof = verifier) => {
    const { status, answer } = await new Visitor().ask('account/desktop/redeem', { code, verifier: proof });
    return [status, answer['username']];
  };
  const code = await makeCode();
  expect(await redeem(code)).toEqual([200, 'ann']);
  expect(await redeem(code)).toEqual([401, undefined]);
  const guessed = await makeCode();
  // A wrong verifier uses the code up, so the right one, tried next, is refused as well.
  expect(await redeem(guessed, 'guess')).toEqual([401, undefined]);
  expect(await redeem(guessed)).toEqual([401, undefined]);
  expect((await new Visitor().ask('account/desktop/code', { challenge })).status).toBe(401);
  const late = await makeCode();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 60_000 + 1 });
  expect(await redeem(late)).toEqual([401, undefined]);
});

test('AI is refused in an order that helps: no model, no account, no name, no credits', async () => {
  const visitor = new Visitor();
  const ask = async () => {
    const { status, answer } = await visitor.ask('ai/text', QUESTION);
    return [status, answer['error']];
  };
  // The visitor has no account either, but hears of the missing model first, since signing in
  // would not help.
  expect(await ask()).toEqual([503, 'unavailable']);
  offer({ body: { text: 'Hi.' } });
  expect(await ask()).toEqual([401, 'signin']);
  // Nobody reads what somebody sends who may not ask at all.
  expect((await visitor.ask('ai/text', { prompt: 1 })).status).toBe(401);
  await visitor.signIn('ann', '');
  expect(await ask()).toEqual([401, 'username']);
  await visitor.ask('account/username', { username: 'ann' });
  const { headers } = await visitor.ask('ai/text', QUESTION);
  expect(headers.get('X-Credits-Left')).toBe('49');
  // What fails costs nothing.
  offer({ status: 500, body: { error: 'failed' } });
  expect(await ask()).toEqual([500, 'failed']);
  expect((await visitor.ask('account/me')).answer).toMatchObject({ credits: 49 });
});

test('ten requests at once for the last credit get one answer, and a new account brings no more', async () => {
  const ann = await new Visitor().signIn('ann');
  offer({ body: { text: 'Hi.' } });
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-10T10:00:00Z') });
  // The first key dates from the real clock. Signing in again gives one that dates from the faked
  // day.
  await ann.signIn('ann');
  const spend = (count: number) =>
    Promise.all(Array.from({ length: count }, async () => (await ann.ask('ai/text', QUESTION)).status));
  // These 25 are one person's whole share of the day, though 25 of the 50 credits remain. The next
  // request is therefore refused until midnight UTC.
  expect(new Set(await spend(25))).toEqual(new Set([200]));
  const { answer } = await ann.ask('ai/text', QUESTION);
  expect(answer).toEqual({ error: 'budget', scope: 'you', resetAt: '2027-03-11T00:00:00.000Z' });
  // One credit counts as 100 here: 25 of them took 2,500 from the day's 100,000.
  expect((await ann.ask('ai/budget')).answer).toMatchObject({ mine: 0, left: 97_500 });
  vi.setSystemTime(new Date('2027-03-11T10:00:00Z'));
  // The new day brings a new share, but credits are for the month. Of the 25 left, 24 go here, and
  // ten requests then compete for the last.
  await spend(24);
  expect((await spend(10)).sort()).toEqual([200, ...Array(9).fill(402)]);
  // By now the day's 25 are used up as well, yet the refusal names the credits, which come back
  // later.
  const { answer: refused } = await ann.ask('ai/text', QUESTION);
  const resetAt = '2027-04-01T00:00:00.000Z';
  expect(refused).toEqual({ error: 'credits', credits: 0, need: 1, monthly: 50, resetAt });

  // The same person returns after a deletion and a restart and still has 0 credits, so what was
  // spent must outlive the account on disk.
  await ann.ask('account/delete', {});
  await site.end();
  await start();
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-11T11:00:00Z') });
  await ann.signIn('ann');
  expect((await ann.ask('account/me')).answer).toMatchObject({ credits: 0 });
  vi.setSystemTime(new Date(resetAt));
  expect((await ann.ask('account/me')).answer).toMatchObject({ credits: 50 });
});

test('people without an account have half of the day’s AI together, and each address its share', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-10T10:00:00Z') });
  const accounts = await Accounts.in(join(folder, 'guests'));
  // A refusal is null, a payment returns the function that takes it back. With 24 paid, 2 more
  // would make 26, above the 25 of one address.
  const giveBack = accounts.payAsGuest('a', 24);
  expect(accounts.payAsGuest('a', 2)).toBeNull();
  giveBack?.();
  // Twenty times 25 is 500, exactly the guests' half. Had the 24 not been given back, the last
  // address would find too little.
  for (let i = 0; i < 20; i++) expect(accounts.payAsGuest(`address ${i}`, 25)).not.toBeNull();
  expect(accounts.payAsGuest('a', 0.05)).toBeNull();
  // At 100 for each credit, 50,000 is the half that guests can't use, and 2500 is the 25 of one
  // address.
  expect(accounts.budget(null)).toMatchObject({ left: 50_000, mine: 2500 });
  vi.setSystemTime(new Date('2027-03-11T10:00:00Z'));
  expect(accounts.payAsGuest('a', 25)).not.toBeNull();
});

test('without a client id there are no accounts, and AI is free', async () => {
  // The site from beforeEach has a client id, so it is replaced. start() would stub the issuer's
  // settings again, hence the direct call of startSite.
  await site.end();
  vi.stubEnv('VELMORAN_GOOGLE_CLIENT_ID', '');
  site = await startSite({ site: folder, data, port: 0 });
  offer({ body: { text: 'Hi.' } });
  const visitor = new Visitor();
  expect(await visitor.ask('account/me')).toMatchObject({
    status: 200,
    answer: { signedIn: false, clientId: '' },
  });
  expect((await visitor.ask('ai/text', QUESTION)).answer).toEqual({ text: 'Hi.' });
  const given = { credential: await issuer.token('ann') };
  for (const [path, body] of [['ai/budget'], ['account/google', given], ['account/check?u=ann']] as const) {
    expect((await visitor.ask(path, body)).status).toBe(404);
  }
});
