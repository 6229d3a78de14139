/** What pages send to the site's owner: messages, visits, reports of the self-test. */
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Site, startSite } from './server';

/**
 * One new folder serves as both site and data, so the tests can read what the server has written.
 * They share it, and each counts lines only in files that the other leaves alone.
 */
const folder = mkdtempSync(join(tmpdir(), 'letterbox-'));
let site: Site;
beforeAll(async () => {
  // With port 0 the system picks a free one, so the address is only known once the site has
  // started.
  site = await startSite({ site: folder, data: folder, port: 0 });
});
afterAll(async () => {
  // The server ends first, so that it has stopped using the folder when that is deleted.
  await site.end();
  rmSync(folder, { recursive: true });
});

/**
 * `fetch` would follow a redirect and show the page behind it. Here the 303 and its `Location` are
 * what is tested. It also labels a string as plain text and `URLSearchParams` as a form.
 */
const send = (path: string, body: BodyInit) =>
  fetch(`${site.address}/api/${path}`, { method: 'POST', body, redirect: 'manual' });
/**
 * A file that nothing was written to yet counts as empty. The trim takes off the last line break,
 * after which `JSON.parse` would fail on an empty string.
 */
const lines = (file: string) =>
  existsSync(join(folder, file))
    ? readFileSync(join(folder, file), 'utf8')
        .trim()
        .split('\n')
        .map((line) => JSON.parse(line))
    : [];

const message = {
  topic: 'Bug report',
  name: 'Marit',
  email: 'marit@example.org',
  message: 'It broke.\nThen it worked.',
  website: '',
  t: '1',
  page: '/help',
  device: '',
};

test('messages arrive with and without scripts, and a refusal says what is missing', async () => {
  expect(await (await send('contact', JSON.stringify(message))).json()).toEqual({ ok: true });
  // A message with `website` filled in gets the same answer as a good one. Only the kept line
  // tells them apart, by `suspicious`.
  const form = await send('contact', new URLSearchParams({ ...message, website: 'https://x.example' }));
  expect([form.status, form.headers.get('Location')]).toEqual([303, '/contact?sent#sent']);
  // A single space counts as no message.
  const empty = await send('contact', new URLSearchParams({ ...message, message: ' ' }));
  expect(empty.headers.get('Location')).toBe('/contact?error#failed');
  for (const [change, error] of [
    [{ email: 'marit' }, "That email address doesn't look right."],
    [{ email: 'marit@example..org' }, "That email address doesn't look right."],
    [{ email: 'marit bos@example.org' }, "That email address doesn't look right."],
    [{ name: undefined }, 'Please tell us your name.'],
    [{ message: 'x'.repeat(5001) }, 'That is too long.'],
  ] as const) {
    // `JSON.stringify` leaves out what is undefined, so the case without a name sends no such
    // field at all, rather than an empty one.
    const refused = await send('contact', JSON.stringify({ ...message, ...change }));
    expect(await refused.json()).toEqual({ ok: false, error });
  }
  // Unusual but valid: an apostrophe, letters beyond ASCII, an encoded domain, and a capital with
  // several subdomains. A stricter pattern for addresses would fail here.
  for (const email of [
    "o'neil@example.com",
    'jörg@müller.de',
    'a+b@xn--mller-kva.de',
    'Ann@mail.example.co.uk',
  ]) {
    expect(await (await send('contact', JSON.stringify({ ...message, email }))).json()).toEqual({ ok: true });
  }
  const kept = lines('contact/messages.jsonl');
  expect(kept.slice(0, 2)).toMatchObject([{ message: message.message }, { suspicious: true }]);
  // The first message, the suspicious one and the four addresses above make six, so none of the
  // refused ones was kept.
  expect(kept).toHaveLength(6);
});

test('visits and self-tests are kept when they have the right shape, and no visit gives a code away', async () => {
  // The code stands in both the query and the referrer, since either could give it away.
  const visit = {
    i: 'a1b2',
    p: '/',
    q: '?edit=secret&t=1',
    r: 'https://x.example/?edit=secret',
    e: 5,
    d: 9,
    s: 40,
  };
  const more = { a: [['out', 'x.example']], w: 1440, l: 'en', x: 1, b: 0, m: 0, g: 0 };
  expect((await send('v', JSON.stringify({ ...visit, ...more }))).status).toBe(204);
  // Only `s` differs from the visit that was accepted, so it is 101 that gets this one refused.
  expect((await send('v', JSON.stringify({ ...visit, ...more, s: 101 }))).status).toBe(400);
  // The value of `edit` is emptied while its name and `t=1` stay. The list must have exactly one
  // entry, which shows that the refused visit left no line.
  expect(lines('v/visits.jsonl')).toMatchObject([{ q: '?edit=&t=1', r: 'https://x.example/?edit=' }]);
  const report = { ua: 'Chrome', has: { WebGPU: false }, results: [{ ok: true, name: 'Storage', detail: '' }] };
  expect((await send('selftest', JSON.stringify(report))).status).toBe(204);
  // `results` must be a list. The check below finds one report, so this one wasn't written.
  expect((await send('selftest', JSON.stringify({ ...report, results: 'all' }))).status).toBe(400);
  expect(lines('selftest/reports.jsonl')).toMatchObject([report]);
});
