/*
 * Checks the choice of languages, the chat's connection and its translations without a browser or
 * a server. Time is faked, so waits of a minute pass at once, and `window` is a bare event target
 * with timers. In the connection tests, `FakeSocket` takes the place of `WebSocket` and keeps its
 * instances in `all`, where the tests pick the newest to open, close or silence it. The last test
 * fakes the browser's detector and translator and watches what is left to the server.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Connection } from './connection';
import { firstRoom } from './settings';
import { Translations } from './translations';
import { languagesOf, wordsIn } from './words';

beforeEach(() => {
  vi.useFakeTimers();
  // Has to follow `useFakeTimers`: before it, `window` would get the real timers, which
  // `advanceTimersByTime` doesn't move.
  vi.stubGlobal('window', Object.assign(new EventTarget(), { setInterval, setTimeout }));
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('the page’s language and the reader’s own decide what is read, and where', () => {
  // A French page makes French the reader's language although `en-US` is preferred first, while on
  // an English page the first preference counts: `nl-NL` gives `nl`.
  const cases: [declared: string, preferred: string[], page: string, reader: string, room: string][] = [
    ['en', ['en-GB'], 'en', 'en', 'general'],
    ['fr', ['en-US', 'fr'], 'fr', 'fr', 'fr'],
    ['en', ['nl-NL', 'en'], 'en', 'nl', 'general'],
    ['de-AT', [], 'de', 'de', 'de'],
    ['', ['ja'], 'en', 'ja', 'general'],
  ];
  for (const [declared, preferred, page, reader, room] of cases) {
    expect(languagesOf(declared, preferred)).toEqual({ page, reader });
    expect(firstRoom(page)).toBe(room);
  }
  // A server's word is looked up, whatever it is.
  expect(wordsIn('constructor')).toBeUndefined();
  expect(wordsIn('de')?.e.get('constructor')).toBeUndefined();
});

/**
 * Uses the numbers of a real socket's `readyState`: 0 connecting, 1 open, 3 closed. The handlers
 * are run directly by `open`, `close` and `send`, so a test sees the effect on its next line.
 */
class FakeSocket {
  static readonly OPEN = 1;
  static all: FakeSocket[] = [];
  readyState = 0;
  sent: string[] = [];
  /**
   * Set to false, the socket swallows what it is sent, like a line that has died unnoticed.
   */
  answers = true;
  onopen = () => {};
  onmessage = (_: { data: string }) => {};
  onclose = () => {};
  constructor(readonly address: string) {
    FakeSocket.all.push(this);
  }
  send(text: string) {
    this.sent.push(text);
    if (this.answers) this.onmessage({ data: '{"t":"pong"}' });
  }
  open() {
    this.readyState = 1;
    this.onopen();
  }
  close() {
    this.readyState = 3;
    this.onclose();
  }
}

test('a lost connection comes back, ever more patiently, until the chat is closed', () => {
  vi.stubGlobal('WebSocket', FakeSocket);
  vi.stubGlobal('location', new URL('https://studio.test/'));
  FakeSocket.all = [];
  const lost = vi.fn();
  const connection = new Connection(() => {}, lost);
  connection.enter('help');
  const last = () => FakeSocket.all.at(-1)!;
  expect(last().address).toBe('wss://studio.test/api/chat/help');
  // The wait doubles up to a limit: after 8 seconds would come 16, but it stays at 15.
  const waits = [1000, 2000, 4000, 8000, 15_000, 15_000];
  // Every second round opens before it closes, and the wait grows all the same: being opened is
  // not enough to begin again at one second.
  for (const [i, wait] of waits.entries()) {
    // A full room takes the call before it closes.
    if (i % 2 === 1) last().open();
    last().close();
    expect(connection.send({})).toBe(false);
    // One millisecond before the wait is over there is no new socket yet; the last one brings
    // exactly one.
    vi.advanceTimersByTime(wait - 1);
    expect(FakeSocket.all).toHaveLength(i + 1);
    vi.advanceTimersByTime(1);
    expect(FakeSocket.all).toHaveLength(i + 2);
  }
  last().open();
  vi.advanceTimersByTime(50_000);
  expect(last().sent).toEqual(['{"t":"ping"}', '{"t":"ping"}']);
  last().close();
  // After fifty seconds with answered pings, the wait is back to one second.
  vi.advanceTimersByTime(1000);
  expect(FakeSocket.all).toHaveLength(waits.length + 2);

  last().close();
  connection.leave();
  vi.advanceTimersByTime(60_000);
  expect(FakeSocket.all).toHaveLength(waits.length + 2);
  // Six losses in the loop and two after it make eight. Leaving adds none, and it drops the
  // reconnection that was due.
  expect(lost).toHaveBeenCalledTimes(waits.length + 2);
});

