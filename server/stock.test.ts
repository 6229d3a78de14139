/*
 * Checks free media from both ends. First the editor's library talks over HTTP to a real server on
 * a temporary folder; then the file service is called directly with a replaced fetch, so that no
 * request leaves the machine. Both tests use the same media folder, which the first fills only
 * after it has seen how a server without media answers. What they put in place of fetch and
 * location is undone after each test.
 */
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { licensedMusicList, stockFile, stockFileAddress, stockSearch } from '../src/library';
import { startSite } from './server';
import { stockFile as fileService } from './stock-file';
import { contextIn } from './test-kit';

const folder = mkdtempSync(join(tmpdir(), 'stock-'));
const media = join(folder, 'data/media');
/**
 * Taken before anything is stubbed: the stub in asPage calls it, and would call itself without end
 * if it used the global one.
 */
const realFetch = globalThis.fetch;
let site: Awaited<ReturnType<typeof startSite>>;

beforeAll(async () => {
  // Port 0 lets the system pick a free one, so addresses have to be built from site.address.
  site = await startSite({ site: folder, data: join(folder, 'data'), port: 0 });
});
afterAll(() => {
  site.server.close();
  rmSync(folder, { recursive: true });
});
afterEach(() => vi.unstubAllGlobals());

/** The page's own addresses lead to the server. */
function asPage(): void {
  vi.stubGlobal('location', new URL(site.address));
  vi.stubGlobal('fetch', (address: string, init?: RequestInit) =>
    realFetch(new URL(address, site.address), init),
  );
}

test('the editor finds and gets what the owner has put into the folder', async () => {
  asPage();
  const searchVideos = (orient: '' | 'portrait' = '') =>
    stockSearch('pixabay', 'video', 'night CITY', 1, orient);
  // Must come before the copying below: this is the answer as long as nobody has put media there.
  await expect(stockSearch('pixabay', 'illus', '')).rejects.toMatchObject({ code: 'setup' });
  await expect(licensedMusicList()).rejects.toMatchObject({ code: 'setup' });

  // Folder names turn into tags, genre and moods, and the picture that shares the clip's name into
  // its thumbnail.
  for (const [from, to] of [
    ['demo.mp4', 'video/City lights/By night.mp4'],
    ['demo.jpg', 'video/City lights/By night.jpg'],
    ['bird.mp4', 'video/Bird.mp4'],
    ['sunny-pop.mp3', 'music/Pop/Bright, Driving/Sunny & warm?.mp3'],
  ] as const) {
    cpSync(join('public/demo', from), join(media, to));
  }
  // Its name holds both words of the search, so only its unreadable content keeps it out of the
  // results.
  writeFileSync(join(media, 'video/Broken city night.mp4'), 'no video');

  const [video, ...others] = await searchVideos();
  expect(others).toEqual([]);
  expect(video).toMatchObject({ title: 'By night', tags: ['City lights'], w: 960, h: 540 });
  expect(video?.dur).toBeCloseTo(16.8, 1);
  expect(await searchVideos('portrait')).toEqual([]);
  // realFetch completes no addresses, so the library must have made this one absolute.
  const picture = await realFetch(video?.thumb ?? '');
  expect(picture.headers.get('content-type')).toBe('image/jpeg');

  const file = await stockFile(video!);
  expect([file.name, file.type]).toEqual(['By night.mp4', 'video/mp4']);
  expect(readFileSync('public/demo/demo.mp4').equals(Buffer.from(await file.arrayBuffer()))).toBe(true);
  // The callback aborts when it is called, so the stop comes from within the running download.
  const stop = new AbortController();
  const stopped = stockFile(video!, () => stop.abort(), stop.signal);
  await expect(stopped).rejects.toMatchObject({ code: 'cancel' });
  // Both ends count, so these are four bytes: the type of an MP4 file's first box, behind its
  // length in bytes 0 to 3.
  const part = await fetch(stockFileAddress(video!), { headers: { range: 'bytes=4-7' } });
  expect([part.status, await part.text()]).toEqual([206, 'ftyp']);

  const [song] = await licensedMusicList();
  expect(song).toMatchObject({ title: 'Sunny & warm?', genre: 'Pop', moods: ['Bright', 'Driving'] });
  expect((await stockFile(song!)).name).toBe('Sunny & warm.mp3');
});

