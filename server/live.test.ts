import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { live } from './live';
import { Rooms } from './live-rooms';
import { recordsIn } from './records';
import { startSite } from './server';
import { KeptRoom, SharedRoom, weightOf } from './shared-room';

const folder = mkdtempSync(join(tmpdir(), 'live-'));
let site: Awaited<ReturnType<typeof startSite>>;
beforeAll(async () => {
  site = await startSite({ site: folder, data: join(folder, 'data'), port: 0, services: [live] });
});
afterAll(async () => {
  await site.end();
  rmSync(folder, { recursive: true });
});

const ROOM = 'abcdefghjkmnpqrstuvwxyz2';

/** Somebody in a room, with what came so far. */
class Guest {
  private readonly heard: unknown[] = [];
  readonly socket: WebSocket;
  private wake = () => {};

  constructor(query = '?packed', room = ROOM) {
    const address = `${site.address.replace('http', 'ws')}/api/live/${room}${query}`;
    this.socket = new WebSocket(address, { origin: site.address });
    this.socket.on('message', (data) => {
      this.heard.push(JSON.parse(String(data)));
      this.wake();
    });
  }

  async next(): Promise<unknown> {
    while (this.heard.length === 0) {
      await new Promise<void>((resolve) => {
        this.wake = resolve;
      });
    }
    return this.heard.shift();
  }

  say(message: unknown): void {
    this.socket.send(typeof message === 'string' ? message : JSON.stringify(message));
  }

  async leave(): Promise<void> {
    this.socket.close();
    await new Promise((resolve) => this.socket.once('close', resolve));
  }
}

const layer = (id: string, text = id) => ({ id, type: 'text', text });
const design = (...layers: object[]) => ({ name: 'Flyer', w: 10, h: 10, v: 1, cur: 0, layers, bg: null });

test('a room tells everybody the same, and still has it when all have left', async () => {
  const [ana, ben, old] = [new Guest(), new Guest(), new Guest('')];
  for (const guest of [ana, ben, old])
    expect(await guest.next()).toEqual({ t: 'hello', comments: [], past: [] });

  ana.say({ t: 'doc', doc: design(layer('a'), layer('b')), from: 'ana', id: 'v1', on: null });
  expect(await ana.next()).toEqual({ t: 'doc', from: 'ana', id: 'v1', on: null, clashes: [] });
  expect(await ben.next()).toMatchObject({
    id: 'v1',
    edit: { pages: [{ id: 'p0', layers: [layer('a'), layer('b')] }] },
  });
  await old.next();

  // Both on the same version: one moves on, the other's edit comes on top.
  ana.say({
    t: 'doc',
    edit: { ...design(), pages: [{ id: 'p0', bg: null, layers: ['b'] }] },
    id: 'v2',
    on: 'v1',
  });
  const changed = { id: 'p0', bg: null, layers: ['a', layer('b', 'B')] };
  await ana.next();
  await ben.next();
  await old.next();
  ben.say({ t: 'doc', edit: { ...design(), pages: [changed] }, id: 'v3', on: 'v1' });
  expect(await ana.next()).toMatchObject({ edit: { pages: [{ layers: [layer('b', 'B')] }] } });
  // Whoever doesn't know packed edits gets the whole design.
  expect(await old.next()).toMatchObject({ doc: { cur: 0, pages: [{ id: 'p0', layers: [layer('b', 'B')] }] } });
  await ben.next();

  // What is no message of a room changes nothing; an edit on something unknown is answered by how things stand.
  for (const wrong of [
    '{',
    '[]',
    { t: 'doc', doc: { pages: [{ layers: 'all' }] } },
    { t: 'comment', c: { id: '../x' } },
    { t: 'doc', edit: { pages: [{ id: 'p0', layers: [{ id: '../x' }] }] }, id: 'v4', on: 'v3' },
  ])
    ben.say(wrong);
  ben.say({ t: 'doc', edit: { pages: [] }, id: 'v4', on: 'nothing' });
  const now = {
    t: 'hello',
    doc: { pages: [{ layers: [layer('b', 'B')] }] },
    past: [{ id: 'v3' }, { id: 'v2' }, { id: 'v1' }],
  };
  expect(await ben.next()).toMatchObject(now);
  // A changed comment takes the place of the earlier one.
  for (const text of ['Large?', 'Larger?']) {
    ben.say({ t: 'comment', c: { id: 'c1', text } });
    for (const guest of [ana, ben]) expect(await guest.next()).toMatchObject({ t: 'comment', c: { text } });
  }

  for (const guest of [ana, ben, old]) await guest.leave();
  const later = new Guest();
  expect(await later.next()).toMatchObject({ ...now, comments: [{ id: 'c1', text: 'Larger?' }] });
  await later.leave();
});

