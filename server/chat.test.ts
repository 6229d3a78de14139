/*
 * Runs the whole site in this process and talks to its chat over real sockets, one for each
 * connection of a `Guest`. A guest collects the frames it hears, and tests take them out in order.
 * Messages lie in a folder that all tests share, so no test speaks in a room where another has
 * spoken. Ending and starting the site within a test shows what the disk keeps, while limits and
 * mutes in the chat's module outlast a restart.
 */
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { type Site, startSite } from './server';

const folder = mkdtempSync(join(tmpdir(), 'chat-'));
/**
 * Replaced by each start, so `afterEach` ends whichever site a test has started last.
 */
let site: Site;
const start = async () => {
  // Port 0 lets the system choose a free one, which `site.address` then tells.
  site = await startSite({ site: folder, data: folder, port: 0 });
};
beforeEach(async () => {
  // Then visitors can have addresses of their own.
  vi.stubEnv('VELMORAN_ADDRESS', 'https://studio.example.org');
  await start();
});
afterEach(async () => {
  vi.useRealTimers();
  await site.end();
  vi.unstubAllEnvs();
});
afterAll(() => rmSync(folder, { recursive: true }));

interface Frame {
  t: string;
  [field: string]: unknown;
}

class Guest {
  /**
   * Sent again by `enter`, so that a new connection counts as the same browser. A new guest has
   * none and becomes somebody new.
   */
  cookie = '';
  private heard: Frame[] = [];
  private wake = () => {};
  socket!: WebSocket;

  constructor(
    private readonly room: string,
    private readonly address = '203.0.113.1',
  ) {
    this.enter();
  }

  enter(): void {
    // The old socket isn't closed here. What it still hears lands in the new list, too.
    this.heard = [];
    // All guests connect from one machine; this header makes them different visitors. Those with
    // the default address share the limits of one.
    const headers = { cookie: this.cookie, 'x-forwarded-for': this.address };
    this.socket = new WebSocket(`${site.address.replace('http', 'ws')}/api/chat/${this.room}`, { headers });
    this.socket.on('upgrade', ({ headers: { 'set-cookie': set } }) => {
      // Only the pair before the first semicolon goes back to the server, not the attributes after
      // it.
      this.cookie = set?.[0]?.split(';')[0] ?? '';
    });
    this.socket.on('message', (data) => {
      this.heard.push(JSON.parse(String(data)));
      this.wake();
    });
  }

  /** The next frame of a kind; what comes before it is forgotten. */
  async next(...kinds: string[]): Promise<Frame> {
    for (;;) {
      const frame = this.heard.shift();
      if (frame && kinds.includes(frame.t)) return frame;
      // Nothing can arrive between the empty `shift` and setting `wake`, as no other code runs in
      // between. There is room for one waiting caller: a second would replace the first.
      if (!frame) await new Promise<void>((resolve) => (this.wake = resolve));
    }
  }

  async send(frame: object): Promise<void> {
    // A socket that is open already won't emit `open` again, and waiting for it would hang.
    if (this.socket.readyState === WebSocket.CONNECTING) await once(this.socket, 'open');
    this.socket.send(JSON.stringify(frame));
  }

  /** What comes of a message: itself, or a refusal. */
  async say(text: string, name = 'Ann'): Promise<unknown> {
    // Takes the next message of anybody for its own, so a test has to take what others said before
    // it calls this.
    await this.send({ t: 'msg', name, text });
    const { e, m } = await this.next('msg', 'err');
    return e ?? (m as Frame)['text'];
  }
}

