// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { type MediaRecord, nextItemId, normItem, VX } from '../../core';
import { useEmptyProject } from '../../core/test-kit';
import { silentStart } from './check/listen';
import { captionRow, hookRow, scoreOf, soundRows, verdictOf } from './check/rows';
import { driveLinks, linkMedia, noteOf } from './drive/links';
import { readComments } from './review/comments';
import { chunksOf } from './tiktok/account';
import { emptyPost, postInfo, whatIsMissing } from './tiktok/form';
import { lastsFor, YT_TOKEN, ytChannel } from './youtube/account';
import { isShort, tagsOf } from './youtube/post';

// Most functions tested here read the project from the shared `VX` and take no argument for it, so
// the tests write straight into its fields.
useEmptyProject();

beforeEach(() => {
  VX.aspect = '9:16';
});

test('how long a video says nothing: up to its own quieter parts, and all of it when it is silent', () => {
  // One level stands for 0.02 seconds: 60 quiet ones make the 1.2 seconds expected below, and 50
  // make 1.
  const levels = (quiet: number, loud: number) => [...Array(quiet).fill(-80), ...Array(loud).fill(-20)];
  expect(silentStart(levels(60, 200))).toBeCloseTo(1.2);
  expect(silentStart(levels(0, 10))).toBe(0);
  expect(silentStart(levels(50, 0))).toBe(1);
});

// The columns are loudness, peak, the states of all rows in order, and words from the first row's
// detail. Only the second mix, with its peak at -0.1, gets two rows. Minus infinity is the
// loudness of a mix without any sound.
test.each([
  [-20, -3, ['warn'], 'quieter'],
  [-9, -0.1, ['warn', 'warn'], 'squashed'],
  [-12, -3, ['ok'], 'right for TikTok'],
  [Number.NEGATIVE_INFINITY, -240, ['warn'], 'silent'],
])('a mix of %d LUFS', (loudness, peak, states, told) => {
  const rows = soundRows('tiktok', { loudness, peak, silentStart: 0 });
  expect(rows.map(({ st }) => st)).toEqual(states);
  expect(rows[0]?.detail).toContain(told);
});

test('captions that flash by or are small are told apart, and one press makes them larger', () => {
  // Each caption lasts one second and has the small size, so only the length of its text differs
  // between the calls.
  const add = (text: string) =>
    VX.texts.push(
      normItem({ id: nextItemId(), text, start: 0, dur: 1, cap: true, size: 's' } as never, 'text'),
    );
  // Without captions there is no row at all, which is not the same as a row that says "ok".
  expect(captionRow()).toBeNull();
  add('Short enough');
  add('Fine as well');
  const small = captionRow();
  expect(small?.detail).toContain('small for a phone');
  // The fix changes the captions in `VX.texts` themselves, so asking again must give "ok".
  small?.fix?.action();
  expect(captionRow()?.st).toBe('ok');
  // This text has 53 characters for its second, the two before only 12 each. It is small as well,
  // yet the row has to mention the flashing, and to count just this one.
  add('This one has far too many letters for a single second');
  expect(captionRow()?.detail).toContain('1 caption flashes by');
});

