/*
 * Checks templates from the catalogue to the finished main track, and on their way through links
 * and storage. Most tests lay stub media into a template's slots and compare the clips' times with
 * numbers worked out by hand. Others turn a project into a template, or send one through tplEncode
 * and tplDecode and expect the same template, a cleaned one or a refusal. The stubs hold no real
 * film, so only their kind and duration count. One test puts a Map in the place of localStorage.
 */
import { expect, test, vi } from 'vitest';
import { MUSIC } from '../../library';
import { emptyDocument, type MediaRecord, mainTrackEnd, normItem, VX, v1Starts } from '../../video/core';
import { STARTER_TPL, TP_ALL, videoTemplateCategories } from './catalogue';
import { findTemplates } from './catalogue/find';
import { tplTextCopy, vTemplateFromProject } from './from-project';
import { tplDecode, tplEncode, tplSummary } from './links';
import { mainTrack, onTheirClips } from './main-track';
import type { VideoTemplate } from './record';
import { forgetTemplate, keepTemplate, tplSavedList } from './saved';

/**
 * In seconds, at 30 frames a second. Sums of fractional durations may be off by less than this.
 */
const FRAME = 1 / 30;

/**
 * The file is empty and the url blank: whatever is tested with such a record may read its fields
 * but can't open it.
 */
const media = (id: number, kind: MediaRecord['kind'], duration: number): MediaRecord => ({
  id,
  kind,
  duration,
  file: new File([], `${id}`),
  url: '',
  name: `${id}`,
  width: 1920,
  height: 1080,
  hasAudio: kind !== 'image',
});

const film = media(1, 'video', 20);
const photo = media(2, 'image', 36_000);
const longFilm = media(3, 'video', 600);

/**
 * A document of its own for each call, with the given files laid into the slots. The media map has
 * to hold the same records that the clips refer to by id.
 */
const madeOf = (template: VideoTemplate, files: readonly MediaRecord[]) => ({
  ...emptyDocument(),
  media: new Map(files.map((file) => [file.id, file])),
  v1: mainTrack(template, files),
});

/**
 * Each start is the sum of all slots before it: slots of 2, 3 and 4 s start at 0, 2 and 5.
 * Transitions aren't taken off here, so mainTrack has to make up for their overlap.
 */
const startsOf = ({ slots }: VideoTemplate) =>
  slots.map((_, k) => slots.slice(0, k).reduce((sum, { dur }) => sum + dur, 0));

test('in every template each clip starts with its slot, and the pictures last as long as the texts', () => {
  const all = TP_ALL();
  // A lower bound of 1295, so that added templates don't break the test but a lost group does.
  expect(all.length).toBeGreaterThanOrEqual(14 + 14 + 1267);
  // A repeated id would make the set smaller than the list. The tests below also look templates up
  // by id.
  expect(new Set(all.map(({ id }) => id)).size).toBe(all.length);
  for (const template of all) {
    const made = madeOf(template, [longFilm, photo]);
    // The absolute difference catches clips that come too early as well as those that come too
    // late.
    const late = v1Starts(made).map((start, k) => Math.abs(start - startsOf(template)[k]!));
    expect(Math.max(...late), template.id).toBeLessThan(FRAME);
    const ends = template.texts.map(({ start, dur }) => start + dur);
    // Texts may end before the pictures, but not a frame or more after them, where they would
    // stand over nothing.
    expect(Math.max(0, ...ends), template.id).toBeLessThan(mainTrackEnd(made) + FRAME);
    // No music is fine; a key that the library doesn't have is not.
    expect(template.music == null || MUSIC.some(({ k }) => k === template.music), template.id).toBe(true);
  }
});

