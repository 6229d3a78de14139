/*
 * Runs the real site on a folder of its own for each test and talks to the community over HTTP, as
 * a browser would. Uploads are built by the helpers: pictures by sharp, recordings by ffmpeg,
 * designs byte by byte. Most checks read the answers, and some look into the data folder or
 * restart the site on it to see what reached the disk. ffmpeg and ffprobe have to be installed.
 * The last test calls withoutPrivateParts() directly.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { withoutPrivateParts } from './private-parts';
import { type Site, startSite } from './server';

/**
 * One temporary folder for the whole run. The data folders and the recordings lie in it, and
 * afterAll removes them together.
 */
const folder = mkdtempSync(join(tmpdir(), 'community-'));
let site: Site;
let data = '';
let next = 0;
let photo: Buffer;

const start = async () => {
  // Port 0 lets the system pick a free one, and site.address then tells which. A test that calls
  // this again after site.end() gets the same data with an empty memory.
  site = await startSite({ site: folder, data, port: 0 });
};
beforeAll(async () => {
  const red = { create: { width: 40, height: 20, channels: 3, background: 'red' } } as const;
  // Carries a name and a place in its EXIF data, so tests can see whether these are gone from what
  // the site hands out.
  photo = await sharp(red)
    .jpeg()
    .withExif({ IFD0: { Artist: 'Marit' }, IFD3: { GPSLatitude: '52/1 22/1 0/1' } })
    .toBuffer();
});
beforeEach(async () => {
  // Then visitors can have addresses of their own.
  vi.stubEnv('VELMORAN_ADDRESS', 'https://studio.example.org');
  // A new number for each test, so nothing shared in one is found in the next.
  data = join(folder, `data${next++}`);
  await start();
});
afterEach(async () => {
  await site.end();
  vi.unstubAllEnvs();
});
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Sends a GET without a body and a POST with one. A form goes as it is, so that fetch sets its
 * boundary, and anything else goes as JSON. The answer is null where the response isn't JSON.
 */
async function ask(path: string, body?: unknown, headers: Record<string, string> = {}) {
  const response = await fetch(`${site.address}/api/community/${path}`, {
    headers,
    ...(body === undefined
      ? {}
      : { method: 'POST', body: body instanceof FormData ? body : JSON.stringify(body) }),
  });
  return { status: response.status, answer: await response.json().catch(() => null) };
}

/** Shares something, a beat unless told otherwise. */
function share(about: Record<string, string | Blob | undefined>) {
  const form = new FormData();
  const fields = { title: 'Slow one', desc: '', tags: '', author: '', ok: 'yes', ...about };
  // A field given as undefined is left out of the form, which is how a case sends no file at all.
  for (const [name, value] of Object.entries(fields)) if (value !== undefined) form.set(name, value);
  return ask('submit', form);
}

const jsonFile = (value: unknown) => new Blob([JSON.stringify(value)]);
/**
 * Has to come back exactly as it was sent, with its name of 180 characters.
 */
const song = {
  bpm: 90,
  bars: 4,
  parts: [{ name: 'Piano '.repeat(30), inst: 'piano', notes: [{ p: 60, s: 0, l: 4 }] }],
};
/** Silence is heard just as well by a server. */
const sound = (ending: string, ...more: string[]) => {
  // The ending tells ffmpeg which format to write. The extra arguments stand before the file's
  // name, so they apply to the output, and -y replaces the file of an earlier call.
  const file = join(folder, `sound.${ending}`);
  const source = ['-f', 'lavfi', '-i', 'sine=440:duration=2'];
  execFileSync('ffmpeg', ['-loglevel', 'error', '-y', ...source, ...more, file]);
  return new Blob([readFileSync(file)]);
};

/**
 * Builds a design: four letters, the header's length in four bytes, the header as JSON, then the
 * blobs one after another. A blob can claim a false length through "len", and each claims to be a
 * page, so the type in the answer can't come from the header.
 */
