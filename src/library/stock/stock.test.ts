/*
 * Runs the searches and downloads against a stubbed `fetch`, which sends each request to `site` or
 * `catalogue` by its host and notes it in `asked`. The tests check both the results and how many
 * requests they took. The modules imported here keep their caches and refusals from one test to
 * the next, so the words searched for and the order of tests matter. Tests that need a fresh page
 * call `vi.resetModules` and import `./index` again, which leaves the modules imported at the top
 * as they were.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { stockFile } from './download';
import { stockFailureText } from './failure-text';
import { licensedMusicList, searchLicensedMusic } from './licensed-music';
import { openverseMusicSearch, openverseSearch } from './openverse';
import { stockSearch } from './search';

/** What the site and the public catalogue answer; each request is noted. */
let site: (address: URL) => Response;
let catalogue: (address: URL) => Response;
/**
 * Replaced by a new array rather than emptied. The stub reads the variable at each request, so a
 * test may reset it halfway.
 */
let asked: URL[];

// Both sides answer with an empty list unless a test says otherwise.
beforeEach(() => {
  asked = [];
  site = () => Response.json({ items: [] });
  catalogue = () => Response.json({ results: [] });
  vi.stubGlobal('location', new URL('http://127.0.0.1:4100/'));
  // Relative addresses are resolved against the stubbed `location`; whatever has another host
  // counts as the catalogue.
  vi.stubGlobal('fetch', async (given: string) => {
    const address = new URL(given, location.href);
    asked.push(address);
    return address.host === location.host ? site(address) : catalogue(address);
  });
});
// Only globals and timers are put back. What the modules remember stays.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/**
 * Its host is one that the sound search accepts, its title needs every step of the cleaning, and
 * 1500 ms must come out as 1.5 seconds.
 */
const sound = { id: 7, url: 'https://cdn.freesound.org/a.mp3', title: 'File:Old_door.WAV', duration: 1500 };

test('a search gives what the site has, as far as it can be used', async () => {
  // The first two entries survive: an unusable page, thumbnail or width is merely blanked. The
  // other three go, for an unusable file address, a missing id and not being an object.
  site = () =>
    Response.json({
      items: [
        { id: 1, title: 'Sea', file: 'https://videos.example/sea.mp4', page: 'javascript:alert(1)', w: 'wide' },
        { id: 2, file: '/api/stock/media/a.mp4', thumb: 'http://elsewhere.example/a.jpg' },
        { id: 3, file: 'http://elsewhere.example/b.mp4' },
        { title: 'No id', file: 'https://videos.example/c.mp4' },
        null,
      ],
    });
  const found = await stockSearch('pixabay', 'video', 'the sea', 2, 'portrait');
  expect(found).toMatchObject([
    { id: '1', title: 'Sea', file: 'https://videos.example/sea.mp4', page: '', w: 0 },
    { id: '2', title: '', file: 'http://127.0.0.1:4100/api/stock/media/a.mp4', thumb: '' },
  ]);
  expect(asked[0]?.pathname + asked[0]!.search).toBe(
    '/api/stock?src=pixabay&type=video&q=the+sea&page=2&orient=portrait&v=2',
  );
  // `toBe` asks for the very same array, so the second search must have come from the cache and
  // not from an equal answer.
  expect(await stockSearch('pixabay', 'video', 'the sea', 2, 'portrait')).toBe(found);
  expect(asked).toHaveLength(1);
});

test('sounds and photos that the site lacks come from the public catalogue, once', async () => {
  // The second result differs in its host and id, and must be left out for its host.
  catalogue = () =>
    Response.json({ results: [sound, { ...sound, id: 8, url: 'https://elsewhere.example/a.mp3' }] });
  const search = () => stockSearch('freesound', 'sound', 'door');
  expect(await search()).toMatchObject([{ id: 'ov7', src: 'Openverse', title: 'Old door', dur: 1.5 }]);
  // One request to the site, which has nothing, and one to the catalogue.
  expect(asked).toHaveLength(2);
  await search();
  // The site's empty list was cached as well, so repeating the search asks neither of them.
  expect(asked).toHaveLength(2);

  // Now the site has no such service at all, which must lead to the catalogue just as an empty
  // list does. From here on these modules remember that photos are missing.
  site = () => Response.json({ error: 'setup' }, { status: 503 });
  const photo = { id: 'p', title: null, width: 800, height: 600, thumbnail: 'https://thumbs.example/p' };
  // The second address merely contains an accepted host name, with more text before and after it.
  catalogue = () =>
    Response.json({
      results: [
        { ...photo, url: 'https://live.staticflickr.com/p.jpg' },
        { ...photo, url: 'https://evillive.staticflickr.com.example/p.jpg' },
      ],
    });
  // The empty search is sent as “nature”, and the missing title becomes “Photo”.
  expect(await stockSearch('pixabay', 'photo', '', 1, 'portrait')).toMatchObject([
    { id: 'ovp', title: 'Photo', w: 800, h: 600, thumb: 'https://thumbs.example/p' },
  ]);
  expect(Object.fromEntries(asked.at(-1)!.searchParams)).toEqual({
    q: 'nature',
    license: 'cc0,pdm',
    size: 'medium,large',
    aspect_ratio: 'tall',
    page_size: '20',
    page: '1',
    mature: 'false',
  });
});