describe('a slow start', () => {
  const film = { id: 1, name: 'film', kind: 'video', duration: 20, hasAudio: true } as MediaRecord;
  const photo = { id: 2, name: 'photo', kind: 'image', duration: 0 } as MediaRecord;
  const song = { id: 3, name: 'song', kind: 'audio', duration: 30, hasAudio: true } as MediaRecord;
  // The cut stops 0.1 seconds before the first sound, so 1.5 silent seconds take away 1.4.
  const [silent, rest] = [1.5, 1.4];

  // After the name come the media on the main track, whether there is music, whether there is a
  // title, and the new `in` of film and song. A 0 means that this track stays as it was; `null`
  // means that no cut is offered.
  test.each([
    ['of a film is cut', [film], false, false, { film: rest, song: 0 }],
    ['of a film and its music is cut from both', [film], true, false, { film: rest, song: rest }],
    ['of music under photos is cut from the music', [photo], true, false, { film: 0, song: rest }],
    ['of music under a title is cut from the music', [film], true, true, { film: 0, song: rest }],
    ['is none where a title or a photo is to be seen', [photo], false, true, null],
  ])('%s', (_, [shown], hasSong, hasTitle, cut) => {
    // Clips refer to media by id: `mediaId: 3` in the music below finds the song through this map.
    VX.media = new Map([film, photo, song].map((media) => [media.id, media]));
    VX.v1 = [0, 1].map(() => normItem({ id: nextItemId(), mediaId: shown!.id, in: 0, out: 5 }, 'v1'));
    const music = { id: nextItemId(), mediaId: 3, start: 0, in: 0, out: 10 };
    VX.audio = hasSong ? [normItem(music, 'audio')] : [];
    const title = { id: nextItemId(), text: 'Summer', start: 0, dur: 3 };
    VX.texts = hasTitle ? [normItem(title, 'text')] : [];
    const { fix, detail } = hookRow(silent);
    // The detail opens with "Nothing" exactly in the cases that expect a cut.
    expect(detail.startsWith('Nothing')).toBe(cut !== null);
    if (!cut) return;
    fix?.action();
    // The film loses its start and keeps its end: from 0–5 it becomes 1.4–5, which is 3.6 seconds.
    expect(VX.v1[0]).toMatchObject({ mediaId: shown!.id, in: cut.film, out: 5 });
    // Music is shifted within its source instead: 0–10 becomes 1.4–11.4, so it still starts at 0
    // and lasts 10 seconds.
    if (hasSong) expect(VX.audio).toMatchObject([{ start: 0, in: cut.song, out: 10 + cut.song }]);
    // The title keeps its place and length whatever is cut beneath it.
    if (hasTitle) expect(VX.texts).toMatchObject([{ start: 0, dur: 3 }]);
  });
});

test('the score', () => {
  const rows = (...states: ('ok' | 'warn' | 'bad')[]) => states.map((st) => ({ st, title: '', detail: '' }));
  expect(scoreOf(rows('warn', 'warn', 'ok', 'ok'))).toBe(75);
  // 85 and 60 are the lowest scores that still earn their verdict.
  expect([85, 84, 60, 59].map(verdictOf)).toEqual([
    'Ready to post',
    'Almost there',
    'Almost there',
    'Worth fixing first',
  ]);
});

test('hostile and damaged comments don’t hide the others', () => {
  const good = { t: 1.5, name: 'Ann', text: 'Nice', done: false };
  // In turn: a time below zero, a time that is no number, no comment at all, a good one, and a
  // text that is an object. Each bad one becomes null by itself and is filtered out.
  const comments = [{ t: -1, text: 'x' }, { t: 'now', text: 'x' }, null, good, { t: 2, text: { html: 'x' } }];
  expect(readComments({ comments })).toEqual([good]);
  // A wrong `name` or `done` costs only that field, which falls back to '' or false. `t` and
  // `text` have no such fallback.
  expect(readComments({ comments: [{ t: 0, text: 'a', name: 7, done: 'yes' }] })).toEqual([
    { t: 0, name: '', text: 'a', done: false },
  ]);
  // An answer of the wrong shape gives null, not an empty list, which would mean that nobody has
  // commented.
  expect(readComments('offline')).toBeNull();
});

// The list holds the borders of the parts, from 0 to the size. The last part takes in the
// remainder: 25 million bytes go as 10 and 15 million, not as 10, 10 and 5.
test.each([
  [6_000_000, [0, 6_000_000]],
  [15_000_000, [0, 15_000_000]],
  [25_000_000, [0, 10_000_000, 25_000_000]],
])('TikTok takes %d bytes in these parts', (size, parts) => {
  expect(chunksOf(size)).toEqual(parts);
});