const packed = (doc: object, blobs: { id: string; len?: number; bytes: Uint8Array }[], change = {}) => {
  const list = blobs.map(({ id, bytes, len = bytes.length }) => ({ id, type: 'text/html', len }));
  const header = Buffer.from(JSON.stringify({ v: 1, doc: { w: 100, h: 50, ...doc }, blobs: list, ...change }));
  const head = Buffer.from('WZDS\0\0\0\0');
  // Counts bytes rather than characters, with the lowest byte first, from offset 4. The header
  // itself then starts at 8.
  head.writeUInt32LE(header.length, 4);
  return new Blob([head, header, ...blobs.map(({ bytes }) => Uint8Array.from(bytes))]);
};

test('what somebody shares is found, used, and gone when its maker deletes it', async () => {
  const picture = await share({
    kind: 'image',
    title: 'Red cat',
    tags: 'Lofi, cat',
    author: 'Marit',
    file: new Blob([Uint8Array.from(photo)]),
  });
  const melody = await share({ kind: 'melody', file: jsonFile(song), preview: sound('mp3') });
  expect([picture.status, melody.status]).toEqual([200, 200]);
  const { id, token } = picture.answer;
  // One use puts the older picture ahead of the melody in "top", while "new" still has the melody
  // first.
  await ask(`use/${id}`, {});
  const found = async (query: string) =>
    (await ask(`list?${query}`)).answer.items.map(({ title }: { title: string }) => title);
  expect(await found('sort=top&page=0')).toEqual(['Red cat', 'Slow one']);
  expect(await found('sort=new&page=0')).toEqual(['Slow one', 'Red cat']);
  // Both words are found without regard to case, one in the tags and the other in the title.
  expect(await found('q=LOFI%20red')).toEqual(['Red cat']);
  expect(await found('kinds=beat,melody')).toEqual(['Slow one']);
  // Two items fit on page 0, so page 1 is empty and not an error.
  expect(await found('page=1')).toEqual([]);
  expect((await ask('list')).answer).toMatchObject({ more: false, counts: { image: 1, melody: 1 } });
  expect((await ask(`item/${id}`)).answer).toMatchObject({
    uses: 1,
    meta: { w: 40, h: 20 },
    parts: [],
  });
  expect((await ask(`item/${melody.answer.id}`)).answer).toMatchObject({
    meta: { bpm: 90, parts: 1 },
    parts: ['preview'],
  });

  const file = await fetch(`${site.address}/api/community/file/${id}`);
  expect(file.headers.get('Content-Type')).toBe('image/jpeg');
  // The photo went in with EXIF data, and none may come out.
  const { exif } = await sharp(Buffer.from(await file.arrayBuffer())).metadata();
  expect(exif).toBeUndefined();
  const notes = await fetch(`${site.address}/api/community/file/${melody.answer.id}`);
  // Only pictures and sounds are shown in the browser. Notes are offered as a download, with the
  // space in the title written as %20.
  expect(notes.headers.get('Content-Disposition')).toMatch(/^attachment;.*Slow%20one\.json$/);
  expect(await notes.json()).toEqual(song);

  // A wrong token and an unknown id get the same answer, so nobody learns from it whether an item
  // exists.
  const items = [
    [id, token],
    [id, 'guess'],
    ['unknown', token],
  ];
  expect((await ask('mine', { items })).answer.items).toMatchObject([
    { status: 'live', uses: 1 },
    { status: 'gone' },
    { status: 'gone' },
  ]);
  expect((await ask(`delete/${id}`, { token: 'guess' })).answer).toEqual({ error: 'not allowed' });
  // Without a token the request is still well formed, but it matches no maker.
  expect((await ask(`delete/${id}`, {})).status).toBe(403);
  expect((await ask(`delete/${id}`, { token })).status).toBe(200);
  // The restart reads everything from the disk again, so this also shows that the deletion was
  // more than a change in memory.
  await site.end();
  await start();
  expect(await found('')).toEqual(['Slow one']);
  expect((await ask(`file/${id}`)).status).toBe(404);
  expect(readdirSync(join(data, 'community/items'))).toEqual([melody.answer.id]);
});

