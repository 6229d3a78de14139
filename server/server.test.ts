import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startSite } from './server';

const folder = mkdtempSync(join(tmpdir(), 'site-'));
let site: Awaited<ReturnType<typeof startSite>>;

beforeAll(async () => {
  mkdirSync(join(folder, 'site/help'), { recursive: true });
  writeFileSync(join(folder, 'secret.txt'), 'secret');
  for (const [name, text] of Object.entries({
    'index.html': 'start',
    'about.html': 'about',
    'help/index.html': 'help',
    'tone.mp3': '0123456789',
    'empty.txt': '',
  })) {
    writeFileSync(join(folder, 'site', name), text);
  }
  site = await startSite({ site: join(folder, 'site'), data: join(folder, 'data'), port: 0 });
});

afterAll(() => {
  site.server.close();
  rmSync(folder, { recursive: true });
});

/** Asks with the path as it is, which `fetch` would tidy up. */
function get(path: string, headers: Record<string, string> = {}): Promise<[number | undefined, string]> {
  return new Promise((resolve, reject) => {
    request(site.address, { path, headers }, (response) => {
      let text = '';
      response.on('data', (piece) => (text += piece));
      response.on('end', () => resolve([response.statusCode, text]));
    })
      .on('error', reject)
      .end();
  });
}

test('files are served as the site serves them, and nothing beside them', async () => {
  for (const [path, status, text] of [
    ['/', 200, 'start'],
    ['/?tool=nr', 200, 'start'],
    ['/about', 200, 'about'],
    ['/help/', 200, 'help'],
    ['/empty.txt', 200, ''],
    ['/missing', 404, 'There is nothing at this address.'],
    ['/../secret.txt', 404, 'There is nothing at this address.'],
    ['/%2e%2e/secret.txt', 404, 'There is nothing at this address.'],
    ['/%', 404, 'There is nothing at this address.'],
    ['//', 200, 'start'],
  ] as const) {
    expect(await get(path), path).toEqual([status, text]);
  }
  for (const [range, status, text] of [
    ['bytes=2-4', 206, '234'],
    ['bytes=7-', 206, '789'],
    ['bytes=-2', 206, '89'],
    ['bytes=8-99', 206, '89'],
    ['bytes=10-', 416, ''],
    ['bytes=0-1,4-5', 200, '0123456789'],
  ] as const) {
    expect(await get('/tone.mp3', { range }), range).toEqual([status, text]);
  }
});

test('error reports are kept when they have the right shape', async () => {
  const send = (report: unknown) =>
    fetch(`${site.address}/api/err`, { method: 'POST', body: JSON.stringify(report) }).then(
      ({ status }) => status,
    );
  const report = {
    m: 'x is not a function',
    w: 'draw (/app.1a2b.js:1:2)',
    t: '#audio',
    br: 'Chrome 156',
    v: '1a2b',
  };
  expect(await send(report)).toBe(204);
  expect(await send({ ...report, m: 'x'.repeat(301) })).toBe(400);
  expect(await send('nonsense')).toBe(400);
  const kept = readFileSync(join(folder, 'data/err/reports.jsonl'), 'utf8').trim().split('\n');
  expect(kept.map((line) => JSON.parse(line))).toEqual([{ at: expect.any(Number), ...report }]);
});
