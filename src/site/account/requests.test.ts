/*
 * Runs `accountFetch` over a fake network and a mocked sign-in dialog. The fake records the body
 * of each request in `sent` and answers from the queue in `answers`, so a test has to fill that
 * queue before it calls `ask`. One test follows which refused requests are repeated after signing
 * in, the other which refusals count as settled.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { currentRecord, takeRecord } from './record';
import { accountFetch, isSettled } from './requests';

/**
 * Vitest lifts `vi.mock` above the imports, so its factory can only use what `vi.hoisted` has made
 * by then.
 */
const asked = vi.hoisted(() => ({ signIn: vi.fn<(why?: string) => Promise<boolean>>() }));
vi.mock('./sign-in', () => asked);

const SITE = 'https://studio.test';
const refused = () => Response.json({ error: 'signin' }, { status: 401 });

/** Each request's body, by its order. */
let sent: string[];
let answers: Response[];
const ask = accountFetch(async (input, options) => {
  // Reading the text uses the body up, as a real fetch does. A repeat that passed on the same used
  // request would throw here.
  sent.push(await new Request(input instanceof Request ? input : new URL(String(input), SITE), options).text());
  return answers.shift()!;
});

// The function returned at the end is run by Vitest after each test.
beforeEach(() => {
  vi.stubGlobal('location', new URL(SITE));
  asked.signIn.mockReset().mockResolvedValue(true);
  sent = [];
  takeRecord({ signedIn: true, credits: 9 });
  return () => vi.unstubAllGlobals();
});

const post = (body: BodyInit) => ({ method: 'POST', body, duplex: 'half' }) as RequestInit;
const stream = () => new Blob(['once']).stream();

test('what needs an account is sent again, as it was, once somebody has signed in', async () => {
  const cases: [name: string, sends: () => Promise<Response>, bodies: string[], dialogs: number][] = [
    ['an address', () => ask('/api/ai/text', post('words')), ['words', 'words'], 1],
    ['a request', () => ask(new Request(`${SITE}/api/ai/text`, post('words'))), ['words', 'words'], 1],
    ['a body that can be read once', () => ask('/api/ai/text', post(stream())), ['once'], 1],
    ['another site', () => ask('https://other.test/api/ai/text', post('words')), ['words'], 0],
    ['another path', () => ask('/elsewhere?to=/api/ai/text', post('words')), ['words'], 0],
    ['what is left today', () => ask('/api/ai/budget'), [''], 0],
  ];
  for (const [name, sends, bodies, dialogs] of cases) {
    sent = [];
    // `mockClear` forgets the calls but keeps the answer `true`; `mockReset` would drop that too.
    asked.signIn.mockClear();
    answers = [refused(), Response.json('done', { headers: { 'X-Credits-Left': '8' } })];
    const answer = await sends();
    expect([name, sent, asked.signIn.mock.calls.length]).toEqual([name, bodies, dialogs]);
    expect(await answer.json()).toEqual(bodies.length > 1 ? 'done' : { error: 'signin' });
  }
  expect(currentRecord()?.credits).toBe(8);
});

test('whoever closes the question gets the refusal, which counts as told', async () => {
  asked.signIn.mockResolvedValue(false);
  // One refusal is for the question that gets closed, the other for the call on a site without
  // accounts.
  answers = [refused(), refused()];
  const answer = await ask('/api/ai/text', post('words'));
  expect([answer.status, isSettled(answer), sent.length]).toEqual([401, true, 1]);

  // A site without accounts has asked nobody.
  takeRecord({ signedIn: false, clientId: '' });
  expect(isSettled(await ask('/api/ai/text'))).toBe(false);
});
