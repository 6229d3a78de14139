/*
 * Tests how a short gets its material: scoring and searching clips, downloading one for each row,
 * timing and mixing the voice, and asking a language model for a list. Network, AI and speech are
 * reached through the shared object `outside`, whose functions are replaced by mocks, so each test
 * decides what comes back or fails. The expected values are worked out from the constants in the
 * code under test, so changing a weight or a limit there changes them too.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { StockItem } from '../../library';
import { AiRefusal, Failure } from '../../shell';
import { aiShortsList } from './ai-list';
import { findRowClips, tagScore } from './find-clips';
import { shortsFormat } from './formats';
import { getClips } from './get-clips';
import { findIdea } from './new-idea';
import { outside } from './outside';
import type { ShortsRow } from './rows-of-list';
import { renderVoiceover, voiceTiming } from './voiceover';

/**
 * A wide film of nine seconds, long enough for any row here. Its title is its id, which is what
 * gets scored when there are no tags. `more` is spread last, so it wins.
 */
const item = (id: string, more: Partial<StockItem> = {}): StockItem => ({
  ...{
    id,
    src: '',
    title: id,
    author: '',
    page: '',
    file: id,
    thumb: '',
    preview: '',
    w: 1920,
    h: 1080,
    dur: 9,
  },
  ...{ kind0: '', genre: '', moods: [], tags: [], bpm: 0, instr: '', desc: '', up: '', lic: '', credit: '' },
  ...more,
});

const format = (key: string) => shortsFormat(key)!;
const report = () => {};
const { signal } = new AbortController();

const asked = { search: vi.fn(outside.search), fetch: vi.fn(outside.fetch), ai: vi.fn(outside.ai) };
// The code under test looks its functions up on `outside` at each call, so assigning them there is
// enough. The reset keeps answers and call counts of one test out of the next.
beforeEach(() => {
  for (const mock of Object.values(asked)) mock.mockReset();
  Object.assign(outside, asked, { loadVoice: async () => {} });
});

// The position of the first matching tag gives the points, averaged over the words: "cat" and
// "dog" with only "cat" found make (1 + 0) / 2 = 0.5. Whole words have to match, so "catalogue"
// counts nothing, and without tags the title is used.
test.each([
  [['cat', 'grass'], ['cat'], 1],
  [['grass', 'two cats'], ['cat'], 0.8],
  [['a', 'b', 'c', 'd', 'box'], ['boxes'], 0.3],
  [['cat'], ['cat', 'dog'], 0.5],
  [['catalogue'], ['cat'], 0],
  [[], ['cat'], 1],
])('tags %j are about %j: %d', (tags, words, score) => {
  expect(tagScore({ tags, title: 'Cat' }, words)).toBe(score);
});

test('the clip that shows just that comes first, and films that are too short are left out', async () => {
  const found: Record<string, StockItem[]> = {
    'video red panda': [
      item('short', { tags: ['red panda'], dur: 2 }),
      item('late', { tags: ['zoo', 'red panda'] }),
    ],
    'photo red panda': [item('photo', { tags: ['red panda'] })],
    'video panda': [item('wide', { tags: ['panda'] }), item('high', { tags: ['panda'], h: 3000 })],
  };
  asked.search.mockImplementation(async (_, type, query) => found[`${type} ${query}`] ?? []);
  const ids = (await findRowClips(['red panda', 'panda'], 3, [], { signal })).map(({ id }) => id);
  // "photo" gets 1. "late" gets 0.8 for a second tag and 0.05 as a film, about 0.85. The second
  // query costs 0.25, so "high" has 1 + 0.05 + 0.05 - 0.25, also about 0.85, but was found later;
  // "wide" isn't upright and ends at 0.8.
  expect(ids).toEqual(['photo', 'late', 'high', 'wide']);
});

test('where the site has no films, the public catalogue is asked once; where nothing can be searched, that is told', async () => {
  asked.search.mockImplementation(async (_, type) => {
    if (type === 'video') throw new Failure('setup');
    return ['a', 'b', 'c'].map((id) => item(id));
  });
  expect(await findRowClips(['cat', 'cats', 'animal'], 3, [], { signal })).toHaveLength(3);
  // One film and one photo search. The three photos score 0, yet their number alone ends the
  // search, because films failed with "setup".
  expect(asked.search).toHaveBeenCalledTimes(2);
  asked.search.mockRejectedValue(new Failure('network'));
  await expect(findRowClips(['cat', 'cats'], 3, [], { signal })).rejects.toThrow('network');
  // Two more calls: when both searches of the first query fail, the second query isn't tried.
  expect(asked.search).toHaveBeenCalledTimes(4);
});

/**
 * `i` is the place of the chosen result in the row's list. Without ids the row has no stock, so
 * getClips calls `find` for it.
 */