test('a file comes again with what follows, and begins anew when it is used up', () => {
  const template = TP_ALL().find(({ id }) => id === 's-day')!;
  // The last part runs from 16.8 to 19.2 s, so the film is just long enough and never has to begin
  // anew.
  const { v1 } = madeOf(template, [film]);
  // Eight slots of 2.4 s in a film of 20 s.
  expect(v1.map((clip) => Number(clip.in.toFixed(2)))).toEqual([0, 2.4, 4.8, 7.2, 9.6, 12, 14.4, 16.8]);
  // The first slot uses up 0 to 15 s. The 5 s left are too few for a slot of 10 s, so the second
  // clip takes its part from the whole film again: from 3 to 13 s, which leaves 3 s before it and
  // 7 s after it.
  const [first, second] = madeOf({ ...template, slots: [{ dur: 15 }, { dur: 10 }] }, [film]).v1;
  expect([first!.in, second!.in, second!.out]).toEqual([0, 3, 13]);
});

test('photos in slowed slots last as long as the slot', () => {
  const squad = TP_ALL().find(({ id }) => id === 'tr-slowmo')!;
  // Three seconds of film at half speed last 3 / 0.5 = 6 s. A photo in the same slot has to reach
  // the same 6 s, though it has no motion to slow down.
  expect(mainTrackEnd(madeOf(squad, [photo]))).toBe(6);
  expect(madeOf(squad, [longFilm]).v1[0]).toMatchObject({ in: 0, out: 3, speed: 0.5 });
});

// Here texts holds the expected start and end of each text, not its start and duration. In the
// second case the blink lasts only 1.5 s, so the second text moves forward to 1.5 s and ends 3 s
// later, at 4.5 s.
test.each([
  // The film of 20 s ends long before the slot, and so does its label.
  { id: 's-pod', files: [film], texts: [[0, 20]] },
  // A blink can't fill a slot of 3 s: the last word comes with the last clip all the same.
  {
    id: 's-ba',
    files: [media(4, 'video', 0.6), longFilm],
    texts: [
      [0, 1.5],
      [1.5, 4.5],
    ],
  },
])('texts of $id stay on clips that are too short', ({ id, files, texts }) => {
  const template = TP_ALL().find((one) => one.id === id)!;
  const made = madeOf(template, files);
  const times = onTheirClips(template, made.v1).map(({ start, dur }) => [start, start + dur]);
  expect(times.map((pair) => pair.map((t) => Number(t.toFixed(2))))).toEqual(texts);
  // The times above are rounded to hundredths; this compares the last end with the track itself,
  // more closely.
  expect(times.at(-1)![1]).toBeCloseTo(mainTrackEnd(made), 5);
});

test('templates are found by category, shape and words', () => {
  const all = TP_ALL();
  // Empty words and an empty shape narrow nothing down, and neither does the category "All".
  const found = (category: string, words: string, shape = '') => findTemplates(all, { category, words, shape });
  // As sets, so neither the order of the categories nor the repeated ones of the templates matter.
  expect(new Set(videoTemplateCategories())).toEqual(new Set(['All', ...all.map(({ cat }) => cat)]));
  expect(new Set(found('Trending', '').map(({ cat }) => cat))).toEqual(new Set(['Trending']));
  // This also fails when nothing is found, since the set would then be empty.
  expect(new Set(found('All', '', '1:1').map(({ aspect }) => aspect))).toEqual(new Set(['1:1']));
  expect(found('All', 'ROAD trip').every(({ name }) => name === 'Road trip')).toBe(true);
  expect(found('Pets', 'zebra')).toEqual([]);
  // Typed with a straight apostrophe, found with a curly one.
  expect(found('All', "father's day").map(({ name }) => name)).toEqual(Array(7).fill('Father’s Day'));
  // One word fits the style and the other the subject. A template named after the beach has to
  // come first; others that merely have to do with it follow.
  const beaches = found('All', 'clean beach').map(({ name, style }) => `${name}, ${style}`);
  expect(beaches[0]).toBe('Beach day, Clean');
  expect(beaches).toContain('Best friends, Clean');
  for (const words of ['café', 'restaurant', 'menu']) expect(found('All', words).length).toBeGreaterThan(50);
  expect(found('All', 'weekend away').map(({ style }) => style)).toHaveLength(7);
});

