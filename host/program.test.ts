/*
 * Runs the real `startProgram` on a fake runtime and checks what it asks of that runtime. Before
 * each test a new fake, with its own temporary data folder, is started under a fake clock. Tests
 * then act as a page, a second start or the menu through `call`, `openLink` and `choose`, and read
 * the effects from `seen`. The address, title and recording tests call their functions directly
 * and don't use the fake.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { chooseSource } from './capture';
import type { Channels } from './channels';
import type { MenuPart } from './menu';
import type { Platform, Question } from './platform';
import { startProgram } from './program';
import { isOurs, navigationWay, permissionGranted, plainUserAgent, popupWay, windowTitle } from './rules';
import { ORIGIN } from './settings';

/** A runtime without windows: it remembers what the program asked of it. */
function fakePlatform() {
  const seen = { outside: [] as URL[], forward: 0, questions: [] as Question[], shown: [] as string[] };
  // These three are filled while `startProgram` runs; before that, `call` gives undefined and the
  // other two helpers do nothing.
  let channels: Channels | null = null;
  let menu: readonly MenuPart[] = [];
  let secondStart: (args: readonly string[]) => void = () => {};
  const platform: Platform = {
    os: 'linux',
    version: '1.2.3',
    dataFolder: mkdtempSync(join(tmpdir(), 'velmoran-host-')),
    cookies: { all: async () => [], set: async () => {}, remove: async () => {} },
    updater: { installed: false, check: async () => false, onReady: () => {}, restart: () => {} },
    // Keeping the callback lets `openLink` play a second start; true lets this start go on.
    takeInstanceLock: async (told) => {
      secondStart = told;
      return true;
    },
    registerScheme: () => {},
    start: async (_, given, drawn) => {
      channels = given;
      menu = drawn;
    },
    fetch: () => Promise.reject(new Error('offline')),
    // Opening and loading share one list, so `shown` keeps their order.
    openWindow: async (address) => void seen.shown.push(address),
    load: (address) => void seen.shown.push(address),
    bringForward: () => void seen.forward++,
    // Parsing here makes a malformed address throw instead of being recorded.
    openExternal: (address) => void seen.outside.push(new URL(address)),
    ask: async (question) => {
      seen.questions.push(question);
      return 0;
    },
    quit: () => {},
  };
  return {
    seen,
    platform,
    // The channel runs before the promise is made, so its effects can be read without waiting for
    // the answer.
    call: (name: keyof Channels, argument?: unknown) => Promise.resolve(channels?.[name](argument)),
    // The flag in front shows that the link is found at any place among the arguments.
    openLink: (link: string) => secondStart(['--flag', link]),
    // An unknown label does nothing, so a test has to check the effect of its choice.
    choose(label: string) {
      const entry = menu
        .flatMap(({ entries }) => entries)
        .find((row) => row.kind === 'action' && row.label === label);
      if (entry?.kind === 'action') entry.run();
    },
  };
}

let desktop: ReturnType<typeof fakePlatform>;
// The fake clock comes first, since starting already sets the timer of the update check.
beforeEach(async () => {
  vi.useFakeTimers();
  desktop = fakePlatform();
  expect(await startProgram(desktop.platform, 'site', [])).toBe(true);
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(desktop.platform.dataFolder, { recursive: true, maxRetries: 5 });
});

const stateOf = (address: URL | undefined) => address?.searchParams.get('state') ?? '';

test('a sign-in runs in the user’s browser and comes back by its link, once', async () => {
  const answer = desktop.call('wz:signin');
  const [page] = desktop.seen.outside;
  // The page gets the challenge but not the verifier, which comes back only in the answer.
  expect([...(page?.searchParams.keys() ?? [])]).toEqual(['mode', 'state', 'challenge']);
  // An unknown state settles nothing, so the real link below still finds its sign-in waiting.
  desktop.openLink('velmoran://signin?state=guessed&code=evil');
  desktop.openLink(`velmoran://signin?state=${stateOf(page)}&code=once`);
  const { code, verifier } = (await answer) as { code: string; verifier: string };
  expect(code).toBe('once');
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(verifier));
  expect(Buffer.from(digest).toString('base64url')).toBe(page?.searchParams.get('challenge'));
  // Both links count, because the window comes forward before the state is looked up.
  expect(desktop.seen.forward).toBe(2);
});

