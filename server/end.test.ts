/** A server that is ended in the middle of its work, and one that goes on from a copy of its data. */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { startIssuer } from '../e2e/kit/issuer';
import { type RunningSite, runSite } from '../e2e/kit/site';

const folder = mkdtempSync(join(tmpdir(), 'end-'));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Sync and live editing are both reached under this one code, so `kept` later reads back just what
 * the test wrote.
 */
const CODE = 'abcdefghjkmnpqrstuvwxyz2';
/**
 * Turns a failed request into the same `null` with which an act says it got nothing, so `keepOn`
 * needs a single check to stop.
 */
const nobody = () => null;

/** What a site tells about all that it keeps. */
async function kept({ address }: RunningSite) {
  const get = async (path: string) => (await fetch(`${address}/api/${path}`)).json();
  // Takes the first message alone and then drops the connection. A connection that can't be made
  // rejects, which fails the test.
  const firstFrame = (path: string) =>
    new Promise<Record<string, never>>((resolve, reject) => {
      const socket = new WebSocket(`${address.replace('http', 'ws')}/api/${path}`);
      socket.on('error', reject);
      socket.once('message', (data) => {
        socket.terminate();
        resolve(JSON.parse(String(data)));
      });
    });
  const ids: string[] = [];
  for (let page = 0, more = true; more; page++) {
    const found = await get(`community/list?page=${page}`);
    ids.push(...found.items.map(({ id }: { id: string }) => id));
    more = found.more;
  }
  const files = await Promise.all(ids.map((id) => fetch(`${address}/api/community/file/${id}`)));
  // `stats` has to decode each picture, so a listed id whose file is missing or no image fails
  // here, although the id itself is there. What was sent has three channels and no alpha, so it
  // must come back opaque.
  const pictures = await Promise.all(files.map(async (file) => sharp(await file.arrayBuffer()).stats()));
  expect(pictures.every(({ isOpaque }) => isOpaque)).toBe(true);
  const { items } = await get(`sync/${CODE}/list`);
  const { msgs } = await firstFrame('chat/general');
  const { past } = await firstFrame(`live/${CODE}`);
  return {
    shared: new Set(ids),
    synced: new Set((items as { id: string }[]).map(({ id }) => id)),
    said: new Set((msgs as { text: string }[]).map(({ text }) => text)),
    edited: new Set((past as { id: string }[]).map(({ id }) => id)),
  };
}