test('each failure has its own words', async () => {
  const words = async (work: Promise<unknown>, what?: 'Sound') =>
    work.then(
      () => 'no failure',
      (error: unknown) => stockFailureText(error, what),
    );
  const offline = "Couldn't search right now. Check your connection.";
  const search = (q: string) => stockSearch('pixabay', 'video', q);
  // The first case has status 503 like a missing service, so its error text must be looked at
  // before the status. The second and fourth have no readable JSON. The third carries a code
  // without words of its own and gets the general ones.
  const cases: [answer: () => Response, text: string][] = [
    // So does the desktop program answer without a connection.
    [() => Response.json({ error: 'offline' }, { status: 503 }), offline],
    [() => new Response('<html>', { status: 404 }), offline],
    [() => Response.json({ error: 'busy' }, { status: 500 }), offline],
    [() => Response.error(), offline],
  ];
  for (const [answer, text] of cases) {
    site = answer;
    // The same search can be repeated for every case because a failure is never put into the
    // cache.
    expect(await words(search('failing'))).toBe(text);
  }
  // A network failure must not mark illustrations as missing; the request further down relies on
  // that.
  await expect(stockSearch('pixabay', 'illus', '')).rejects.toMatchObject({ code: 'network' });
  site = () => Response.json({ error: 'busy' }, { status: 500 });
  // The site's own error text is handed on as the code, even though people read the general words.
  await expect(search('failing')).rejects.toMatchObject({ code: 'busy' });
  // A site without such a service is asked once; for other media, it may have one.
  site = () => Response.json({}, { status: 503 });
  asked = [];
  expect(await words(search('failing'))).toBe('Stock search is almost ready. Try again later.');
  expect(await words(search('sea'), 'Sound')).toBe('Sound search is almost ready. Try again later.');
  // The first search noted that videos are missing, so the second failed before any request.
  // “Sound” changes only the wording.
  expect(asked).toHaveLength(1);
  await expect(stockSearch('pixabay', 'illus', '')).rejects.toMatchObject({ code: 'setup' });
  // What is missing is noted by type, so illustrations are still asked for once.
  expect(asked).toHaveLength(2);

  const item = { title: 'Sea', file: 'https://videos.example/sea.mp4' };
  const download = "Couldn't download that file. Try another one.";
  // The second answer has status 200. Its type alone must be enough to refuse it, or a web page
  // would be saved as a video.
  for (const answer of [
    () => new Response('', { status: 502 }),
    () => new Response('<html>', { headers: { 'content-type': 'text/html' } }),
  ]) {
    site = answer;
    expect(await words(stockFile(item))).toBe(download);
  }
});

test('inside another program, nothing is asked', async () => {
  // Stubbed before the modules are loaded anew, so that `embeddedHost` is worked out with it in
  // place.
  vi.stubGlobal('embeddingHost', { use: () => null });
  vi.resetModules();
  const inside = await import('./index');
  // A photo is the telling case: other failures of the site would lead on to the catalogue, but
  // “site” must be passed on.
  const failure = await inside.stockSearch('pixabay', 'photo', 'sea').catch((error: unknown) => error);
  expect(inside.stockFailureText(failure)).toBe('Stock search works on velmoran.example');
  expect(asked).toEqual([]);
  // Later imports must not get the modules that were loaded inside another program.
  vi.resetModules();
});