test('a token comes back with its scope; wrong, refused, cancelled and late ones fail by name', async () => {
  const ask = () => {
    const answer = desktop.call('wz:token', { scope: 'drive', hint: null });
    return { answer, state: stateOf(desktop.seen.outside.at(-1)) };
  };
  const good = ask();
  // `zero` is no number, so the lifetime falls back to 3600, and the missing scope becomes an
  // empty string.
  desktop.openLink(`velmoran://token#state=${good.state}&access_token=t&expires_in=zero`);
  expect(await good.answer).toEqual({ access_token: 't', expires_in: 3600, scope: '', token_type: 'Bearer' });

  // The state matches but the kind doesn't: a sign-in link can't settle a token request, and ends
  // it.
  const mixed = ask();
  desktop.openLink(`velmoran://signin?state=${mixed.state}&code=c`);
  await expect(mixed.answer).rejects.toThrow('mismatch');
  const refused = ask();
  // An error is read before the link's target, so any target will do.
  desktop.openLink(`velmoran://anything?state=${refused.state}&error=access_denied`);
  await expect(refused.answer).rejects.toThrow('access_denied');
  // The expectations are attached before cancelling, so that no rejection is left unhandled.
  const both = [ask(), ask()].map(({ answer }) => expect(answer).rejects.toThrow('cancelled'));
  await desktop.call('wz:cancel');
  await Promise.all(both);
  const late = expect(ask().answer).rejects.toThrow('timeout');
  // Exactly the limit of a hand-off, 10 × 60 × 1000 ms.
  vi.advanceTimersByTime(600_000);
  await late;
});

test('only web addresses open outside, and the menu leads where it says', async () => {
  // This channel drops mail addresses too, though a page's navigation may send them outside.
  await desktop.call('wz:open', 'file:///etc/passwd');
  await desktop.call('wz:open', 'mailto:a@b.c');
  await desktop.call('wz:open', 'https://example.com/a');
  desktop.choose('Help and guides');
  expect(desktop.seen.outside.map(String)).toEqual(['https://example.com/a', `${ORIGIN}/help`]);
  desktop.choose('Open the editor');
  // The first entry is the window opened at the start, the second the menu's load.
  expect(desktop.seen.shown).toEqual([`${ORIGIN}/`, `${ORIGIN}/`]);
  desktop.choose('Check for updates');
  expect(desktop.seen.questions.at(-1)?.message).toBe('Updates only work in the installed app.');
});

test('addresses stay inside or go out by whose they are', () => {
  const www = ORIGIN.replace('//', '//www.');
  // Each row holds the address, whether a popup asks, and the expected way. From a popup even the
  // site's own address goes outside, and mail is refused.
  const popups: [string, boolean, string][] = [
    ['about:blank', false, 'inside'],
    [`blob:${ORIGIN}/x`, false, 'inside'],
    ['https://www.tiktok.com/v2/auth', false, 'inside'],
    ['https://tiktok.com.evil.example/', false, 'outside'],
    ['https://example.com', false, 'outside'],
    ['mailto:a@b.c', false, 'outside'],
    ['file:///etc/passwd', false, 'refuse'],
    [`${ORIGIN}/`, true, 'outside'],
    ['mailto:a@b.c', true, 'refuse'],
  ];
  // The address is compared along with the way, so that a failure names its row.
  for (const [address, fromPopup, way] of popups)
    expect([address, popupWay(address, fromPopup)]).toEqual([address, way]);
  expect([`${www}/a`, 'https://example.com', 'javascript:alert(1)'].map(navigationWay)).toEqual([
    'inside',
    'outside',
    'refuse',
  ]);
  // The host has to match whole and over https; `null`, which doesn't parse as an address, is not
  // ours.
  expect([ORIGIN, www, ORIGIN.replace('https', 'http'), 'null', `${ORIGIN}.evil.example`].map(isOurs)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
  expect(permissionGranted('midi', ORIGIN)).toBe(true);
  expect(permissionGranted('geolocation', ORIGIN)).toBe(false);
  // `media` is on the list, but the page must be ours as well.
  expect(permissionGranted('media', 'https://www.tiktok.com')).toBe(false);
});

test('titles name the product once, and the agent is that of a plain browser', () => {
  expect(['', 'Export', 'My velmoran file'].map(windowTitle)).toEqual([
    'Velmoran',
    'Export · Velmoran',
    'My velmoran file',
  ]);
  // Each dropped word goes with the space before it, in any letter case, so single spaces remain.
  expect(
    plainUserAgent('Mozilla/5.0 (X11) Chrome/150 velmoran/1.2.3 Electron/45.0 Safari/537', 'Electron'),
  ).toBe('Mozilla/5.0 (X11) Chrome/150 Safari/537');
});

test('a recording’s source is one of eight, and closing the question refuses', async () => {
  // Ten sources with names of 80 characters exceed both limits: eight choices plus Cancel make
  // nine buttons, and names are cut to 60.
  const sources = async () => Array.from({ length: 10 }, (_, i) => ({ id: `${i}`, name: `${i}`.repeat(80) }));
  let asked: Question | null = null;
  const answering = (answer: number) => async (question: Question) => {
    asked = question;
    return answer;
  };
  expect((await chooseSource(sources, answering(7)))?.id).toBe('7');
  // The cast is needed because the compiler doesn't see the assignment inside the callback and
  // still takes `asked` for null.
  const { buttons } = asked as unknown as Question;
  expect([buttons.length, buttons[0]?.length, buttons.at(-1)]).toEqual([9, 60, 'Cancel']);
  // With eight sources offered, 8 is the number of the Cancel button.
  expect(await chooseSource(sources, answering(8))).toBeNull();
  expect(await chooseSource(async () => [], answering(0))).toBeNull();
});