test('comments of earlier times, which know the number of their page, stay on that page', async () => {
  const page = (id: string) => ({ id, bg: null, layers: [layer(`on-${id}`)] });
  const doc = { name: 'Flyer', w: 10, h: 10, v: 1, pages: [page('p1'), page('p2')] };
  const room = 'abcdefghjkmnpqrstuvwxyz3';
  const record = { doc, past: [{ id: 'v1' }], comments: [{ id: 'c1', text: 'Larger?', page: 1 }] };
  mkdirSync(join(folder, 'data/live'), { recursive: true });
  writeFileSync(join(folder, 'data/live', `${room}.json`), JSON.stringify(record));
  const guest = new Guest('?packed', room);
  expect(await guest.next()).toMatchObject({ comments: [{ id: 'c1', pageId: 'p2' }] });
  await guest.leave();
});

test('pointers arrive together, the newest of each, and older pages get them one by one', async () => {
  const room = 'abcdefghjkmnpqrstuvwxyz5';
  const queries = ['?packed&gathered', '?packed&gathered', '?packed'];
  const guests = queries.map((query) => new Guest(query, room)) as [Guest, Guest, Guest];
  const [ana, ben, old] = guests;
  for (const guest of guests) await guest.next();
  const pointer = (id: string, x: number) => ({ t: 'cur', id, x });
  for (const x of [1, 2]) ana.say(pointer('ana', x));
  for (const x of [1, 2]) expect(await old.next()).toEqual(pointer('ana', x));
  old.say(pointer('old', 3));
  const places = new Map<string, number>();
  while (places.get('ana') !== 2 || places.get('old') !== 3) {
    const { t, all } = (await ben.next()) as { t: string; all: ReturnType<typeof pointer>[] };
    expect(t).toBe('curs');
    for (const { id, x } of all) places.set(id, x);
  }
  // Nobody hears of their own.
  expect(await ana.next()).toEqual({ t: 'curs', all: [pointer('old', 3)] });
  for (const guest of guests) await guest.leave();
});

test('a page that takes nothing is let go, and one that floods the room holds up nobody', async () => {
  const room = 'abcdefghjkmnpqrstuvwxyz4';
  const [ana, ben, loud] = [0, 1, 2].map(() => new Guest('?packed', room)) as [Guest, Guest, Guest];
  for (const guest of [ana, ben, loud]) await guest.next();
  for (let i = 0; i < 5000; i++) loud.say({ t: 'cur', id: 'loud', x: i });
  loud.say({ t: 'cur', id: 'loud', sel: 'x'.repeat(30_000) });
  ana.say({ t: 'hi', id: 'ana' });
  const isAna = (message: unknown) => (message as { id: string }).id === 'ana';
  let heard = 0;
  while (!isAna(await ben.next())) heard++;
  expect(heard).toBeLessThan(5000);
  loud.socket.terminate();

  // It sleeps, while somebody else changes a large design again and again.
  ben.socket.pause();
  for (let i = 0; i < 8; i++) {
    ana.say({ t: 'doc', doc: design(layer('a', `${i}`.repeat(8_000_000))), id: `v${i}` });
    while (((await ana.next()) as { t: string }).t !== 'doc');
  }
  const closed = new Promise((resolve) => ben.socket.once('close', resolve));
  ben.socket.resume();
  await closed;
  await ana.leave();
  const kept = join(folder, 'data/live', `${room}.json`);
  const isKept = () => expect(readFileSync(kept, 'utf8').includes('"v7"')).toBe(true);
  await vi.waitFor(isKept, { timeout: 30_000 });
});