test('a video becomes a template that fits into a link', async () => {
  const text = { id: 5, text: 'Hello “you”', start: 1, dur: 2, lane: 3, kf: { x: [{ t: 0, v: 1 }] } };
  // The intro, the lane, the keyframes, the user's own colour table and the captions belong to
  // this video alone. The clips without a brand, the plain text and the music are what the
  // template is made from.
  const project = {
    ...emptyDocument(),
    aspect: '4:5' as const,
    media: new Map([[9, { ...media(9, 'audio', 60), name: 'Lo-fi study' }]]),
    v1: [
      normItem({ id: 1, mediaId: 1, in: 0, out: 2, brand: 'intro' }, 'v1'),
      normItem({ id: 2, mediaId: 1, in: 0, out: 3.333, speed: 2, tr: { type: 'cross', dur: 0.8 } }, 'v1'),
      normItem({ id: 3, mediaId: 1, in: 0, out: 4, fx: { lut: 'mine' } }, 'v1'),
    ],
    texts: [
      normItem(text, 'text'),
      normItem(
        { id: 6, text: 'Said', start: 0, dur: 1, cap: true, hl: '#ffd23f', words: [{ w: 'Said', s: 0, e: 1 }] },
        'text',
      ),
      normItem({ id: 7, text: 'Gesagt', start: 0, dur: 1, cap: true, lang2: 'de' }, 'text'),
    ],
    audio: [normItem({ id: 8, mediaId: 9, start: 0, in: 0, out: 5, volume: 0.4 }, 'audio')],
  };
  const template = { ...vTemplateFromProject('Mine', project), id: 't1' };
  // The caption with timed words gives "words", and the audio clip gives both the piece, by way of
  // its media's name, and the volume.
  expect(template).toMatchObject({ v: 1, aspect: '4:5', caps: 'words', music: 'lofi', musicVol: 0.4 });
  // The intro makes no slot. The next clip lasts 3.333 / 2 = 1.67 s on the timeline, rounded to
  // hundredths, and keeps its transition.
  expect(template.slots.map(({ dur, tr }) => [dur, tr?.type])).toEqual([
    [1.67, 'cross'],
    [4, undefined],
  ]);
  // A list of one: both captions are gone, and the text that stays has lost its lane.
  expect(template.texts).toEqual([expect.not.objectContaining({ lane: 3 })]);
  // The transition overlaps the two slots: 1.67 + 4 - 0.8 = 4.87 s, shown in whole seconds as
  // 0:04.
  expect(tplSummary(template)).toBe('4:5 · 2 spots · 0:04 · captions · music');

  const code = await tplEncode(template);
  // Letters, digits, underscore and hyphen can stand in a link without being escaped.
  expect(code).toMatch(/^[\w-]+$/);
  expect(await tplDecode(code)).toEqual(template);
  // Its slots hold times that transitions have already pulled forward.
  expect(madeOf(template, [longFilm]).v1.map(({ in: from, out, speed }) => (out - from) / speed)).toEqual([
    1.67, 4,
  ]);
});

test('texts keep to their clips when intro and outro stay behind, in a talk of many clips', async () => {
  // Spreading an undefined brand adds no key, so plain clips have no brand at all.
  const clip = (id: number, out: number, brand?: 'intro' | 'outro') =>
    normItem({ id, mediaId: 1, in: 0, out, ...(brand && { brand }) }, 'v1');
  const texts = [
    [3, 2],
    [0, 170],
    [1, 2],
    [164, 2],
  ];
  // The intro takes 0 to 3 s, the talk 320 × 0.5 = 160 s up to 163 s, and the outro the rest up to
  // 167 s.
  const project = {
    ...emptyDocument(),
    v1: [
      clip(1, 3, 'intro'),
      ...Array.from({ length: 320 }, (_, i) => clip(2 + i, 0.5)),
      clip(999, 4, 'outro'),
    ],
    texts: texts.map(([start, dur], id) => normItem({ id, text: 'A', start, dur }, 'text')),
  };
  const template = { ...vTemplateFromProject('Talk', project), id: 't1' };
  expect(template.slots).toHaveLength(320);
  // Times now count from the end of the intro. The text at 3 s moves to 0; the one of 170 s is cut
  // to the 160 s of the talk; those at 1 s and at 164 s lie wholly under intro and outro and are
  // dropped.
  expect(template.texts.map(({ start, dur }) => [start, dur])).toEqual([
    [0, 2],
    [0, 160],
  ]);
  // The project is still being edited, so moving the texts must not change its own items.
  expect(project.texts[0]!.start).toBe(3);
  expect(await tplDecode(await tplEncode(template))).toEqual(template);
});