test('a line that is dead without its socket knowing takes no more messages', () => {
  vi.stubGlobal('WebSocket', FakeSocket);
  vi.stubGlobal('location', new URL('https://studio.test/'));
  const lost = vi.fn();
  const connection = new Connection(() => {}, lost);
  const begin = () => {
    connection.enter('help');
    const socket = FakeSocket.all.at(-1)!;
    socket.open();
    return socket;
  };
  // No ping is answered, so the line is given up within the fifty seconds and reported as lost
  // once.
  begin().answers = false;
  vi.advanceTimersByTime(50_000);
  expect([connection.send({}), lost.mock.calls.length]).toEqual([false, 1]);

  connection.leave();
  begin();
  // This socket would still answer; the window's event alone is enough.
  window.dispatchEvent(new Event('offline'));
  expect([connection.send({}), lost.mock.calls.length]).toEqual([false, 2]);
});

test('messages are translated by the browser, or by the server when that takes too long', async () => {
  const asked: string[] = [];
  const failed: string[] = [];
  const translations = new Translations(
    {
      target: 'en',
      // The id serves as the text, and the fake detector takes its first two letters for the
      // language: `de-1` is German.
      textOf: (id) => id,
      // `push` returns the new length, so this is true: the question went out.
      ask: (id) => asked.push(id) > 0,
      changed: () => {},
      failed: (why) => failed.push(why),
    },
    false,
  );
  vi.stubGlobal('LanguageDetector', {
    create: async () => ({
      detect: async (text: string) => [{ detectedLanguage: text.slice(0, 2), confidence: 0.9 }],
    }),
  });
  // For Dutch, `create` never settles, like a download that doesn't end. Only those messages have
  // to go to the server.
  vi.stubGlobal('Translator', {
    availability: async () => 'downloadable',
    create: ({ sourceLanguage }: { sourceLanguage: string }) =>
      sourceLanguage === 'nl'
        ? new Promise(() => {})
        : Promise.resolve({ translate: async (text: string) => `${text}!` }),
  });
  for (const id of ['de-1', 'en-1', 'nl-1']) void translations.translate(id);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(translations.stateOf('de-1').text).toBe('de-1!');
  expect(translations.stateOf('en-1')).toMatchObject({ text: undefined, isSame: true });
  expect(asked).toEqual(['nl-1']);
  translations.fail('nl-1', 'unavailable');
  expect([translations.stateOf('nl-1').isWaiting, failed]).toEqual([false, ['trOff']]);

  // By itself, it translates no more than the last ones, and says once that it can't.
  const many = Array.from({ length: 100 }, (_, i) => `nl-${i + 2}`);
  translations.setAuto(true, many);
  await vi.advanceTimersByTimeAsync(60_000);
  // Of `nl-2` to `nl-101`, only the last thirty are asked for, from `nl-72` on. The first entry is
  // `nl-1` from above.
  expect(asked.slice(1)).toEqual(many.slice(-30));
  for (const id of asked.slice(1)) translations.fail(id, 'unavailable');
  // One `trOff` is from `nl-1`; the thirty failures after it add just one more.
  expect(failed).toEqual(['trOff', 'trOff']);
});