const row = (name: string, ids?: string[], i = 0): ShortsRow => ({
  ...{ name, place: '' },
  ...(ids && { stock: { q: name, list: ids.map((id) => item(id)), i } }),
});
const namesOf = (files: readonly File[]) => files.map(({ name }) => name).join(' ');

test('each row gets its clip, else the next that was found, and none comes twice while there are others', async () => {
  asked.fetch.mockImplementation(async ({ id }) => {
    if (id === 'gone') throw new Failure('download');
    return new File([], id);
  });
  const own: ShortsRow = { ...row('own'), file: new File([], 'mine') };
  const find = vi.fn(async () => {});
  const rows = [row('one', ['gone', 'a', 'b', 'c']), own, row('nothing'), row('two', ['b'])];
  // "gone" fails, and "b" is passed over because the last row has chosen it, so the first row
  // takes "a". The row with nothing then gets "c", the only result not tried yet.
  expect(namesOf(await getClips(rows, find, report, signal))).toBe('a mine c b');
  expect(find).toHaveBeenCalledTimes(1);
  // With a single file to go round, it is repeated for the empty rows.
  expect(namesOf(await getClips([row('nothing'), own, row('nothing')], find, report, signal))).toBe(
    'mine mine mine',
  );
  await expect(getClips([row('nothing')], find, report, signal)).rejects.toThrow('noclips');
});

test('rows last as long as their words, and answers wait for their question', () => {
  const spoken = [
    { a: 1, b: 0.6 },
    { a: 0.1, b: 2 },
  ];
  // Each answer comes 2.95 seconds after its question's length (1 + 2.95 = 3.95), and the row ends
  // half a second after the answer is spoken: 3.95 + 0.6 + 0.5 = 5.05.
  expect(voiceTiming(format('guess'), spoken, 0)).toEqual({ du: [5.05, 5.55], rv: [3.95, 3.05] });
  const { du, rv } = voiceTiming(format('top5'), spoken, 1);
  expect([...du.map((seconds) => Number(seconds.toFixed(2))), ...rv]).toEqual([2.6, 4, 0, 0]);
});

test('a voice is as loud as it should be, and says each line in its row', async () => {
  const rate = 8000;
  // Speech of 0.05 seconds for each character, at a constant level, so that the first sample that
  // isn't zero marks where a line begins.
  outside.speak = async (text) => ({
    audio: new Float32Array(text.length * 400).fill(0.2),
    sampling_rate: rate,
  });
  const list = {
    title: 'Two',
    cta: '',
    items: [
      { name: 'Cats', place: 2 },
      { name: 'Dogs', place: 1 },
    ],
  };
  const { du, file } = await renderVoiceover(format('top5'), list, 'am_puck', 1, report, signal);
  // Skips the 44 bytes of the WAV header; the rest is read as 16-bit samples.
  const pcm = new Int16Array((await file.arrayBuffer()).slice(44));
  expect(pcm.length / rate).toBeCloseTo(du[0]! + du[1]! + 0.5, 2);
  const first = (from: number) => pcm.findIndex((sample, i) => i >= from * rate && sample !== 0) / rate;
  expect([first(0), first(du[0]!)].map((t, i) => t - [0, du[0]!][i]!)).toEqual([
    expect.closeTo(0.18, 1),
    expect.closeTo(0.18, 1),
  ]);
  // The peak in decibels below full scale. The spoken 0.2 would be about -14, so this shows that
  // the level was changed.
  expect(20 * Math.log10(Math.max(...pcm) / 32_768)).toBeCloseTo(-16, 0);
});

test('an answer that is no list is asked for once more; used-up AI is not', async () => {
  asked.ai
    .mockResolvedValueOnce('Sure! Here is nothing.')
    .mockResolvedValueOnce('{"title":"T","items":[{"name":"A","place":1},{"x":2}]}');
  // The entry without a name is dropped, the place becomes a string and the missing search an
  // empty one.
  expect((await aiShortsList(format('top5'), 5, 'x', [])).items).toEqual([
    { name: 'A', place: '1', search: '' },
  ]);
  asked.ai.mockClear().mockRejectedValue(new AiRefusal('budget'));
  await expect(aiShortsList(format('top5'), 5, 'x', [])).rejects.toMatchObject({ code: 'budget' });
  expect(asked.ai).toHaveBeenCalledTimes(1);
});

// The status matters as well as the code: "ai" gives a reason with 503 but none with 500.
test.each([
  ['budget', 429, 'No ideas about “quarks” right now (today’s free AI is used up), so here is another one.'],
  ['ai', 503, 'No ideas about “quarks” right now (the AI isn’t set up on this site), so here is another one.'],
  ['ai', 500, 'No ideas about “quarks” right now, so here is another one.'],
])('without an answer (%s, %d) there is a list even so', async (code, status, note) => {
  asked.ai.mockRejectedValue(new AiRefusal(code, '', { status }));
  const found = await findIdea(format('top5'), 5, 'quarks');
  expect(found.idea.items).toHaveLength(5);
  expect(found.note?.[0]).toBe(note);
});