test('a change to the own templates leaves all others as they are stored', () => {
  const entries = new Map<string, string>();
  // Like the real storage, getItem gives null for a key that was never set.
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, value: string) => entries.set(key, value),
  });
  const named = (id: string): VideoTemplate => ({ id, name: id, slots: [{ dur: 1 }], texts: [] });
  // Reads what is really stored, including entries that tplSavedList doesn't show.
  const ids = () => JSON.parse(entries.get('velmoran.templates')!).map(({ id }: VideoTemplate) => id);
  // Of a later version, say.
  entries.set('velmoran.templates', JSON.stringify([{ id: 'unread', parts: 7 }]));
  keepTemplate(named('a'));
  keepTemplate(named('b'));
  // The newest comes first, and the entry that can't be read as a template isn't listed.
  expect(tplSavedList().map(({ id }) => id)).toEqual(['b', 'a']);
  const bringBack = forgetTemplate(named('a'));
  // Meanwhile, in another tab.
  keepTemplate(named('c'));
  expect(ids()).toEqual(['c', 'b', 'unread']);
  // Undoing adds the template to what is stored now. Writing back the list from before the removal
  // would lose "c". Its place isn't laid down, hence the sorting.
  bringBack();
  expect(ids().toSorted()).toEqual(['a', 'b', 'c', 'unread']);
  vi.unstubAllGlobals();
});

test('the catalogue’s own templates survive their way through a link', async () => {
  for (const template of STARTER_TPL) expect(await tplDecode(await tplEncode(template))).toEqual(template);
});

/**
 * Sound in itself, so that each case below has just the one fault it is named after.
 */
const SLOT = { dur: 2, fit: 'fill' };
test.each<[why: string, template: object]>([
  ['no slots', { name: 'A', slots: [] }],
  ['no template', { hello: 1 }],
  ['a slot without an end', { name: 'A', slots: [{ dur: 1e12 }] }],
  ['too many slots', { name: 'A', slots: Array(3001).fill(SLOT) }],
  ['more than a megabyte', { name: 'A', slots: [SLOT], texts: [], q: ' '.repeat(2 ** 20) }],
])('a link is refused for %s', async (_, template) => {
  // tplEncode is awaited before expect gets its promise, so it has to accept all of these; the
  // refusal must come from tplDecode.
  await expect(tplDecode(await tplEncode(template))).rejects.toThrow();
});

test('what is unsound in a link stays out of the video', async () => {
  // A refusal becomes null and fails the checks below: here the template must be read, with its
  // unsound values replaced or left out.
  const read = await tplDecode(
    await tplEncode({
      name: 'A',
      bg: 'url(https://example.org)',
      slots: [{ dur: 2, fit: 'round', speed: 1e9, fx: { lut: 'theirs', exposure: 'much' }, tr: 7 }],
      texts: [
        {
          text: 'Kept',
          start: 0,
          dur: 1,
          font: 'g:A"; src: url(x)',
          color: 'red;',
          size: 'xxl',
          id: 4,
          extra: 1,
        },
        { text: 'No time' },
      ],
    }),
  ).catch(() => null);
  expect(read).toMatchObject({
    name: 'A',
    slots: [{ dur: 2, fit: 'fill', speed: 1, fx: { lut: null, exposure: 0 } }],
  });
  // toMatchObject overlooks keys it wasn't given, so the missing background needs a check of its
  // own.
  expect(read).not.toHaveProperty('bg');
  // The whole list is compared: the text without times is gone, and the other keeps none of its
  // unsound or unknown fields.
  expect(read!.texts).toEqual([{ text: 'Kept', start: 0, dur: 1 }]);
});

test('copies of texts keep nothing of their video', () => {
  expect(tplTextCopy({ id: 1, lane: 2, text: 'A', upper: undefined, kf: {} } as never)).toEqual({ text: 'A' });
  // The documents above were all built apart, so the editor's own main track is still empty.
  expect(VX.v1).toEqual([]);
});
