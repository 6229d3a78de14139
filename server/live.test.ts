import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { live } from './live';
import { startSite } from './server';

const folder = mkdtempSync(join(tmpdir(), 'live-'));
let site: Awaited<ReturnType<typeof startSite>>;
beforeAll(async () => {
  site = await startSite({ site: folder, data: join(folder, 'data'), port: 0, services: [live] });
});
afterAll(() => {
  site.server.close();
  rmSync(folder, { recursive: true });
});

const ROOM = 'abcdefghjkmnpqrstuvwxyz2';

/** Somebody in a room, with what came so far. */
class Guest {
  private readonly heard: unknown[] = [];
  private readonly socket: WebSocket;
  private wake = () => {};

  constructor(query = '?packed') {
    const address = `${site.address.replace('http', 'ws')}/api/live/${ROOM}${query}`;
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
  ben.say({ t: 'comment', c: { id: 'c1', text: 'Larger?' } });
  for (const guest of [ana, ben]) {
    expect(await guest.next()).toMatchObject({ t: 'comment', c: { text: 'Larger?' } });
  }

  for (const guest of [ana, ben, old]) await guest.leave();
  const later = new Guest();
  expect(await later.next()).toMatchObject({ ...now, comments: [{ id: 'c1', text: 'Larger?' }] });
  await later.leave();
});