test('people in a room hear each other, and whoever comes later reads it', async () => {
  const ann = new Guest('video');
  expect(await ann.next('hist')).toMatchObject({ msgs: [], online: 1 });
  const ben = new Guest('video');
  await ben.next('hist');
  // Spaces at the ends go, while the line break and the markup inside stay as they were written.
  expect(await ann.say('  Hello\n<b>you</b> ')).toBe('Hello\n<b>you</b>');
  const { m } = await ben.next('msg');
  expect(m).toMatchObject({ name: 'Ann', text: 'Hello\n<b>you</b>', at: expect.any(Number) });
  await ben.send({ t: 'ping' });
  expect(await ben.next('pong')).toEqual({ t: 'pong', n: 2 });

  // Without a model nobody translates; with one, each message is translated once.
  const { id } = m as Frame;
  const translate = async (guest: Guest) => {
    await guest.send({ t: 'tr', id, to: 'de' });
    return guest.next('tr');
  };
  // This refusal isn't remembered, so the same request succeeds once an address is set.
  expect(await translate(ben)).toEqual({ t: 'tr', id, to: 'de', err: 'unavailable' });
  vi.stubEnv('VELMORAN_AI_TEXT_URL', 'https://model.example/chat');
  const model = vi.fn(async () => Response.json({ choices: [{ message: { content: ' Hallo\n' } }] }));
  vi.stubGlobal('fetch', model);
  for (const guest of [ben, ann]) {
    expect(await translate(guest)).toEqual({ t: 'tr', id, to: 'de', text: 'Hallo' });
  }
  // The second guest gets the answer that was kept for the first. Its spaces were trimmed before.
  expect(model).toHaveBeenCalledTimes(1);
  vi.unstubAllGlobals();

  await site.end();
  await start();
  const late = new Guest('video');
  // After a restart the history can come only from the file, and has to equal what was sent live.
  expect((await late.next('hist'))['msgs']).toEqual([m]);
  expect((await new Guest('audio').next('hist'))['msgs']).toEqual([]);
  const none = new Guest('secret');
  expect(await new Promise((resolve) => none.socket.on('error', ({ message }) => resolve(message)))).toContain(
    '404',
  );
});

test('where AI has its limits, an address can’t have the chat translate without end, and the chat goes on', async () => {
  // The limit begins anew at midnight.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  // The site has to start anew to take up the settings below.
  await site.end();
  vi.stubEnv('VELMORAN_GOOGLE_CLIENT_ID', 'test.apps.googleusercontent.com');
  vi.stubEnv('VELMORAN_AI_TEXT_URL', 'https://model.example/chat');
  await start();
  let answer = () => new Response('', { status: 500 });
  vi.stubGlobal('fetch', async () => answer());
  const ann = new Guest('audio');
  await ann.send({ t: 'msg', name: 'Ann', text: 'Hello' });
  const { id } = (await ann.next('msg'))['m'] as { id: string };
  const translate = async (guest: Guest, to: string) => {
    await guest.send({ t: 'tr', id, to });
    const { err, text } = await guest.next('tr');
    return err ?? text;
  };
  // What fails costs nothing.
  expect(await translate(ann, 'de')).toBe('failed');
  answer = () => Response.json({ choices: [{ message: { content: 'Hallo' } }] });
  const letters = [...'abcdefghijklmnopqrstuvwxyz'];
  // All 676 pairs of letters, more than the budget pays for. The server checks only the form of a
  // code, not whether there is such a language.
  const languages = letters.flatMap((a) => letters.map((b) => a + b));
  const got: unknown[] = [];
  // Each comes as somebody new, as whoever drops the cookie does.
  while (got.at(-1) !== 'budget') {
    const eve = new Guest('audio');
    // Fifty each stay below the 60 that `mayTranslate` gives one browser, so the budget is what
    // ends this and not the rate.
    for (const to of languages.splice(0, 50)) got.push(await translate(eve, to));
    eve.socket.terminate();
  }
  // At 0.05 credits each, 500 translations cost 25. Had the failed one been charged, the budget
  // would have ended one earlier.
  expect(got.indexOf('budget')).toBe(500);
  // Was translated in the loop, so it is answered from memory, though the address has nothing
  // left.
  expect(await translate(ann, 'aa')).toBe('Hallo');
  // Hasn't been asked for yet and has to be paid, which another address still can.
  expect(await translate(new Guest('audio', '203.0.113.7'), 'zz')).toBe('Hallo');
  expect(await ann.say('It goes on')).toBe('It goes on');
  vi.unstubAllGlobals();
});