test('only what it says it is gets in, and each refusal has its code', async () => {
  // The Blob claims to be a PNG. What counts has to be the bytes, not the type that came along.
  const svg = new Blob(['<svg xmlns="http://www.w3.org/2000/svg"><script>alert(1)</script></svg>'], {
    type: 'image/png',
  });
  const html = new Blob(['<!doctype html><script>alert(1)</script>'], { type: 'image/jpeg' });
  const image = { kind: 'image', file: new Blob([Uint8Array.from(photo)]) };
  const beat = { bpm: 90, grid: { kick: [1, 0, 2] } };
  const mp3 = sound('mp3');
  // Each case is a name, the fields that differ and the code expected. The name is part of the
  // comparison, so a failure tells which case it was.
  const cases: [string, Record<string, string | Blob | undefined>, string][] = [
    ['a drawing', { ...image, file: svg }, 'type'],
    ['a page', { ...image, file: html }, 'type'],
    ['a picture cut off', { ...image, file: new Blob([Uint8Array.from(photo.subarray(0, 30))]) }, 'content'],
    ['nothing', { ...image, file: new Blob([]) }, 'file'],
    ['no file', { ...image, file: undefined }, 'file'],
    ['a picture as a sound', { ...image, kind: 'sound' }, 'type'],
    ['an unknown kind', { ...image, kind: 'constructor' }, 'kind'],
    ['no title', { ...image, title: ' a ' }, 'title'],
    ['no consent', { ...image, ok: 'no' }, 'licence'],
    ['a rude title', { ...image, title: 'Fuck this' }, 'words'],
    ['a link', { ...image, desc: 'see www.x.example' }, 'links'],
    ['a name for the site', { ...image, author: 'Admin' }, 'name'],
    ['a beat without its sound', { kind: 'beat', file: jsonFile(beat) }, 'preview'],
    ['a sound that is none', { kind: 'beat', file: jsonFile(beat), preview: html }, 'preview'],
    [
      'a beat of another make',
      { kind: 'beat', file: jsonFile({ ...beat, grid: { kick: ['<b>'] } }), preview: mp3 },
      'content',
    ],
    ['a thumbnail that is none', { ...image, thumb: svg }, 'thumb'],
    [
      'a colour table with too few points',
      { kind: 'look', thumb: image.file, file: new Blob(['LUT_3D_SIZE 2\n0 0 0\n']) },
      'content',
    ],
    [
      'a huge colour table',
      { kind: 'look', thumb: image.file, file: new Blob([`LUT_3D_SIZE 99999\n0 0 0\n`]) },
      'content',
    ],
  ];
  for (const [name, about, error] of cases) {
    const { answer, status } = await share(about);
    expect([name, answer, status >= 400]).toEqual([name, { error }, true]);
  }
  // One byte above the limit. The answer names the limit too, so the page can tell it.
  const large = await share({ ...image, file: new Blob([new Uint8Array(8_000_001)]) });
  expect(large).toEqual({ status: 413, answer: { error: 'size', max: 8_000_000 } });
  // None of the refused uploads may have left an item behind.
  expect((await ask('list')).answer.items).toEqual([]);
  // A size of 2 needs 2 × 2 × 2 = 8 points, so eight lines are complete. Numbers such as 1e-3 have
  // to be understood too.
  const cube = `LUT_3D_SIZE 2\n${'0.5 0 1e-3\n'.repeat(8)}`;
  expect((await share({ kind: 'look', thumb: image.file, file: new Blob([cube]) })).status).toBe(200);
});

