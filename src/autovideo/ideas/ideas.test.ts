/*
 * Checks the idea lists as data, through the same index that other code imports from. Names and
 * search words from several lists are first brought into one form, and the tests then compare list
 * sizes, the balance of flags and draws, text lengths, allowed characters and repeated searches.
 * The sizes are exact numbers, so adding or removing an idea in a counted list also means changing
 * the number here.
 */
import { expect, test } from 'vitest';
import * as bank from '.';

const { readNoted } = bank;
/**
 * Ranking, easy-to-hard, guessing and fact items are split at their bar. Flag statements already
 * have separate fields, so text and search are just put into the same shape.
 */
const notes = [
  ...bank.RANK_TOPICS.flatMap(([, , items]) => items.map(readNoted)),
  ...[...bank.EASY_HARD_LISTS, ...bank.GUESS_LISTS, ...bank.FACT_LISTS].flatMap(([, items]) =>
    items.map(readNoted),
  ),
  ...bank.FLAG_LISTS.flatMap(([, , items]) => items.map(([name, , search]) => ({ name, search }))),
];

test('every list is as long as shorts need it', () => {
  const ranked = bank.RANK_TOPICS.flatMap(([, , items]) => items);
  // 41 topics with 12 items and one with 11 make 41 × 12 + 11 = 503. The second number counts
  // items with a bar, so giving an item its own search words changes it even when no item is
  // added.
  expect([ranked.length, ranked.filter((item) => item.includes('|')).length]).toEqual([503, 254]);
  // The second argument is the position of the inner list in each tuple: 2 where a scene stands
  // before it, 1 where just a title or subject does.
  const lengths = (lists: readonly (readonly unknown[])[], at: number) =>
    lists.map((list) => (list[at] as []).length);
  // Sorting brings the one topic with 11 items to the front, so the check does not depend on where
  // that topic stands.
  expect(lengths(bank.RANK_TOPICS, 2).sort()).toEqual([11, ...Array(41).fill(12)]);
  expect(lengths(bank.EASY_HARD_LISTS, 1)).toEqual(Array(10).fill(7));
  expect(lengths(bank.GUESS_LISTS, 1)).toEqual(Array(8).fill(16));
  expect(lengths(bank.FLAG_LISTS, 2)).toEqual([10, 8, 8, 8, 8, 6]);
  expect(lengths(bank.FACT_LISTS, 1)).toEqual(Array(8).fill(7));
  expect(lengths(bank.VS_ROUNDS, 1)).toEqual(Array(10).fill(7));
  const { PRICE_LIST, WYR_PAIRS, THIS_THAT_PAIRS, EXPECT_REAL_LIST, THEN_NOW_LIST, DAY100_LIST } = bank;
  expect(
    [PRICE_LIST, WYR_PAIRS, THIS_THAT_PAIRS, EXPECT_REAL_LIST, THEN_NOW_LIST, DAY100_LIST].map((l) => l.length),
  ).toEqual([48, 20, 24, 15, 12, 12]);
  // 20 pairs make 40 keys only if no two choices are the same in small letters; a repeated one
  // would overwrite its entry and lower the count.
  expect([bank.WYR_SEARCH, bank.THIS_THAT_SEARCH].map((map) => Object.keys(map).length)).toEqual([40, 12]);
});

test('flags are half red and half green, and a match has at most one draw', () => {
  for (const [situation, , statements] of bank.FLAG_LISTS) {
    // The type allows no third flag, so when half are red the other half must be green. An odd
    // number of statements fails, as its half is not a whole number.
    expect(
      statements.filter(([, flag]) => flag === 'red'),
      situation,
    ).toHaveLength(statements.length / 2);
  }
  for (const [title, rounds] of bank.VS_ROUNDS) {
    expect(rounds.filter(([, winner]) => winner === 'draw').length, title).toBeLessThan(2);
  }
});

test('nothing comes twice in a list, and all fits into its field', () => {
  // Facts are whole sentences and get a limit of 90 characters below. Their names are gathered
  // because the notes no longer say which list they came from.
  const facts = new Set(bank.FACT_LISTS.flatMap(([, items]) => items.map((item) => readNoted(item).name)));
  for (const { name, search } of notes) {
    expect(name.length, name).toBeLessThanOrEqual(facts.has(name) ? 90 : 40);
    // Without the u flag \w covers plain letters, digits and the underscore, so ’ and é are named
    // on their own. Other accents need a bar with plainer words: 'Rösti' alone would be searched
    // as 'rösti' and fail, while 'Rösti|potato pancake' passes.
    expect(search, name).toMatch(/^[\w’é -]{2,40}$/);
  }
  for (const list of [
    ...bank.RANK_TOPICS.map(([, , items]) => items),
    ...bank.GUESS_LISTS.map(([, items]) => items),
  ]) {
    // Compares what is searched, not what is read, so two different names that lead to the same
    // clip fail as well. The first item is the message that tells which list it was.
    expect(new Set(list.map((item) => readNoted(item).search)).size, list[0]).toBe(list.length);
  }
});