test('the public catalogue gets three tries', async () => {
  vi.useFakeTimers();
  let tries = 0;
  catalogue = () => (++tries < 3 ? new Response('', { status: 500 }) : Response.json({ results: [sound] }));
  const third = openverseSearch('sound', '');
  // The waits before the second and the third try.
  await vi.advanceTimersByTimeAsync(600 + 1200);
  expect(await third).toHaveLength(1);
  catalogue = () => new Response('no JSON');
  // The expectation is attached before the clock moves; otherwise the rejection would come while
  // nobody handles it.
  const never = expect(openverseSearch('photo', 'sea')).rejects.toMatchObject({ code: 'network' });
  await vi.advanceTimersByTimeAsync(3600);
  await never;
  // Three tries for each of the two searches.
  expect(asked).toHaveLength(6);
  // A site with a folder of sounds has answered, if only that none fits.
  const none = stockSearch('freesound', 'sound', 'a rare word');
  // Again more than the 1800 ms that three failing tries take. The catalogue's network failure
  // then becomes an empty list, because the site did answer.
  await vi.advanceTimersByTimeAsync(3600);
  expect(await none).toEqual([]);
});

test('nobody asks a busy catalogue, and who waits reads when it goes on', async () => {
  // The clock is fixed because the texts tell seconds left and a time of day.
  vi.useFakeTimers({ now: new Date('2027-03-01T12:00:00') });
  const photo = { id: 'p', url: 'https://live.staticflickr.com/p.jpg' };
  // Without an argument the refusal has no `Retry-After`, and the text then speaks of 60 seconds.
  const refuse = (retryAfter?: string) => () =>
    new Response('', { status: 429, headers: retryAfter ? { 'Retry-After': retryAfter } : {} });
  const code = (search: Promise<unknown>) => search.catch((error: unknown) => stockFailureText(error));
  // Counts only what went to the catalogue.
  const searches = () => asked.filter(({ host }) => host !== location.host).length;

  catalogue = refuse();
  // Nobody would know why it takes so long.
  expect(await code(openverseSearch('photo', 'boat'))).toBe(
    'The free photo catalogue is busy. It goes on in 60 s.',
  );
  const told = new Set<string>();
  const waiting = openverseSearch('photo', 'boat', 1, '', { onWait: (text) => told.add(text) });
  // Other spaces, capitals and a square shape still give the address of the search above, so both
  // must end with one request.
  const same = openverseSearch('photo', ' Boat ', 1, 'square', { onWait: () => {} });
  const stop = new AbortController();
  const stopped = openverseSearch('photo', 'bridge', 1, '', { signal: stop.signal, onWait: () => {} });
  // Attached before the clock moves, so that the cancelling is handled when it comes.
  const ended = expect(stopped).rejects.toMatchObject({ code: 'cancel' });
  stop.abort();
  await vi.advanceTimersByTimeAsync(50_000);
  await ended;
  // Still the refused request alone: nobody has asked during these 50 seconds.
  expect(searches()).toBe(1);
  catalogue = () => Response.json({ results: [photo] });
  // This completes the 60 seconds.
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await waiting, await same]).toMatchObject([[{ id: 'ovp' }], [{ id: 'ovp' }]]);
  // The refused request and one more, shared by both who waited. The search for a bridge was
  // stopped and never sent.
  expect(searches()).toBe(2);
  // The first 37 characters are “The free photo catalogue is busy. It ”. The set drops repeated
  // texts, so this shows that the countdown moves in steps of ten.
  expect([...told].map((text) => text.slice(37))).toEqual(
    [60, 50, 40, 30, 20, 10].map((s) => `goes on in ${s} s.`),
  );

  // The day's searches are used up: nobody waits for that.
  catalogue = refuse('7200');
  const dayOver = code(openverseSearch('photo', 'river', 1, '', { onWait: () => {} }));
  // It is 12:01 by now, and 7200 seconds later it is 2:01 in the afternoon. The search fails at
  // once although it has an `onWait`.
  expect(await dayOver).toMatch(/^The free photo catalogue is busy. It goes on at 2:01/);
  await code(openverseSearch('sound', 'river'));
  // Only the search for a photo of a river was added; the one for its sound failed without a
  // request.
  expect(searches()).toBe(3);
});