test('a design brings its pictures and nothing else, whatever its header says', async () => {
  const thumb = new Blob([Uint8Array.from(photo)]);
  const picture = { id: 'b1', bytes: photo };
  // In each file one thing doesn't add up. With the length one too high the picture would end
  // beyond the file, with one too low a byte is left over, and the cut at 40 leaves 32 bytes of
  // header after the first 8.
  for (const [name, file] of [
    ['lengths beyond the file', packed({}, [{ ...picture, len: photo.length + 1 }])],
    ['more than it tells', packed({}, [{ ...picture, len: photo.length - 1 }])],
    ['a length below zero', packed({}, [picture, { id: 'b2', bytes: photo, len: -1 }])],
    ['a page among the pictures', packed({}, [{ id: 'b1', bytes: Buffer.from('<script>') }])],
    ['a path for an id', packed({}, [{ id: '../b1', bytes: photo }])],
    ['no size', packed({ w: 1e9 }, [])],
    [
      'more shadows than anybody waits for',
      packed(
        { pages: [{ layers: Array.from({ length: 2001 }, (_, i) => ({ id: `l${i}`, shadow: { b: 9 } })) }] },
        [],
      ),
    ],
    ['a header that is cut off', packed({}, [picture]).slice(0, 40)],
  ] as const) {
    expect([name, (await share({ kind: 'design', thumb, file })).answer]).toEqual([name, { error: 'content' }]);
  }
  // The room's code, "smartOf" and "music" must not be published. The name and the layers have to
  // survive.
  const doc = {
    name: 'Flyer',
    layers: [{ id: 'a', src: 'b1' }],
    room: 'secret-code',
    smartOf: {},
    music: { id: 'm' },
  };
  const { answer } = await share({ kind: 'design', thumb, file: packed(doc, [picture]) });
  const back = Buffer.from(
    await (await fetch(`${site.address}/api/community/file/${answer.id}`)).arrayBuffer(),
  );
  // The header starts at byte 8, so this is where the first blob begins. With a single picture,
  // everything from here on is its bytes.
  const end = 8 + back.readUInt32LE(4);
  const header = JSON.parse(back.toString('utf8', 8, end));
  expect(header.doc).toEqual({ w: 100, h: 50, name: 'Flyer', layers: [{ id: 'a', src: 'b1' }] });
  // The header sent said text/html. The type now fits the bytes, and the length fits the picture
  // without its private data.
  expect(header.blobs).toEqual([{ id: 'b1', type: 'image/jpeg', len: back.length - end }]);
  expect(back.includes('Marit')).toBe(false);
});

test('recordings don’t tell where they were made', async () => {
  const place = '+52.3702+004.8952/';
  // On its second page, where there is one.
  const notes = ['-metadata', `title=${'Rain'.repeat(20_000)}`, '-metadata', `location=${place}`];
  // As ffmpeg hands them on from the films of phones.
  for (const name of ['location-eng', 'com.apple.quicktime.location.ISO6709'])
    notes.push('-metadata', `${name}=${place}`);
  for (const [ending, type] of [
    ['mov', 'audio/mp4'],
    ['mp3', 'audio/mpeg'],
    ['flac', 'audio/flac'],
    ['ogg', 'audio/ogg'],
    ['opus', 'audio/ogg'],
  ] as const) {
    const file = sound(ending, ...notes);
    // Makes sure that ffmpeg did write the place. Otherwise its absence below would prove nothing.
    expect(Buffer.from(await file.arrayBuffer()).includes('52.37')).toBe(true);
    const { answer } = await share({ kind: 'sound', file });
    const sent = await fetch(`${site.address}/api/community/file/${answer.id}`);
    expect(sent.headers.get('Content-Type')).toBe(type);
    const back = Buffer.from(await sent.arrayBuffer());
    // The length has to stay the same, so that positions noted elsewhere in the file still hold.
    expect([ending, back.length, back.includes('52.37')]).toEqual([ending, file.size, false]);
    // Other programs read it without a complaint.
    const whole = join(folder, `back.${ending}`);
    writeFileSync(whole, back);
    // The title has to be there still: only the place may go, not all the tags.
    const told = execFileSync('ffprobe', ['-v', 'warning', '-show_entries', 'format_tags:stream_tags', whole]);
    expect([ending, told.includes('RainRain')]).toEqual([ending, true]);
    // Decodes the whole recording and throws the result away. With "-v warning" a sound file
    // leaves stderr empty.
    const complaints = spawnSync('ffmpeg', ['-v', 'warning', '-i', whole, '-f', 'null', '-']).stderr;
    expect(String(complaints)).toBe('');
  }

  // A film inside a design has to lose its place as well and keep its title.
  const film = new Uint8Array(await sound('webm', ...notes).arrayBuffer());
  const thumb = new Blob([Uint8Array.from(photo)]);
  const { answer } = await share({ kind: 'design', thumb, file: packed({}, [{ id: 'b1', bytes: film }]) });
  const design = await (await fetch(`${site.address}/api/community/file/${answer.id}`)).text();
  expect([design.includes('RainRain'), design.includes('52.37')]).toEqual([true, false]);
});