test('a name in a room belongs to one person, who keeps it over a lost connection', async () => {
  const [ann, eve] = [new Guest('help'), new Guest('help')];
  await eve.next('hist');
  expect(await ann.say('One', 'Ann')).toBe('One');
  // Taken out first, or `say` would return Ann's message as the answer to Eve's.
  await eve.next('msg');
  expect(await eve.say('Me, too', 'ann')).toBe('name');
  // The old connection hasn't been missed yet.
  ann.enter();
  // Both of Ann's connections are in the room now. Her name isn't taken, since guests of the same
  // browser are passed over.
  await ann.next('hist');
  expect(await ann.say('Two', 'Ann')).toBe('Two');
  await eve.next('msg');
  // A name has 2 to 20 characters, so the first two fail by length. Refused names don't count
  // against the six messages of `maySpeak`, so all of them can be tried in a row.
  for (const name of ['A', 'x'.repeat(21), 'admin', '<script>', 'fucker', '\u202eann'])
    expect([name, await eve.say('Hello there', name)]).toEqual([name, 'name']);
});

test('what has no place in the chat is refused, by its code', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  const ann = new Guest('design');
  await ann.next('hist');
  for (const [text, code] of [
    ['what the fuck', 'words'],
    ['vote for Trump', 'topic'],
    ['look at www.x.example', 'links'],
    ['ann@example.com', 'contact'],
    ['Hi', 'Hi'],
    ['Hi', 'repeat'],
    ['@Ann, that looks great', '@Ann, that looks great'],
    ['@bluebird99', 'contact'],
  ])
    expect([text, await ann.say(text!)]).toEqual([text, code]);
  const answers: unknown[] = [];
  // Two messages were accepted above, so the six of `maySpeak` run out within these eight. The
  // texts differ, or they would be refused as repeated.
  for (let i = 0; i < 8; i++) answers.push(await ann.say(`${i}`));
  expect(answers.at(-1)).toBe('slow');
});

test('three visitors can hide a message, and its author is silent for a while', async () => {
  const eve = new Guest('general', '203.0.113.9');
  await eve.next('hist');
  await eve.send({ t: 'msg', name: 'Eve', text: 'Nasty' });
  const { id } = (await eve.next('msg'))['m'] as { id: string };
  const report = async (address: string) => {
    const guest = new Guest('general', address);
    await guest.next('hist');
    await guest.send({ t: 'report', id });
    expect(await guest.next('reported')).toEqual({ t: 'reported', id });
  };
  // Reports count by address. The first one comes twice, so this makes two of the three that are
  // needed.
  for (const address of ['203.0.113.1', '203.0.113.1', '203.0.113.2']) await report(address);
  expect(((await new Guest('general').next('hist'))['msgs'] as unknown[]).length).toBe(1);
  await report('203.0.113.3');
  expect(await eve.next('hide')).toEqual({ t: 'hide', id });
  expect(await eve.say('Again', 'Eve')).toBe('muted');
  await site.end();
  // Hiding rewrites the file, so the text itself is gone and not just marked.
  expect(readFileSync(join(folder, 'chat/general.jsonl'), 'utf8')).not.toContain('Nasty');
  await start();
  expect(await new Guest('general').next('hist')).toMatchObject({ msgs: [] });
});

test('what is older than seven days is gone, from the disk as well', async () => {
  await site.end();
  const file = join(folder, 'chat/it.jsonl');
  const line = (id: string, days: number) =>
    JSON.stringify({ id, name: 'Ann', text: id, at: Date.now() - days * 86_400_000 });
  mkdirSync(join(folder, 'chat'), { recursive: true });
  // One line on each side of the limit, and a last one cut off as by a crash, which is skipped
  // when read.
  writeFileSync(file, `${line('old', 7.1)}\n${line('young', 6.9)}\n{"id":"cut o`);
  await start();
  // The dot matches no line break, so this allows exactly one line: the old and the broken one are
  // both gone.
  expect(readFileSync(file, 'utf8')).toMatch(/^\{"id":"young".*\}\n$/);
});