// 200000 seconds are more than two days. In the second case the wait is short, but nothing can be
// written to the settings.
test.each([
  ['for longer than a day', '200000', false],
  ['while settings are full', '60', true],
])('a catalogue that refuses %s is asked once', async (_, retryAfter, isFull) => {
  // Handed out for every key, as settings in which no refusal has been noted yet.
  let kept = JSON.stringify({ until: 0, refusals: 0, sent: [] });
  const setItem = (_key: string, value: string) => {
    if (isFull) throw new Error('quota');
    kept = value;
  };
  vi.stubGlobal('localStorage', { getItem: () => kept, setItem });
  vi.resetModules();
  const page = await import('./index');
  const refusal = { status: 429, headers: { 'Retry-After': retryAfter } };
  // Whoever went on asking would do so for ever.
  catalogue = () => (asked.length > 5 ? Response.json({ results: [] }) : new Response('', refusal));
  // `BUSY` is taken from the same fresh modules as the search.
  await expect(page.openverseSearch('photo', 'harbour')).rejects.toMatchObject({ code: page.BUSY });
  expect(asked).toHaveLength(1);
  vi.resetModules();
});

test('cards have the few searches that people leave over', async () => {
  // A day later than the refusal above, which these same modules were told and which has run out
  // by now.
  vi.useFakeTimers({ now: new Date('2027-03-02T12:00:00') });
  const look = (q: string) =>
    openverseSearch('photo', q, 1, '', { spare: 'card' }).then(
      () => true,
      () => false,
    );
  const lookAt = async (words: string) => {
    const answers: boolean[] = [];
    // One after another, because how many are let through depends on those that went before.
    for (const word of words.split(' ')) answers.push(await look(word));
    return answers.filter(Boolean).length;
  };
  await openverseSearch('photo', 'hill');
  // The hill was found just before and needs no new request, so three of the other five words got
  // one.
  expect(await lookAt('hill lake dune moon star tree')).toBe(4);
  // A search by a person still goes through right after cards were turned away.
  expect(await openverseSearch('photo', 'tree')).toEqual([]);
  await vi.advanceTimersByTimeAsync(60_000);
  // After a minute there is room for cards again.
  expect(await lookAt('star cloud')).toBe(2);
});

test('what was found is kept for weeks', async () => {
  const stored = new Map<string, Map<string, Response>>();
  vi.stubGlobal('caches', {
    keys: async () => [...stored.keys()],
    delete: async (name: string) => stored.delete(name),
    open: async (name: string) => {
      const place = stored.get(name) ?? new Map<string, Response>();
      stored.set(name, place);
      return {
        // A response's body can be read only once, so each reader gets a copy.
        match: async (address: string) => place.get(address)?.clone(),
        put: async (address: string, answer: Response) => void place.set(address, answer),
      };
    },
  });
  vi.useFakeTimers({ now: new Date('2027-04-01T12:00:00') });
  catalogue = () => Response.json({ results: [{ id: 'w', url: 'https://live.staticflickr.com/w.jpg' }] });
  /** How many requests it takes after the page was loaded anew. */
  const requests = async () => {
    // Empties the answers held in memory, so that only the store can spare a request.
    vi.resetModules();
    asked = [];
    const page = await import('./index');
    expect(await page.openverseSearch('photo', 'windmill')).toMatchObject([{ id: 'ovw' }]);
    return asked.length;
  };
  // The calls run in order: the first asks and keeps the answer, the second finds it.
  expect([await requests(), await requests()]).toEqual([1, 0]);
  // 19 days on, a new period of 21 days has begun. The answer now lies in the place of the period
  // before, which is still looked at.
  vi.setSystemTime(new Date('2027-04-20T12:00:00'));
  expect(await requests()).toBe(0);
  vi.setSystemTime(new Date('2027-07-01T12:00:00'));
  // More than two periods have passed, so the old places are deleted and the catalogue is asked
  // again.
  expect(await requests()).toBe(1);
  // The current place and the one before it; both are opened even when nothing is in them.
  expect(stored.size).toBe(2);
  vi.resetModules();
});

test('a download tells how far it is, and has a name that every system takes', async () => {
  const bytes = new Uint8Array(1000);
  const answer = (headers: Record<string, string>) => () => new Response(bytes, { headers });
  // In turn: the ending comes from the path, whatever the query, in small letters; without one,
  // the type decides; an ending that isn't listed counts as none; and with neither, it is mp3. An
  // empty title becomes “Media”.
  const cases: [title: string, file: string, type: string, name: string][] = [
    ['Sunset: beach / sea?', 'https://a.example/x.MOV?d=1', 'video/quicktime', 'Sunset beach sea.mov'],
    ['', 'https://a.example/x', 'video/webm; codecs=vp9', 'Media.mp4'],
    ['A', 'https://a.example/x.bin', 'image/heic', 'A.jpg'],
    ['A', 'https://a.example/x', '', 'A.mp3'],
  ];
  for (const [title, file, type, name] of cases) {
    site = answer(type ? { 'content-type': type } : {});
    const given = await stockFile({ title, file });
    expect([given.name, given.type, given.size]).toEqual([name, type.split(';')[0], 1000]);
  }
  const steps: number[] = [];
  const item = { title: 'A', file: 'https://a.example/a b.mp3?c&d' };
  await stockFile(item, (fraction) => steps.push(fraction));
  // Without a length, no fraction can be told, so nothing is reported.
  expect(steps).toEqual([]);
  site = answer({ 'content-length': '1000' });
  await stockFile(item, (fraction) => steps.push(fraction));
  expect(steps.at(-1)).toBe(1);
  // The space, “?” and “&” in the file's address must arrive as part of the one parameter.
  expect(asked.at(-1)?.searchParams.get('u')).toBe(item.file);
});