test('what was confirmed is there after an end in the middle of all, and each copy made meanwhile is whole', async () => {
  mkdirSync(join(folder, 'site'));
  writeFileSync(join(folder, 'site/index.html'), '');
  const issuer = await startIssuer();
  const run = (data: string) => runSite(join(folder, data), issuer.settings, { site: join(folder, 'site') });
  const site = await run('data');
  const { address } = site;
  // Only what the server has acknowledged goes in here. A request that is cut off before its
  // answer is never demanded later.
  const confirmed = { shared: new Set(), synced: new Set(), said: new Set(), edited: new Set() };
  const accounts: string[] = [];
  // Adds the sizes of the four sets to the number of accounts: 10, 20, 5 and 5 with 3 accounts
  // make 43.
  const count = () => Object.values(confirmed).reduce((sum, { size }) => sum + size, accounts.length);
  // Each confirmation calls this, and `until` puts the resolver of its current wait in its place,
  // then counts again. Just one `until` may wait at a time, as a second would replace the resolver
  // of the first.
  let heard = () => {};
  const until = async (wanted: number) => {
    while (count() < wanted) await new Promise<void>((resolve) => (heard = resolve));
  };
  let isOver = false;
  /** Does something again and again, until nobody answers any more. */
  const keepOn = async (act: (i: number) => Promise<unknown>) => {
    for (let i = 0; !isOver; i++) {
      if ((await act(i).catch(nobody)) === null) return;
      heard();
    }
  };

  const picture = await sharp({ create: { width: 400, height: 300, channels: 3, background: 'red' } })
    .jpeg()
    .toBuffer();
  const file = new Blob([Uint8Array.from(picture)]);
  const share = async (i: number) => {
    const form = new FormData();
    const fields = { kind: 'image', title: `Picture ${i}`, desc: '', tags: '', author: '', ok: 'yes', file };
    for (const [name, value] of Object.entries(fields)) form.set(name, value);
    const { id } = await (
      await fetch(`${address}/api/community/submit`, { method: 'POST', body: form })
    ).json();
    // After some, the server asks to slow down.
    return id ? confirmed.shared.add(id) : null;
  };
  const sync = async (i: number) => {
    const meta = { name: 'Flyer', w: 1, h: 1, thumb: 'x'.repeat(100_000) };
    const body = JSON.stringify({ doc: {}, meta, bm: [], updated: i });
    const answer = await fetch(`${address}/api/sync/${CODE}/p/d${i}`, { method: 'PUT', body });
    return answer.ok ? confirmed.synced.add(`d${i}`) : null;
  };
  const signIn = async (i: number) => {
    const body = JSON.stringify({ credential: await issuer.token(`person${i}`) });
    const answer = await fetch(`${address}/api/account/google`, { method: 'POST', body });
    const [cookie] = answer.headers.getSetCookie();
    // A Cookie header takes the bare name and value, so the attributes after the first semicolon
    // are cut off. `push` returns the new length, which is never `null`, so `keepOn` goes on.
    return cookie ? accounts.push(cookie.split(';')[0]!) : null;
  };
  /** Says something new whenever the last thing has come back. */
  const talk = (path: string, say: (i: number) => object, echo: (frame: Record<string, never>) => unknown) =>
    new Promise<void>((resolve) => {
      const socket = new WebSocket(`${address.replace('http', 'ws')}/api/${path}`);
      let i = 0;
      // An error counts as a normal finish, since the end of the server cuts the connection and
      // waiting for `work` must not reject.
      socket.on('error', () => resolve());
      socket.on('close', () => resolve());
      socket.on('open', () => socket.send(JSON.stringify(say(i++))));
      socket.on('message', (data) => {
        // Other frames are passed over without an answer, so one message is under way at a time.
        // `echo` has to return something truthy for its own, here the set that `add` gives back.
        if (!echo(JSON.parse(String(data)))) return;
        heard();
        socket.send(JSON.stringify(say(i++)));
      });
    });
  const chat = talk(
    'chat/general',
    (i) => ({ t: 'msg', name: 'Ann', text: `Take ${i}` }),
    ({ t, m }) => t === 'msg' && confirmed.said.add((m as { text: string }).text),
  );
  const layers = [{ id: 'a', type: 'text' }];
  const edit = talk(
    `live/${CODE}?packed`,
    (i) => ({ t: 'doc', doc: { name: 'Flyer', w: i + 1, h: 1, v: 1, layers }, id: `v${i}` }),
    ({ t, id }) => t === 'doc' && confirmed.edited.add(id),
  );
  const work = [keepOn(share), keepOn(sync), keepOn(signIn), chat, edit];

  let before = confirmed;
  let accountsBefore = accounts;
  try {
    await until(60);
    // Taken before the copying starts: what is confirmed while it runs may be missing from the
    // copy, so that isn't asked of it. The sets are cloned because the originals keep growing.
    before = structuredClone(confirmed);
    accountsBefore = [...accounts];
    // It names files that are gone before it gets to them, and goes on.
    spawnSync('cp', ['-r', join(folder, 'data'), join(folder, 'copy')]);
    // The count is read once, on calling: with 63 confirmed by now, this waits for 123. So the
    // server was still taking work after the copy.
    await until(count() + 60);
  } finally {
    // The server ends while the loops still run, which is what cuts requests off in the middle.
    // Setting `isOver` first would let the work run dry before the end.
    await site.end();
    isOver = true;
    await Promise.all(work);
  }

  // Nothing half done stays behind.
  const left = readdirSync(join(folder, 'data'), { recursive: true, encoding: 'utf8' });
  // Looked at before a server runs on this folder again, so it shows what the end itself left
  // behind.
  expect(left.filter((name) => name.endsWith('.new'))).toEqual([]);
  for (const [data, promised] of [
    ['data', confirmed],
    ['copy', before],
  ] as const) {
    const again = await run(data);
    const found = await kept(again);
    // Edits and chat are written a moment after others have seen them: a copy may lack the last ones.
    const kinds =
      data === 'data' ? (['shared', 'synced', 'said', 'edited'] as const) : (['shared', 'synced'] as const);
    for (const kind of kinds) {
      // Checked one way only: something may have been stored whose confirmation got lost, so extra
      // finds are fine. The folder and the kind stand on both sides to show up in a failure.
      const lost = [...promised[kind]].filter((id) => !found[kind].has(id as string));
      expect([data, kind, lost]).toEqual([data, kind, []]);
    }
    for (const cookie of data === 'data' ? accounts : accountsBefore) {
      const me = await fetch(`${again.address}/api/account/me`, { headers: { cookie } });
      expect(await me.json()).toMatchObject({ signedIn: true });
    }
    await again.end();
  }
  // The servers run with the issuer's settings, so it stops after the last of them has ended.
  issuer.stop();
});