test('three visitors hide an item, and whoever has the key decides', async () => {
  const { answer } = await share({ kind: 'image', file: new Blob([Uint8Array.from(photo)]) });
  const { id, token } = answer;
  const report = (address: string) => ask(`report/${id}`, {}, { 'X-Forwarded-For': address });
  // The same address twice counts once. These are two reporters, one short of hiding it.
  for (const address of ['203.0.113.1', '203.0.113.1', '203.0.113.2']) await report(address);
  expect((await ask(`item/${id}`)).status).toBe(200);
  await report('203.0.113.3');
  // The file has to be gone along with the item, or an old link would still show it.
  expect([(await ask(`item/${id}`)).status, (await ask(`file/${id}`)).status]).toEqual([404, 404]);
  // The maker still sees it, as waiting for a decision.
  expect((await ask('mine', { items: [[id, token]] })).answer.items).toMatchObject([{ status: 'pending' }]);

  const key = { 'X-Community-Key': readFileSync(join(data, 'community/review-key.txt'), 'utf8').trim() };
  // No key, an empty one and a wrong one are all turned away, for each of the three operations.
  for (const wrong of [undefined, { 'X-Community-Key': '' }, { 'X-Community-Key': 'guess' }]) {
    for (const path of ['admin/queue', 'admin/waiting', 'admin/decide'])
      expect((await ask(path, {}, wrong)).answer).toEqual({ error: 'not allowed' });
  }
  // Hiding and its three reports have to outlive a restart.
  await site.end();
  await start();
  expect((await ask('admin/waiting', {}, key)).answer).toEqual({ n: 1 });
  const queue = await ask('admin/queue', { page: 0 }, key);
  expect(queue.answer).toMatchObject({ pending: [{ id, reports: 3 }], live: [], used: expect.any(Number) });
  // With the key a hidden file can still be opened, since somebody has to look at it to decide.
  expect((await fetch(`${site.address}/api/community/file/${id}`, { headers: key })).status).toBe(200);
  await ask('admin/decide', { id, action: 'approve', note: '' }, key);
  expect((await ask('list')).answer.items).toHaveLength(1);
  await ask('admin/decide', { id, action: 'unpublish', note: '' }, key);
  expect((await ask('list')).answer.items).toHaveLength(0);
  // The key stands in for the maker's token, also for an item that is hidden.
  expect((await ask(`delete/${id}`, {}, key)).status).toBe(200);
  expect((await ask('admin/waiting', {}, key)).answer).toEqual({ n: 0 });
});

test('a small file can not keep the server busy for hours', async () => {
  // Four million empty lines: small to send, but slow for a reader that takes them one at a time
  // without a limit.
  const lines = new Blob(['\n'.repeat(4_000_000)]);
  const thumb = new Blob([Uint8Array.from(photo)]);
  expect((await share({ kind: 'look', thumb, file: lines })).answer).toEqual({ error: 'content' });

  // Each has to be turned, and is made anew for that.
  const large = { create: { width: 6000, height: 6000, channels: 3, background: 'red' } } as const;
  // One colour packs into a small PNG, but unpacked each has 36 million pixels of three bytes, 108
  // MB. Orientation 6 asks for a quarter turn.
  const bytes = await sharp(large).withMetadata({ orientation: 6 }).png().toBuffer();
  const file = packed({}, [
    { id: 'a', bytes },
    { id: 'b', bytes },
  ]);
  expect((await share({ kind: 'design', thumb, file })).answer).toEqual({ error: 'content' });
});

test('a picture that has to be turned keeps its colours', async () => {
  // Neighbouring values differ and don't mirror each other, so a wrong turn or a changed colour
  // shows in the comparison.
  const grey = Uint8Array.from({ length: 64 * 64 * 3 }, (_, i) => (i * i) % 251);
  const turned = sharp(grey, { raw: { width: 64, height: 64, channels: 3 } }).withMetadata({ orientation: 6 });
  const file = await turned.png().toBuffer();
  const plain = await withoutPrivateParts(Uint8Array.from(file), 'png');
  const pixels = (picture: ReturnType<typeof sharp>) => picture.removeAlpha().raw().toBuffer();
  // Compares with sharp's own turn by the EXIF orientation, pixel by pixel. Alpha is dropped on
  // both sides, so an added channel makes no difference.
  expect(await pixels(sharp(plain))).toEqual(await pixels(sharp(file).rotate()));
});
