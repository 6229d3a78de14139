/*
 * Checks the way from a format to a filled template, its timed texts and sounds, its search
 * queries and its spoken script, as well as the editing of rows and the bank of ideas. A format
 * doubles as its own sample list, over which `list` lays the fields that a test changes. Timing
 * tests compare sums of row lengths with where clips and texts land; the others compare wording,
 * ranks and places with literal values. Media are hand-made records around empty files, so nothing
 * is decoded or played.
 */
import { expect, test } from 'vitest';
import { MUSIC, SFX } from '../../library';
import { emptyDocument, type MediaRecord, mainTrackEnd, v1Starts } from '../../video/core';
import { mainTrack } from '../templates/main-track';
import { pickIdeaFromBank, surpriseList } from './bank';
import type { ShortsItem } from './format';
import { SHORTS_FORMATS, SHORTS_GROUPS, shortsFormat } from './formats';
import { versusNames } from './kinds/versus';
import { layOutShort } from './layouts';
import type { ShortsList } from './list';
import { lookOf } from './looks';
import { clipQueries } from './queries';
import { chooseRank, growTo, listOf, removeRow, soundPlace, startState, takeIdea } from './rows-of-list';
import { fillShortsTemplate, isOpenShort, SHORTS_TEMPLATES, shortsTemplate } from './template';
import { readScript, voiceScript } from './voice-script';

/**
 * Clips may be off by less than one frame at 30 frames a second, about 0.033 seconds.
 */
const FRAME = 1 / 30;
const format = (key: string) => shortsFormat(key)!;
/**
 * Fields in `more` win over those of the format; whatever a test leaves out, such as the title,
 * comes from the format's sample.
 */
const list = (key: string, more: Partial<ShortsList> = {}): ShortsList => ({ ...format(key), ...more });

const film: MediaRecord = {
  ...{ id: 1, kind: 'video', duration: 600, file: new File([], 'a.mp4'), url: '', name: 'a' },
  ...{ width: 1080, height: 1920, hasAudio: false },
};
/**
 * Shorter than any row of the stretched pass below, which begins at 1.83 seconds, so a row can't
 * rely on its file being long enough.
 */
const blink: MediaRecord = { ...film, id: 2, duration: 0.8 };

test.each(SHORTS_FORMATS.map(({ k }) => k))(
  '%s: each clip starts with its row, and the pictures end with the texts',
  (key) => {
    const { items } = format(key);
    // As they are, and as a voice may need them.
    for (const du of [undefined, items.map((_, i) => 1.83 + 0.71 * i)]) {
      // The stretched rows last 1.83, 2.54, 3.25 seconds and so on. These aren't whole frames, so
      // rounding errors that add up from row to row would show.
      const filled = fillShortsTemplate(shortsTemplate(format(key), 'bold'), list(key, du ? { du } : {}));
      const files = [film, blink];
      const media = new Map(files.map((file) => [file.id, file]));
      const made = { ...emptyDocument(), media, v1: mainTrack(filled, files) };
      // A row starts where the rows before it end: lengths of 1.83, 2.54 and 3.25 give starts of
      // 0, 1.83 and 4.37.
      const starts = filled.slots.map((_, k) =>
        filled.slots.slice(0, k).reduce((sum, { dur }) => sum + dur, 0),
      );
      for (const [k, start] of v1Starts(made).entries())
        expect(Math.abs(start - starts[k]!)).toBeLessThan(FRAME);
      // The text that ends last decides, wherever it stands in the list; the pictures may stop
      // neither before nor after it by a frame.
      const end = Math.max(...filled.texts.map((text) => text.start + text.dur));
      expect(Math.abs(mainTrackEnd(made) - end)).toBeLessThan(FRAME);
      // `shortsText` stretches anything briefer to 0.3 seconds, and its rounding must not take
      // that away again.
      expect(Math.min(...filled.texts.map(({ dur }) => dur))).toBeGreaterThanOrEqual(0.3);
      // Comparing the unknown sounds with an empty list makes a failure show which keys are
      // missing from the library.
      expect(filled.sfx!.filter(({ k }) => !SFX.some((sound) => sound.k === k))).toEqual([]);
    }
    expect(MUSIC.some(({ k }) => k === format(key).music)).toBe(true);
  },
);

