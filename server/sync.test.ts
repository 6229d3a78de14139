/*
 * Talks over HTTP to a real server that runs the sync service alone, on a temporary folder. A
 * design is sent first, and its answer names the pictures that are still to come. The tests share
 * server and disk, so those that store something change a letter of the code to get a space of
 * their own. Where waiting or looking behind the answers is needed, they reach into the folder
 * itself.
 */
import { mkdtempSync, readdirSync, rmSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { startSite } from './server';
import { sync } from './sync';

const folder = mkdtempSync(join(tmpdir(), 'sync-'));
let site: Awaited<ReturnType<typeof startSite>>;

beforeAll(async () => {
  site = await startSite({ site: folder, data: folder, port: 0, services: [sync] });
});
afterEach(() => vi.unstubAllEnvs());
afterAll(async () => {
  // The server has to be done before its folder goes.
  await site.end();
  rmSync(folder, { recursive: true });
});

/**
 * 24 characters, within the 20 to 40 that a code may have. "a" occurs once, so replacing it gives
 * another valid code.
 */
const CODE = 'abcdefghjkmnpqrstuvwxyz2';

/**
 * Gives null for a body that isn't JSON. A Blob brings its own type along as Content-Type.
 */
async function ask(path: string, method = 'GET', body?: string | Blob): Promise<[number, unknown]> {
  const response = await fetch(`${site.address}/api/sync/${path}`, { method, ...(body ? { body } : {}) });
  return [response.status, await response.json().catch(() => null)];
}

/**
 * The "é" takes two bytes in UTF-8, so a wrong encoding on the way would show.
 */
const design = (bm: string[], updated = 1, name = 'Flyer') =>
  JSON.stringify({ doc: { w: 10, h: 20, text: 'é' }, meta: { name, w: 10, h: 20, thumb: '' }, bm, updated });

test('a design comes back as it went in, with its pictures, until it is deleted', async () => {
  // A code that nobody has used yet is an empty space, not an error.
  expect(await ask(`${CODE}/list`)).toEqual([200, { items: [] }]);
  expect(await ask(`${CODE}/p/i1`, 'PUT', design(['b1', 'b2']))).toEqual([200, { need: ['b1', 'b2'] }]);
  // 255 never occurs in UTF-8, so these bytes wouldn't survive being handled as text.
  const picture = new Blob([new Uint8Array([0, 255, 7])], { type: 'image/webp' });
  expect((await ask(`${CODE}/b/i1/b1`, 'PUT', picture))[0]).toBe(200);
  expect(await ask(`${CODE}/p/i1`, 'PUT', design(['b1', 'b2'], 2))).toEqual([200, { need: ['b2'] }]);

  const items = [{ id: 'i1', name: 'Flyer', thumb: '', w: 10, h: 20, updated: 2 }];
  expect(await ask(`${CODE}/list`)).toEqual([200, { items }]);
  expect(await ask(`${CODE}/p/i1`)).toEqual([200, JSON.parse(design(['b1', 'b2'], 2))]);
  // Not through ask, which would try to read the picture as JSON. Its type was kept in the name of
  // the stored file, "b1~image~webp".
  const back = await fetch(`${site.address}/api/sync/${CODE}/b/i1/b1`);
  expect(back.headers.get('Content-Type')).toBe('image/webp');
  // Files come from anybody who has a code: none may run as a page of the site.
  expect(back.headers.get('Content-Security-Policy')).toBe('sandbox');
  expect([...new Uint8Array(await back.arrayBuffer())]).toEqual([0, 255, 7]);
  // The design names it, but it was never sent.
  expect((await ask(`${CODE}/b/i1/b2`))[0]).toBe(404);

  const other = CODE.replace('a', 'b');
  expect(await ask(`${other}/list`)).toEqual([200, { items: [] }]);
  expect((await ask(`${other}/p/i1`))[0]).toBe(404);

  expect((await ask(`${CODE}/p/i1`, 'DELETE'))[0]).toBe(200);
  expect(await ask(`${CODE}/list`)).toEqual([200, { items: [] }]);
  expect((await ask(`${CODE}/b/i1/b1`))[0]).toBe(404);
});

test('a picture that leaves a design stays for a day, however old it is, so that undoing brings it back', async () => {
  const code = CODE.replace('a', 'd');
  const put = (bm: string[]) => ask(`${code}/p/i1`, 'PUT', design(bm));
  const bitmaps = join(folder, 'sync', code, 'i1/bitmaps');
  // Sets the files back instead of the clock forward. utimes takes seconds, and two days are well
  // past the one that unused pictures stay.
  const twoDaysLater = () => {
    const then = Date.now() / 1000 - 2 * 86_400;
    for (const name of readdirSync(bitmaps)) utimesSync(join(bitmaps, name), then, then);
  };
  await put(['b1']);
  await ask(`${code}/b/i1/b1`, 'PUT', new Blob(['x']));
  twoDaysLater();
  // The design showed b1 until now, so its old time is replaced by the present one. The second
  // save finds it already unused and leaves that time alone.
  await put([]);
  await put([]);
  expect(await put(['b1'])).toEqual([200, { need: [] }]);
  await put([]);
  twoDaysLater();
  // b1 was unused before this save too, so its time isn't renewed: it is two days old and the file
  // goes.
  await put([]);
  expect(await put(['b1'])).toEqual([200, { need: ['b1'] }]);
});

test('codes and ids are nothing but that', async () => {
  // "%2e%2e" is resolved before it is sent and leaves no id at all, while "%2f" arrives as it is
  // and fails as a character of an id.
  for (const path of [
    'short/list',
    `${CODE.toUpperCase()}/list`,
    `${CODE}/p/index`,
    `${CODE}/p/..%2f..%2fx`,
    `${CODE}/p/%2e%2e`,
    `${CODE}/b/i1/..%2fdesign.json`,
    `${CODE}/b/i1/b1/more`,
    `${CODE}/x/i1`,
  ]) {
    expect((await ask(path, 'PUT', design([])))[0], path).toBe(400);
  }
  // Not JSON, no design, and a picture whose id would lead out of the folder.
  for (const body of ['{', '{}', design(['../b'])]) {
    expect((await ask(`${CODE}/p/i1`, 'PUT', body))[0], body).toBe(400);
  }
});

test('a full space says so, and keeps what it has', async () => {
  const code = CODE.replace('a', 'c');
  await ask(`${code}/p/i1`, 'PUT', design(['b1']));
  // Set only now, so that the design above is in before the space gets narrow.
  vi.stubEnv('VELMORAN_SYNC_BYTES', '1000');
  expect((await ask(`${code}/b/i1/b1`, 'PUT', new Blob(['x'.repeat(2000)])))[0]).toBe(507);
  // The size of the old design is taken off first, but the new one alone is over the limit.
  expect((await ask(`${code}/p/i1`, 'PUT', design([], 2, 'x'.repeat(2000))))[0]).toBe(507);
  expect(await ask(`${code}/p/i1`)).toEqual([200, JSON.parse(design(['b1']))]);
  // What was refused leaves no file behind beside the design's folder.
  expect(readdirSync(join(folder, 'sync', code))).toEqual(['i1']);
  // The design takes about 110 bytes, so 500 more stay below 1000.
  expect((await ask(`${code}/b/i1/b1`, 'PUT', new Blob(['x'.repeat(500)])))[0]).toBe(200);
});