test('files come from nowhere else but the hosts on the list', async () => {
  mkdirSync(media, { recursive: true });
  // One level above the media folder, where the paths with ".." below try to get.
  writeFileSync(join(folder, 'data/secret.mp3'), 'secret');
  // Functions, since the body of a Response can be read just once. The redirect to "/b" has to be
  // resolved against the host that sent it, and the one inward refused before it is followed.
  const places: Record<string, () => Response> = {
    'https://photos.example/a.jpg': () =>
      new Response('picture', { headers: { 'content-type': 'image/jpeg' } }),
    'https://cdn.photos.example/moved': () => new Response(null, { status: 302, headers: { location: '/b' } }),
    'https://cdn.photos.example/b': () => new Response('b', { headers: { 'content-type': 'audio/mpeg' } }),
    'https://photos.example/inward': () => Response.redirect('http://192.168.0.1/admin'),
    'https://photos.example/page': () => new Response('<script>', { headers: { 'content-type': 'text/html' } }),
  };
  const asked: string[] = [];
  // An address that is let through but unknown here gets plain text, which is no media type: the
  // service then answers 502, and a case that expects 403 fails.
  vi.stubGlobal('fetch', async (address: URL) => {
    asked.push(address.href);
    return places[address.href]?.() ?? new Response('private');
  });
  vi.stubEnv('VELMORAN_FILE_HOSTS', 'photos.example');
  // The empty address resolves to that of the request itself, which is plain http: hence 403 and
  // not 400. "badphotos.example" ends like a listed host, but not at a dot.
  const cases: [address: string, status: number, body: string][] = [
    ['https://photos.example/a.jpg', 200, 'picture'],
    ['https://cdn.photos.example/moved', 200, 'b'],
    ['https://photos.example/inward', 403, ''],
    ['https://photos.example/page', 502, ''],
    ['http://photos.example/a.jpg', 403, ''],
    ['https://photos.example:8443/a.jpg', 403, ''],
    ['https://badphotos.example/a.jpg', 403, ''],
    ['http://127.0.0.1:1/', 403, ''],
    ['file:///etc/passwd', 403, ''],
    ['/api/stock/media/video/../../secret.mp3', 403, ''],
    ['/api/stock/media/music/%2e%2e%2f%2e%2e%2fsecret.mp3', 403, ''],
    ['', 403, ''],
  ];
  for (const [address, status, body] of cases) {
    // Without the encoding, "%2e%2e%2f" would reach the service already decoded to "../", and the
    // case would test the same as the one before it.
    const request = new Request(`http://127.0.0.1/api/file?u=${encodeURIComponent(address)}`);
    const answer = await fileService.answer(request, await contextIn(media));
    const text = await answer.text();
    // The address stands on both sides so that a failure names its case. Bodies of errors aren't
    // compared.
    expect([address, answer.status, answer.ok ? text : '']).toEqual([address, status, body]);
  }
  // A 403 alone doesn't show that nothing was fetched on the way to it; this list does.
  expect(asked.filter((address) => !/^https:\/\/(?:cdn\.)?photos\.example\//.test(address))).toEqual([]);
  // From here on the settings' own hosts count, and the catalogue must be among them for its
  // thumbnail to pass.
  vi.unstubAllEnvs();

  // Of the photo catalogue itself, only its small pictures.
  const thumb = 'https://api.openverse.org/v1/images/1f-2a/thumb/';
  places[thumb] = places['https://photos.example/a.jpg']!;
  // URL resolves the dots before the path is checked, so the third address is just "/v1/images/"
  // with a search. A subdomain of the catalogue is held to the same paths.
  for (const [address, status] of [
    [thumb, 200],
    ['https://api.openverse.org/v1/images/?q=sea', 403],
    ['https://api.openverse.org/v1/images/1f-2a/thumb/../../?q=sea', 403],
    ['https://x.api.openverse.org/v1/images/1f-2a/', 403],
    ['http://api.openverse.org/v1/images/1f-2a/thumb/', 403],
  ] as const) {
    const request = new Request(`http://127.0.0.1/api/file?u=${encodeURIComponent(address)}`);
    expect([address, (await fileService.answer(request, await contextIn(media))).status]).toEqual([
      address,
      status,
    ]);
  }
});
