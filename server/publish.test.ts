/** The stand-ins for what people post to keep to the rules of the real ones, refusals included. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startSite } from './server';

/**
 * Plays through what people do when they post a film or share a review, by calls to one running
 * site that serves all the tests. Paths get their /api/ from ask, post adds a JSON body, and
 * signIn fetches the token that the Google calls want in their headers. The site and its data last
 * until the end, so a test may meet what earlier ones left behind.
 */
const folder = mkdtempSync(join(tmpdir(), 'publish-'));
let site: Awaited<ReturnType<typeof startSite>>;

beforeAll(async () => {
  site = await startSite({ site: folder, data: join(folder, 'data'), port: 0 });
});
afterAll(async () => {
  await site.end();
  rmSync(folder, { recursive: true });
});

/**
 * With manual, a redirect comes back as an answer to check instead of being followed.
 */
const ask = (path: string, options?: RequestInit) =>
  fetch(`${site.address}/api/${path}`, { redirect: 'manual', ...options });
const post = (path: string, body: unknown, headers = {}) =>
  ask(path, { method: 'POST', body: JSON.stringify(body), headers });

async function signIn(email: string, scope: string) {
  const { access_token } = await (await post('google/token', { email, scope })).json();
  return { Authorization: `Bearer ${access_token}` };
}

test('Drive takes a file in parts, shows it to its owner alone, and to all once it is shared', async () => {
  const [ann, ben] = await Promise.all(['ann', 'ben'].map((name) => signIn(`${name}@x.example`, 'drive.file')));
  const start = 'google/upload/drive/v3/files?uploadType=resumable';
  expect((await post(start, { name: 'a' })).status).toBe(401);
  const begun = await post(start, { name: 'a' }, { ...ann, 'X-Upload-Content-Length': '10' });
  // The upload goes on at the address in Location. Only its path is used, since ask puts the site
  // in front.
  const session = `google${new URL(begun.headers.get('Location')!).pathname}`;
  // No token is sent with the parts: knowing the address of the session is enough.
  const put = (body: string, range: string) =>
    ask(session, { method: 'PUT', body, headers: { 'Content-Range': `bytes ${range}/10` } });
  expect((await put('01234', '0-4')).headers.get('Range')).toBe('bytes=0-4');
  // A star instead of a range asks how far the upload has come, and 308 says that it isn't
  // complete.
  expect((await put('', '*')).status).toBe(308);
  // Bytes 0 to 4 are there, so the next part must begin at 5. The refused one changes nothing, as
  // 5-9 still completes the file below.
  expect((await put('789', '7-9')).status).toBe(400);
  const { id } = await (await put('56789', '5-9')).json();
  expect((await put('', '*')).status).toBe(404);

  const file = `google/drive/v3/files/${id}`;
  const read = (headers = {}) => ask(`${file}?alt=media`, { headers });
  expect(await (await read(ann)).text()).toBe('0123456789');
  expect([(await read(ben)).status, (await read()).status]).toEqual([404, 401]);
  await post(`${file}/permissions`, { role: 'reader', type: 'anyone' }, ann);
  expect((await read()).status).toBe(200);
});

test('YouTube wants its own permission, a channel, and not too many videos a day', async () => {
  const start = async (email: string, scope: string) => {
    const answer = await post('google/upload/youtube/v3/videos', {}, await signIn(email, scope));
    // A success may have no JSON body, which gives undefined as its reason.
    return [answer.status, (await answer.json().catch(() => null))?.error.errors[0].reason];
  };
  expect(await start('ann@x.example', 'drive.file')).toEqual([403, 'insufficientPermissions']);
  expect(await start('nochannel@x.example', 'youtube.upload')).toEqual([401, 'youtubeSignupRequired']);
  expect(await start('ann@x.example', 'youtube.upload')).toEqual([200, undefined]);
});

test('the way to TikTok leads nowhere else, and ends after too many posts', async () => {
  expect((await post('tiktok/creator', {})).status).toBe(401);
  // The state tries to close the script it is written into. Just one closing tag may be left, the
  // page's own.
  const page = await (await ask('tiktok/callback?code=ann&state=s</script>')).text();
  expect(page.match(/<\/script>/g)).toHaveLength(1);
  const headers = { 'X-TT-Token': /token: "(\w+)"/.exec(page)![1]! };
  const put = (address: string) =>
    ask(`tiktok/put?u=${encodeURIComponent(address)}`, { method: 'PUT', headers });
  // The second begins with the name of a TikTok host but belongs to another domain, so comparing
  // only the beginning would let it through.
  const elsewhere = [
    'http://127.0.0.1/',
    'https://open-upload.tiktokapis.com.evil.example/x',
    'file:///etc/passwd',
  ];
  for (const address of elsewhere) expect((await put(address)).status).toBe(403);
  const source_info = { source: 'FILE_UPLOAD', video_size: 9, chunk_size: 9, total_chunk_count: 1 };
  const send = () => post('tiktok/inbox', { source_info }, headers);
  const answers: number[] = [];
  // Sent one after the other, so that the refusal is sure to be the sixteenth.
  for (let i = 0; i < 16; i++) answers.push((await send()).status);
  expect(answers).toEqual([...Array(15).fill(200), 429]);
});

test('a review is removed only by whoever made it, and its page is no place for scripts', async () => {
  const about = { fileId: 'f1', title: '<script>alert(1)</script>', author: '', dur: 2 };
  const { id, key } = await (await post('review', about)).json();
  expect(await (await fetch(`${site.address}/r/${id}`)).text()).not.toContain('<script>alert');
  expect((await post(`review/${id}/comments`, { t: -1, name: '', text: 'x' })).status).toBe(400);
  // Friends may send theirs at the same time.
  const texts = ['a', 'b', 'c', 'd', 'e'];
  // If each read the review and wrote it back without waiting for the others, some comments would
  // be lost. Their order is open, so they are sorted before comparing.
  await Promise.all(texts.map((text) => post(`review/${id}/comments`, { t: 1, name: '', text })));
  const { comments } = await (await ask(`review/${id}`)).json();
  expect(comments.map(({ text }: { text: string }) => text).sort()).toEqual(texts);
  // The wrong key comes first, since it must leave the review there for the right one to remove.
  expect((await post(`review/${id}/remove`, { key: 'guess' })).status).toBe(403);
  expect((await post(`review/${id}/remove`, { key })).status).toBe(200);
  expect((await ask(`review/${id}`)).status).toBe(404);
});