test('there is a template for each look of each format, still to be filled', () => {
  // A lower bound, so that new formats and looks can be added without touching this test.
  expect(SHORTS_TEMPLATES.length).toBeGreaterThanOrEqual(39);
  expect(SHORTS_TEMPLATES.every(isOpenShort)).toBe(true);
  const top5 = SHORTS_TEMPLATES.find(({ id }) => id === 'vv-top5-neon')!;
  // Rows of 2.6 seconds are above the limit of 2.2 under which they would zoom, so they flash.
  expect(top5.slots.map(({ dur, tr }) => [dur, tr?.type])).toEqual(Array(5).fill([2.6, 'flash']));
  expect(top5.prevList).toEqual(['1. Cookies', '2.', '3.', '4.', '5.']);
  // The heading "Top 5" is cut from the title, which leaves the subject to search clips by.
  expect(top5.q).toBe('snacks of all time');
  // The template has five slots. Rows six and seven have none of their own and take over the
  // settings of the first slot.
  const seven = fillShortsTemplate(top5, list('top5', { items: Array(7).fill({ name: 'A', place: 1 }) }));
  expect(seven.slots).toHaveLength(7);
  // Filling sets `sfx`, and its absence is what marks a short as open.
  expect(isOpenShort(seven)).toBe(false);
  const offered = SHORTS_GROUPS.flatMap(([, keys]) => keys);
  // A set drops duplicates, so equal sizes mean that no format is offered in two groups.
  expect(new Set(offered).size).toBe(offered.length);
  expect(offered.filter((key) => !shortsFormat(key))).toEqual([]);
});

/**
 * Lays a list out without a template and returns lookups by wording. `text` gives the start and
 * the end, not the duration, and takes the first text with exactly that wording; a wording that
 * doesn't occur makes the test throw.
 */
const timesOf = (key: string, more?: Partial<ShortsList>) => {
  const { texts, sfx } = layOutShort(format(key), list(key, more), lookOf('classic'));
  const text = (what: string) => {
    const { start, dur } = texts.find((item) => item.text === what)!;
    return [start, Number((start + dur).toFixed(2))];
  };
  return { texts, text, cue: (k: string) => sfx.find((each) => each.k === k)!.t };
};

test('a countdown ends with a drum roll and its best', () => {
  const { text, cue } = timesOf('top5');
  // Five rows of 2.6 seconds make 13, and the title stays for all of them. The call to action
  // takes the last 2.4 seconds, hence 10.6.
  expect(text('Top 5 snacks of all time')).toEqual([0, 13]);
  expect(text('Agree? Drop your #1 👇')).toEqual([10.6, 13]);
  // The last row starts at 4 × 2.6 = 10.4. The fanfare comes 0.15 seconds into it, and the drum
  // roll 1.6 seconds ahead of it.
  expect([cue('drumroll'), cue('tada')].map((t) => Number(t.toFixed(2)))).toEqual([8.8, 10.55]);
});

test('a quiz counts down to its answer', () => {
  const { text } = timesOf('guess');
  // The numbers follow each other by 0.85 seconds, and the answer comes 0.95 after the "1".
  expect(['3', '2', '1', 'Japan'].map((what) => text(what)[0])).toEqual([0.2, 1.05, 1.9, 2.85]);
});

test('what drops into a tier joins what is there', () => {
  const items = [
    { name: 'Jam', place: 'S' },
    { name: 'Tea', place: 'D' },
    { name: 'Pie', place: 'S' },
  ];
  // Jam and Pie share tier S. When Pie lands at 4.2, the text "Jam" ends at that very moment and a
  // joint text takes over, so the two never overlap; Tea in tier D changes nothing there.
  const { text } = timesOf('tier', { items });
  expect([text('Jam'), text('Jam · Pie')]).toEqual([
    [0.2, 4.2],
    [4.2, 6],
  ]);
});

test('a battle counts its rounds', () => {
  const { texts } = timesOf('versus', {
    title: 'Cats vs. Dogs?',
    items: [
      { name: 'Naps', place: 'a' },
      { name: 'Fun', place: 'draw' },
    ],
  });
  // Only texts with a digit are scores. A draw gives a point to both sides, so 1 – 0 becomes 2 –
  // 1. The names come from the title without its "vs." and question mark.
  expect(texts.map(({ text }) => text).filter((text) => /\d/.test(text))).toEqual([
    'Cats 0 – 0 Dogs',
    'Cats 1 – 0 Dogs',
    'Cats 1 – 0 Dogs',
    'Cats 2 – 1 Dogs',
  ]);
  expect(versusNames('Just cats')).toEqual(['Just cats', 'Right']);
});

