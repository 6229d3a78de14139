/*
 * Holds the topic and palette tables to fixed expectations, so that a change to a mood, a photo
 * search, a text or a colour shows up here. Two tests compare tables with values written out in
 * full. The other two gather whatever breaks a rule into a list and expect that list to be empty,
 * so one failing run names all the offenders.
 */
import { expect, it } from 'vitest';
import { IM_ICONS } from '../../core';
import { contrast, inkOn } from '../layouts/kit/colours';
import { BASE_TOPICS, DESIGN_TOPICS, PAL26, TH26 } from '.';

const split = (keys: string) => keys.split(' ');

it('gives every topic the mood that its designs are coloured by', () => {
  const moods: Record<string, string[]> = {};
  // Keys are gathered in the order of `TH26`, and `toEqual` minds the order within an array: a
  // topic that moves among those of its mood fails, even if its mood is unchanged.
  for (const { key, mood } of TH26) (moods[mood] ??= []).push(key);
  expect(moods).toEqual({
    bold: split(
      'sale fitness blackfriday workout opening barber garage foodtruck match marathon gym pilates burger carwash mechanic physio charityrun',
    ),
    corp: split(
      'launch podcast course hiring webinar soon grad news dentist bookclub school career tutor cleaning handyman moving demoday booklaunch dance music solar accountant doctor optician library science conference networking',
    ),
    earthy: split(
      'food travel thanks recipe coffee yoga plants bakery florist cleanup farmers pizza sushi brunch vegan mealprep insurance earthday',
    ),
    fun: split(
      'business party birthday giveaway pets easter camp market lostpet icecream comedy trivia vet dogwalk butcher daycare bbq pool housewarming reunion stpatricks pride',
    ),
    neon: split('gaming release app stream esports openmic movie djnight hackathon'),
    lux: split('home beauty realestate2 carsale hotel art language wine spa cowork cocktail lawyer'),
    love: split('wedding valentine mothers baby'),
    gold: split('newyear eid diwali hanukkah lunar retire'),
    xmas: ['xmas'],
    halloween: ['halloween'],
    '': split(
      'event quote tips newvideo charity hours review photo festival tattoo nails lookbook church volunteer fathers',
    ),
  });
  // Later topics overwrite earlier ones of the same mood, so each pair holds the counts of
  // palettes and fonts from the last topic with that mood: 19 and 16 for "bold", none of either
  // for the empty mood.
  const suited = Object.fromEntries(TH26.map(({ mood, pals, fonts }) => [mood, [pals.length, fonts.length]]));
  expect(suited).toEqual({
    ...{ bold: [19, 16], corp: [20, 12], earthy: [18, 6], fun: [27, 11], neon: [16, 10], lux: [14, 12] },
    ...{ love: [11, 4], gold: [10, 12], xmas: [7, 12], halloween: [4, 3], '': [0, 0] },
  });
});

it('finds photos for every topic by a few plain words', () => {
  expect(Object.fromEntries(TH26.slice(0, 17).map(({ key, pq }) => [key, pq]))).toEqual({
    ...{
      sale: 'fashion shopping',
      launch: 'product minimal',
      event: 'jazz concert',
      quote: 'mountain sunrise',
    },
    ...{ tips: 'bedroom cozy', food: 'pizza', travel: 'lisbon city', fitness: 'workout gym' },
    ...{
      business: 'office team',
      podcast: 'microphone studio',
      gaming: 'gaming setup',
      home: 'house exterior',
    },
    ...{ course: 'video editing', party: 'party confetti', hiring: 'team office', wedding: 'wedding couple' },
    // Thanksgiving has taken the place of the milestone.
    thanks: 'thanksgiving dinner',
  });
  // One to four lower-case words with single spaces between them. The key is passed along so that
  // a failure says which topic it was.
  for (const { key, pq } of TH26) expect(pq, key).toMatch(/^[a-z]+( [a-z]+){0,3}$/);
});

/** Longer ones would be set too small, or take the room of others. */
const LONGEST = { k: 22, t: 22, s: 70, c: 16, n: 5 } as const;

it('has words for every topic that fit the designs', () => {
  // In `DESIGN_TOPICS` the base entry of "thanks" is replaced by a later one, so it is added under
  // a key of its own to be measured too.
  const topics = Object.entries({ ...DESIGN_TOPICS, milestone: BASE_TOPICS['thanks']! });
  const faults = topics.flatMap(([key, topic]) => {
    const tooLong = Object.entries(LONGEST).flatMap(([field, most]) => {
      const text = topic[field as keyof typeof LONGEST];
      const quotes = key === 'review' && field === 't';
      // An empty text is a fault as well as a long one: a `t` of 22 characters passes, one of 23
      // is listed with its length. The title of "review" may be longer, but not empty.
      return text && (text.length <= most || quotes) ? [] : [`${key}.${field}: "${text}" (${text.length})`];
    });
    const lines = [
      ...topic.d.split('\n').map((line) => [line, 36] as const),
      ...topic.l.map((line) => [line, 28] as const),
    ];
    // Together with `LONGEST`, `s` must have 40 to 70 characters and `t` 8 to 22. A blank line
    // within `d` counts as a fault.
    return [
      ...tooLong,
      ...lines.flatMap(([line, most]) =>
        line && line.length <= most ? [] : [`${key}: "${line}" (${line.length})`],
      ),
      ...(topic.s.length < 40 ? [`${key}.s is short`] : []),
      ...(topic.t.length < 8 ? [`${key}.t is short`] : []),
      ...(topic.l.length === 3 ? [] : [`${key}.l`]),
      ...(topic.ic in IM_ICONS ? [] : [`${key}.ic`]),
    ];
  });
  expect(faults).toEqual([]);
});

/** Bright or fading grounds, on which the layouts choose their inks themselves. */
const LEFT_TO_LAYOUTS = [0, 8, 17, 25, 36, 37, 38, 39, 40, 41, 42, 45, 53];

it('has palettes whose words can be read', () => {
  // The filter runs on a slice that starts at 0, so `i` is still the palette's own number, as
  // `LEFT_TO_LAYOUTS` needs.
  const own = PAL26.slice(0, 62).filter((_, i) => !LEFT_TO_LAYOUTS.includes(i));
  // The weakest of three pairs decides: with 7, 4.4 and 5 the minimum is 4.4, and the palette is
  // faint. The accent against the ground needs only 3.
  const faint = own.filter(
    ({ bg, fg, ac, mu }) =>
      Math.min(contrast(fg, bg), contrast(mu, bg), contrast(inkOn(ac), ac)) < 4.5 || contrast(ac, bg) < 3,
  );
  expect(faint).toEqual([]);
});