test('the site’s songs are filtered and sorted, and say what to write under a work', async () => {
  const song = { d: 60, g: 16, m: 'Bright, Driving', b: 120, i: 'piano', x: 'For a walk', u: '2026-01-02' };
  // The list is remembered once it has come. Failing first shows that a failure isn't, or every
  // case below would fail.
  site = () => new Response('', { status: 500 });
  await expect(licensedMusicList()).rejects.toMatchObject({ code: 'network' });
  // The third song has a genre number without a name and no date: it has no genre to be found by,
  // and sorts last among the newest.
  site = () =>
    Response.json({
      items: [
        { ...song, id: 1, t: 'Sunny', f: 'https://music.example/1.mp3' },
        { ...song, id: 2, t: 'Rainy', f: 'https://music.example/2.mp3', m: 'Calming', d: 30, u: '2026-03-01' },
        { ...song, id: 3, t: 'Stormy', f: 'https://music.example/3.mp3', g: 99, d: 90, u: null },
      ],
    });
  const cases: [given: Parameters<typeof searchLicensedMusic>, titles: string[]][] = [
    [[''], ['Sunny', 'Rainy', 'Stormy']],
    [['PIANO pop'], ['Sunny', 'Rainy']],
    [
      ['', 'Driving'],
      ['Sunny', 'Stormy'],
    ],
    [
      ['walk', '', 'Pop', 'short'],
      ['Rainy', 'Sunny'],
    ],
    [
      ['', '', '', 'long'],
      ['Stormy', 'Sunny', 'Rainy'],
    ],
    [
      ['', '', '', 'new'],
      ['Rainy', 'Sunny', 'Stormy'],
    ],
  ];
  for (const [given, titles] of cases) {
    // The request is part of both sides, so a failing case shows which one it was.
    expect([given, (await searchLicensedMusic(...given)).map(({ title }) => title)]).toEqual([given, titles]);
  }
  // The failed request and a single good one, which served all the cases.
  expect(asked).toHaveLength(2);
  expect((await licensedMusicList())[0]?.credit).toBe(
    '“Sunny” by Velmoran (velmoran.example), licensed under Creative Commons: By Attribution 4.0',
  );
});

test('free music names its maker where the licence asks for it', async () => {
  const track = {
    title: 'Walk_on.mp3',
    creator: 'Ann',
    duration: 90_000,
    license: 'by',
    license_version: '3.0',
  };
  // The third track is dropped for its host. The second needs no credit because of its licence,
  // and takes the first of its genres.
  catalogue = () =>
    Response.json({
      results: [
        {
          ...track,
          id: 1,
          url: 'https://prod.jamendo.com/1',
          source: 'jamendo',
          foreign_landing_url: 'https://j.example/1',
        },
        { ...track, id: 2, url: 'https://cdn.freesound.org/2', license: 'cc0', genres: ['pop', 'rock'] },
        { ...track, id: 3, url: 'https://elsewhere.example/3' },
      ],
    });
  expect(await openverseMusicSearch('walk')).toMatchObject([
    {
      src: 'Jamendo',
      title: 'Walk_on.mp3',
      lic: 'CC BY 3.0',
      credit: '“Walk_on.mp3” by Ann (https://j.example/1), licensed under CC BY 3.0',
    },
    { src: 'Openverse', genre: 'pop', lic: 'CC0', credit: '' },
  ]);
  catalogue = () => new Response('', { status: 500 });
  // A new word, as the answer for “walk” is remembered. The timers are real here, so the two waits
  // take 1.8 seconds.
  expect(await openverseMusicSearch('run')).toEqual([]);
  asked = [];
  expect([await openverseMusicSearch(''), asked]).toEqual([[], []]);
});