// The order of the queries counts, with the more specific ones first. A row's own `q` goes ahead
// of its name, and a versus row is searched by the side that won it: place `b` of "Lion vs Tiger"
// gives the tiger.
test.each<[key: string, title: string, item: ShortsItem, queries: string[]]>([
  ['top5', 'Top 5 snacks of all time', { name: 'Ice cream' }, ['Ice cream', 'cream ice', 'Ice cream snacks']],
  ['top5', 'Top 5 snacks', { name: 'Mint', q: 'mint ice cream' }, ['mint ice cream', 'Mint', 'Mint snacks']],
  [
    'flags',
    'Red flag or green flag: dating',
    { name: 'Is rude to the waiter' },
    ['restaurant waiter', 'couple'],
  ],
  ['flags', 'Red flag or green flag: work', { name: 'Explains everything twice' }, ['office']],
  ['guess', 'Guess the country in 3 seconds', { name: 'Japan' }, ['Japan landmark', 'Japan']],
  ['facts', '5 facts about space', { name: 'A day on Venus is longer than its year' }, ['venus', 'space']],
  ['wyr', 'Would you rather…', { name: 'A: live on Mars' }, ['mars']],
  ['versus', 'Lion vs Tiger', { name: 'Speed', place: 'b' }, ['tiger speed', 'tiger']],
  ['day1', '100 days of guitar', { name: 'DAY 1' }, ['guitar beginner', 'guitar']],
  ['thennow', 'Phones, then and now', { name: '2006' }, ['vintage phones', 'vintage']],
])('%s, “%s”: clips are searched by what the row says', (key, title, item, queries) => {
  expect(clipQueries(format(key), { title, items: [item] }, 0)).toEqual(queries);
});

// The wording depends on more than the row: rank one gets its build-up as the last row, but is
// read plainly as the first. Plural goods take "are these", and an amount is said before its
// currency. An empty call to action adds no line.
test.each<[key: string, more: Partial<ShortsList>, said: string[]]>([
  [
    'top5',
    {
      title: 'Top 3 snacks',
      cta: 'Drop your #1 👇',
      items: [
        { name: 'Nuts', place: 3 },
        { name: 'Mac & cheese', place: 2 },
        { name: 'Pie', place: 1 },
      ],
    },
    [
      'Top 3 snacks. Number three. Nuts.',
      'Number two. Mac and cheese.',
      'And number one… Pie!',
      'Drop your number 1.',
    ],
  ],
  [
    'top5',
    {
      title: 'Top 2 snacks',
      cta: '',
      items: [
        { name: 'Nuts', place: 1 },
        { name: 'Pie', place: 2 },
      ],
    },
    ['Top 2 snacks. Number one. Nuts.', 'Number two. Pie.'],
  ],
  [
    'price',
    {
      cta: '',
      items: [
        { name: 'Road bikes', place: '€1,499' },
        { name: 'A kayak', place: '$ 5' },
        { name: 'Wedding dress', place: '£3' },
        { name: 'Old house', place: '$18.7 million' },
        { name: 'Island', place: '€2m' },
      ],
    },
    [
      "Guess the price. How much are these road bikes? … It's 1,499 euros!",
      "How much is a kayak? … It's 5 dollars!",
      "How much is this wedding dress? … It's 3 pounds!",
      "How much is this old house? … It's 18.7 million dollars!",
      "How much is this island? … It's 2 million euros!",
    ],
  ],
  ['wyr', { cta: '', items: [{ name: 'A: Fly' }, { name: 'B: Swim' }] }, ['Would you rather fly…', 'or swim?']],
  ['day1', { cta: '' }, ['100 days of guitar. Day 1.', 'Day 100.']],
  [
    'comment',
    { title: 'Rank these', cta: 'e.g. CAB', items: [{ name: 'Ice' }] },
    ['Rank these. A. Ice.', 'like CAB.'],
  ],
])('%s is read out as one would say it', (key, more, said) => {
  expect(readScript(voiceScript(format(key), list(key, more)))).toEqual(said);
});

test('ranks stay whole whatever is changed, and the title counts the rows', () => {
  const top5 = startState(format('top5'));
  // Growing to six rows renumbers all of them, and the 5 in the title becomes a 6. Places are
  // strings in the state, which is why they compare with the letters of '654321'.
  growTo(format('top5'), top5, 6);
  expect([top5.title, ...top5.rows.map(({ place }) => place)]).toEqual([
    'Top 6 snacks of all time',
    ...'654321',
  ]);
  const blind = startState(format('blind5'));
  // Rank 1 belonged to another row until now. That row has to get a different one, so that 1 to 5
  // still occur once each.
  chooseRank(blind.rows, blind.rows[0]!, '1');
  expect(blind.rows.map(({ place }) => place).join('')).toBe('13524');
  // The row with rank 1 goes, and the ranks above it close the gap: 3, 5, 2, 4 become 2, 4, 1, 3.
  removeRow(format('blind5'), blind, 0);
  expect(blind.rows.map(({ place }) => place).join('')).toBe('2413');
  const pairs = startState(format('thisorthat'));
  // The pair of Coffee and Tea stays untouched, and Cats moves up to follow it.
  removeRow(format('thisorthat'), pairs, 2);
  expect(pairs.rows.slice(0, 3).map(({ name }) => name)).toEqual(['Coffee', 'Tea', 'Cats']);
  const two = startState(format('wyr'));
  // Two rows remain even after a removal, as the question needs both of its options.
  removeRow(format('wyr'), two, 0);
  expect(two.rows).toHaveLength(2);
});