test('a post to TikTok can be sent once the user has chosen what TikTok asks for', () => {
  const post = emptyPost('Hello');
  const missing = (more: Partial<typeof post>, tooLong = false) => whatIsMissing({ ...post, ...more }, tooLong);
  expect(missing({})).toBe('Choose who can see this video.');
  // A draft needs no choice of who can see it, but the limit on length still holds.
  expect(missing({ draft: true })).toBe('');
  expect(missing({ draft: true }, true)).toBe('This video is too long for TikTok.');
  expect(missing({ privacy: 'SELF_ONLY', promotes: true })).toBe('Pick what you are promoting.');
  expect(missing({ privacy: 'SELF_ONLY', promotes: true, own: true })).toBe('');
  // TikTok's fields say what is disabled, so they are the reverse of the form: `duet: true` gives
  // `disable_duet: false`, and comments that weren't allowed give true.
  expect(postInfo({ ...post, duet: true, own: true, paid: true })).toMatchObject({
    disable_comment: true,
    disable_duet: false,
    // Without the switch above them, the two kinds don't count.
    brand_content_toggle: false,
    brand_organic_toggle: false,
  });
});

test('YouTube’s tags and Shorts', () => {
  // Forty-two tags remain once the empty ones are dropped, and 30 are kept. The repeated "c" isn't
  // merged, or only three would be left.
  expect(tagsOf(` a, ,b,${'c,'.repeat(40)}`)).toHaveLength(30);
  // 500 letters in all: a tag with a space is counted with quotes around it.
  const long = 'x'.repeat(99);
  // Four tags of 99 letters, one of 100 and four commas make exactly 500, so all five stay.
  expect(tagsOf(`${`${long},`.repeat(4)}${'y'.repeat(100)}`)).toHaveLength(5);
  // The last tag has 99 letters with its spaces and 101 with quotes: 396 + 101 + 4 is 501, one too
  // many, so it is dropped.
  expect(tagsOf(`${`${long},`.repeat(4)}${'y '.repeat(49)}y`)).toHaveLength(4);
  expect(tagsOf('I <3 you')).toEqual(['I ‹3 you']);
  // `isShort` takes no argument; this one title gives the project its length.
  const show = (dur: number) => {
    VX.texts = [normItem({ id: nextItemId(), text: 'x', start: 0, dur } as never, 'text')];
    return isShort();
  };
  expect([150, 200].map(show)).toEqual([true, false]);
});

test('what an older version has sent to Drive isn’t sent again', () => {
  // The older way of storing the links has a key of its own. Adding a link must carry these
  // entries over, not begin an empty list.
  localStorage.setItem('velmoran.gd.media', JSON.stringify({ 'sea.mp4|9|1': 'old' }));
  linkMedia('sky.mp4|9|1', 'new');
  expect(driveLinks()).toEqual({ media: { 'sea.mp4|9|1': 'old', 'sky.mp4|9|1': 'new' }, projects: {} });
});

test('Drive takes the notes on files with long names in any alphabet', () => {
  expect(noteOf('sea.mp4|9|1')).toBe('sea.mp4|9|1');
  // The limit counts bytes, not letters: each of these characters takes three in UTF-8, so 36 of
  // them are 108 bytes. The cut falls between whole characters.
  expect(noteOf(`${'海'.repeat(60)}.mp4|9|1`)).toBe('海'.repeat(36));
});

test('a token that Google has taken back is asked for anew', async () => {
  // The token has an hour left by its own date, so only the 401 below can show that it is no
  // longer valid.
  Object.assign(YT_TOKEN, { token: 'revoked', exp: Date.now() + 3_600_000 });
  vi.stubGlobal('fetch', async () => new Response('{}', { status: 401 }));
  expect(await ytChannel()).toBeNull();
  // The refusal must also have discarded the stored token, or it would still count as lasting.
  expect(lastsFor(60)).toBe(false);
  vi.unstubAllGlobals();
});