test('of large versions a room remembers only the last few, and always the newest', () => {
  const room = new SharedRoom();
  const edit = (id: string, on: string | null, text: number) => {
    const doc = { ...design(), pages: [{ id: 'p0', layers: [layer(id)], bg: null }] };
    return room.edit({ t: 'doc', doc, id, on, clashes: [] } as never, text);
  };
  for (const [id, on] of [
    ['v1', null],
    ['v2', 'v1'],
    ['v3', 'v2'],
    ['v4', 'v3'],
  ] as const)
    edit(id, on, 20_000_000);
  expect(edit('late', 'v2', 1)).toBeNull();
  expect(edit('v5', 'v3', 60_000_000)).not.toBeNull();
  expect(edit('v6', 'v5', 1)).not.toBeNull();
  // Records without much in them take memory, too.
  expect(weightOf('{}'.repeat(1000))).toBeGreaterThan(10_000);
});

test('many rooms share one memory: earlier versions of idle ones go first, and new ones have to wait', async () => {
  const told = new Map<number, { t: string; id?: string }[]>();
  const refused: unknown[] = [];
  const outside = {
    send: (people: readonly number[], text: string) => {
      for (const person of people) told.set(person, [...(told.get(person) ?? []), JSON.parse(text)]);
    },
    close: (...why: unknown[]) => refused.push(why),
    grown() {},
  };
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const rooms = new Rooms(recordsIn(join(folder, 'memory'), KeptRoom), outside, 6000);
  const say = (person: number, id: string, on: string | null, length: number) =>
    rooms.hear(person, JSON.stringify({ t: 'doc', doc: design(layer('a', 'x'.repeat(length))), id, on }), true);
  const takes = { packed: true, gathered: true };
  for (const person of [1, 2]) {
    rooms.enter(person, `${person}`.repeat(20), takes);
    for (const [id, on] of [
      ['v1', null],
      ['v2', 'v1'],
    ] as const)
      await say(person, id, on, 1500);
  }
  // The first room has only its newest by now, and says so; the second one still knows both.
  for (const person of [1, 2]) await say(person, 'late', 'v1', 10);
  expect(told.get(1)!.at(-1)!).toMatchObject({ t: 'hello', past: [{ id: 'v2' }, { id: 'v1' }] });
  expect(told.get(2)!.at(-1)!).toMatchObject({ t: 'doc', id: 'late' });

  await say(2, 'large', 'late', 5000);
  rooms.enter(3, '3'.repeat(20), takes);
  await say(3, 'v1', null, 1);
  expect(refused).toEqual([[3, 'rooms']]);
  expect(warned.mock.calls.join()).toContain('no memory for more');
  // Whoever was there goes on.
  await say(1, 'v3', 'v2', 3000);
  expect(told.get(1)!.at(-1)!).toMatchObject({ t: 'doc', id: 'v3' });
  await rooms.settle();
  warned.mockRestore();
});

test("what can't be stored is refused until it can be again", async () => {
  const refused: unknown[] = [];
  const outside = { send() {}, close: (...why: unknown[]) => refused.push(why), grown() {} };
  const kept = recordsIn(join(folder, 'full'), KeptRoom);
  let isFull = false;
  const put: typeof kept.put = (id, record) =>
    isFull ? Promise.reject(Object.assign(new Error(), { code: 'ENOSPC' })) : kept.put(id, record);
  const rooms = new Rooms({ ...kept, put }, outside);
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const say = async (id: string, on: string | null) => {
    await rooms.hear(1, JSON.stringify({ t: 'doc', doc: design(layer(id)), id, on }), true);
    await rooms.settle();
  };
  rooms.enter(1, ROOM, { packed: true, gathered: true });
  isFull = true;
  await say('v1', null);
  expect(refused).toEqual([]);
  await say('v2', 'v1');
  expect(refused).toEqual([[1, 'disk']]);
  isFull = false;
  await rooms.settle();
  await say('v3', 'v1');
  expect(refused).toHaveLength(1);
  expect((await kept.get(ROOM))?.past.map(({ id }) => id)).toEqual(['v3', 'v1']);
  expect(warned.mock.calls.join()).toContain('The disk is full.');
  warned.mockRestore();
});