// Places from an idea may be anything. Usable ones are tidied, as 8.6 is rounded to 9 and a bare
// 12 gets a euro sign; others fall back to a default of the format, and a format without places
// gets an empty one.
test.each([
  ['tier', 'a', 'A'],
  ['tier', 'Z', 'B'],
  ['rate', 'x', '7'],
  ['rate', '8.6', '9'],
  ['price', '12', '€12'],
  ['price', 'free', '€10'],
  ['price', '$3', '$3'],
  ['flags', 'Green', 'green'],
  ['versus', 'nobody', 'a'],
  ['facts', 'x', ''],
])('an idea for %s with the place %s gets %s', (key, given, place) => {
  expect(soundPlace(format(key), given)).toBe(place);
});

test('an idea takes the place of the list, and own files stay in their rows', () => {
  const state = startState(format('blind5'));
  const file = new File([], 'mine.mp4');
  state.rows[1]!.file = file;
  // Both ideas claim rank 2, so they are ranked 1 and 2 in their order. Names and title are
  // trimmed, and an empty third row is added.
  takeIdea(format('blind5'), state, {
    title: ' Best 3 pets ',
    items: [
      { name: ' Cats ', place: 2 },
      { name: 'Dogs', place: 2 },
    ],
  });
  expect(listOf(format('blind5'), state)).toMatchObject({
    title: 'Best 3 pets',
    items: [
      { name: 'Cats', place: 1 },
      { name: 'Dogs', place: 2 },
      { name: '', place: 3 },
    ],
  });
  // The file belongs to the position and not to the name: it stays in the second row, which is now
  // Dogs.
  expect(state.rows.map((row) => row.file)).toEqual([undefined, file, undefined]);
  const many = Array.from({ length: 15 }, (_, i) => ({ name: `${i}` }));
  // Fifteen ideas are cut to ten rows.
  takeIdea(format('blind5'), state, { title: '', items: many });
  expect(state.rows).toHaveLength(10);
  const pairs = startState(format('thisorthat'));
  // Of five ideas the last would have no partner, so only four are taken.
  takeIdea(format('thisorthat'), pairs, { title: '', items: many.slice(0, 5) });
  expect(pairs.rows.map(({ name }) => name).join('')).toBe('0123');
});

test.each(SHORTS_FORMATS.map(({ k }) => k))('%s: the bank fills all rows, in another way each time', (key) => {
  const { max } = format(key).limits;
  const count = Math.min(max, 6);
  const seen: string[] = [];
  // How many draws to make. Except for two formats, all of them must differ, so a number here
  // can't exceed what the bank has for that format.
  const lists = { guess: 8, flags: 6, facts: 8 }[key] ?? 10;
  for (let time = 0; time < lists; time++) {
    // `seen` grows with each draw and is what lets the bank avoid repeating itself.
    const idea = pickIdeaFromBank(format(key), count, seen)!;
    expect(idea.items).toHaveLength(count);
    const places = idea.items.map(({ place }) => soundPlace(format(key), place));
    // Sorting text works here because the ranks have one digit; each of 1 to 6 must occur once.
    if (format(key).place?.ranks) expect(places.sort().join('')).toBe('123456');
    expect(idea.key ?? idea.title).not.toBe(seen.at(-1));
    seen.push(idea.key ?? idea.title);
    expect(surpriseList(format(key), count).items.length).toBeGreaterThan(1);
  }
  // These two may come back to an earlier list, though not twice in a row, as checked above.
  if (!['price', 'thisorthat'].includes(key)) expect(new Set(seen).size).toBe(lists);
});

test('a topic is found in its plural, and prices have none', () => {
  // The topic is found regardless of capitals.
  expect(pickIdeaFromBank(format('facts'), 5, [], 'Cats')?.title).toBe('5 facts about cats');
  // Other lists have some in them, too.
  for (let time = 0; time < 20; time++) {
    // Drawn repeatedly because the choice is random, and one draw could be right by chance.
    expect(pickIdeaFromBank(format('top5'), 5, [], 'snacks')?.title).toBe('Top 5 snacks');
  }
  // Part of a word is no match, although "snacks" contains it. Without a match the result is
  // undefined and not some unrelated list.
  expect(pickIdeaFromBank(format('top5'), 5, [], 'nack')).toBeUndefined();
  expect(pickIdeaFromBank(format('price'), 5, [], 'cats')).toBeUndefined();
  expect(pickIdeaFromBank(format('top5'), 5, [], 'quantum gravity')).toBeUndefined();
});
