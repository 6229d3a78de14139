/*
 * Checks how two edited versions of one design are put together, and how little of a design has to
 * be sent to somebody who knows an earlier state. The merging tests build an origin and two
 * versions of it, then compare both the result and the list of clashes, since a good result with a
 * wrong clash would be an error, too. The sending tests depend on object identity: a state is
 * taken first, and the next one is made from it, so that unchanged pages and layers are the very
 * same objects.
 */
import { expect, test } from 'vitest';
import { cursorIn, mergeDesigns, movedPart, packedDesign, type SharedDesign, sharedPart } from './merge';
import type { DesignDocument } from './types';

/**
 * Height and name follow the text here, so they differ wherever the text does. The merge drops
 * their clashes for a layer with text, which is why the tests expect `/p/a/text` alone.
 */
const design = (text: string): SharedDesign =>
  ({
    ...{ name: 'Flyer', w: 10, h: 10, v: 1 },
    pages: [{ id: 'p', bg: null, layers: [{ id: 'a', type: 'text', text, h: text.length, name: text }] }],
  }) as unknown as SharedDesign;

test('of two people who write in one text, both are heard, unless they change the same words', () => {
  // A row holds the origin, my text, their text and the result. `null` means that nothing could be
  // put together: "5 €" made into "51 €" and "52 €" would give "512 €". With `clash`, a word was
  // lost but the rest was merged: in the tea row, 4 and 5 both replace 3, so the text is compared
  // again word by word, my 4 counts, and their "Hot" and "large" stay.
  for (const [origin, mine, theirs, both, clash] of [
    ['Summer party', 'Summer party at the lake', 'The Summer party', 'The Summer party at the lake'],
    [
      'Summer party',
      'Summer party at the lake',
      'Summer party on Friday',
      'Summer party at the lake on Friday',
    ],
    // Both are typing.
    ['at the l on', 'at the la on', 'at the l on F', 'at the la on F'],
    ['the party on Friday', 'the party', 'the party at home on Friday', 'the party at home'],
    ['12 May, 8 pm', '12 June, 8 pm', '12 May, 9 pm', '12 June, 9 pm'],
    // One writes a sentence in the middle, the other one on both sides of it.
    [
      'Party on Friday',
      'Party at the old mill on Friday',
      'Summer party on Friday evening',
      'Summer party at the old mill on Friday evening',
    ],
    ['Tea\nCake', 'Tea 3 €\nCake', 'Tea\nCake 5 €', 'Tea 3 €\nCake 5 €'],
    // At one place, a word stays whole and the words stay apart.
    ['', 'Party', 'Friday', 'Party Friday'],
    ['See you at the par', 'See you at the par on', 'See you at the part', 'See you at the part on'],
    ['夏祭り', '夏祭りは金曜日', '大きな夏祭り', '大きな夏祭りは金曜日'],
    // Both write on both sides of a word, or around one that the other is typing.
    [
      'Party today',
      'Party at noon today, Ann',
      'Party by the lake today',
      'Party by the lake at noon today, Ann',
    ],
    ['Our par today', 'Our party today', 'Our big par here today', 'Our big party here today'],
    // Words stay that somebody puts into what the other one takes away, or is taking away.
    ['the party on Friday', 'the party', 'the party on a Friday', 'the party a'],
    ['Party at home today', 'Party at ho', 'Party at home until today', 'Party at ho until'],
    ['party I today', 'Aparty today', 'party by I today', 'Aparty by today'],
    // One begins a word in front of what the other takes back, or where the next word was until then.
    ['Big party ftoday', 'Big party nftoday', 'Aparty today', 'Aparty ntoday'],
    ['party today on', 'party on today', 'party attoday on', 'party on attoday'],
    // Somebody is about to go on.
    ['Summer party', 'Summer party ', 'Our Summer party', 'Our Summer party '],
    // Only the words that both have changed are lost.
    ['Tea 3 € a cup', 'Tea 4 € a cup', 'Hot Tea 5 € a large cup', 'Hot Tea 4 € a large cup', 'clash'],
    ['Sale', 'Sold', 'Male', null],
    ['Sale', 'Sold', 'Sable', null],
    ['Sale', 'Seal', 'Salve', null],
    ['25 €', '5 €', '254 €', null],
    ['12 €', '21 €', '123 €', null],
    ['5 €', '15 €', '50 €', null],
    ['5 €', '15 €', '25 €', null],
    ['5 €', '51 €', '52 €', null],
    ['٥ ريال', '١٥ ريال', '٥٠ ريال', null],
    ['Summer party', 'Winter party', 'Party', null],
  ] as const) {
    // My side wins, so a row without a common result must give back `mine` as it was.
    const { design: merged, clashes } = mergeDesigns(design(origin), design(mine), design(theirs), 'mine');
    const layer = merged.pages[0]!.layers[0] as { text?: string };
    // The origin stands on both sides so that a failure shows which row it belongs to.
    expect([origin, layer.text]).toEqual([origin, both ?? mine]);
    expect(clashes).toEqual(both && !clash ? [] : ['/p/a/text']);
  }
});

test('in a text that is too long to be compared word by word, both are heard at different places', () => {
  // That makes 60,000 letters, above the 30,000 up to which texts are cut into words. Each side
  // then counts as one changed stretch, here at the very beginning and at the very end, so the two
  // don't touch.
  const words = 'la '.repeat(20_000);
  const [mine, theirs] = [`Sing ${words}la`, `${words}la again`];
  const merged = mergeDesigns(design(`${words}la`), design(mine), design(theirs), 'mine');
  expect(merged.design.pages[0]!.layers[0]).toMatchObject({ text: `Sing ${words}la again` });
});

test('the cursor stays at its words when others write on both sides of it', () => {
  // The bar marks the cursor and is taken out before the call. In the first pair it goes from 9 to
  // 15, as "Fresh " puts six letters in front of it.
  for (const [before, after] of [
    ['Bread and|', 'Fresh Bread and| tea'],
    ['Soup| of the day', 'Hot Soup| of the whole day'],
    // Somebody is writing the word behind which it stands.
    ['See you at the par| today', 'We see you at the party| today'],
    ['|', '|Menu'],
    ['Soup |', 'Soup |Bread'],
    ['Soup |', 'Soup of the day |'],
    ['Soup |or tea today', 'Hotsoup |today'],
    ['party n|my today', 'party any n| today'],
  ] as const) {
    const at = cursorIn(after.replace('|', ''), before.replace('|', ''), before.indexOf('|'));
    expect([before, at]).toEqual([before, after.indexOf('|')]);
  }
});

test('two people who fill in one table keep all cells but those that both have changed', () => {
  const table = (csv: string) => {
    const [page] = design('').pages;
    return { ...design(''), pages: [{ ...page!, layers: [{ id: 'a', type: 'chart', csv }] }] } as never;
  };
  // `replace` with a string changes the first match, so '4' hits the tea row, and ',,' the empty
  // cell of the milk row.
  const origin = ',2025,2026\nTea,4,5\nMilk,,7';
  // The semicolon, or the comma with a space, tells the merge that "2,40" is one cell. Cut at that
  // comma, 2,80 and 3,40 would become 3,80.
  const prices = 'Tea, 2,40 €, 3 €\nMilk;1,20';
  for (const [mine, theirs, both, before = origin] of [
    [origin.replace('4', '12'), origin.replace('7', '38'), ',2025,2026\nTea,12,5\nMilk,,38'],
    [origin.replace('4', '12'), origin.replace('4,5', '4,6'), ',2025,2026\nTea,12,6\nMilk,,7'],
    [`${origin}\nJam,1,2`, `${origin}\nHam,3,4`, `${origin}\nJam,1,2\nHam,3,4`],
    [`${origin}\nJam,1,2`, origin.replace('7', '38'), ',2025,2026\nTea,4,5\nMilk,,38\nJam,1,2'],
    // Several cells of one side, above and below those of the other one.
    [
      origin.replace('4', '12').replace('7', '38'),
      origin.replace(',5', ',6'),
      ',2025,2026\nTea,12,6\nMilk,,38',
    ],
    [`${origin}\nJam`, `${origin.replace('Milk,', 'Milk,9')}\n`, ',2025,2026\nTea,4,5\nMilk,9,7\nJam\n'],
    [
      origin.replace('4', '12'),
      origin.replace('Tea,4,5', 'Jam,1,2\nTea,4,6'),
      ',2025,2026\nJam,1,2\nTea,12,6\nMilk,,7',
    ],
    // The same numbers stand in a new row above.
    ['Tea,9,5,6', 'Jam,4,5,6\nTea,4,7,8', 'Jam,4,5,6\nTea,9,7,8', 'Tea,4,5,6'],
    // One puts in a column, beside what the other one fills in.
    ['Tea,4,9', 'Tea,,4,5', 'Tea,,4,9', 'Tea,4,5'],
    ['Tea,9,5', 'Tea,,4,5', 'Tea,,9,5', 'Tea,4,5'],
    ['Tea,4,9', 'Tea,4,5,', 'Tea,4,9,', 'Tea,4,5'],
    ['Tea,4,9', 'Tea,7,,5', 'Tea,7,,9', 'Tea,4,5'],
    [origin.replace('4', '12'), origin.replace('4', '13'), null],
    [origin.replace(',,', ',1,'), origin.replace(',,', ',2,'), null],
    // Nobody meant the euros of one price with the cents of another.
    [prices.replace('2,40', '2,80'), prices.replace('2,40', '3,40'), null, prices],
    [prices.replace('1,20', '1,50'), prices.replace('1,20', '2,20'), null, prices],
    [prices.replace('2,40', '2,80'), prices.replace('3 €', '4 €'), 'Tea, 2,80 €, 4 €\nMilk;1,20', prices],
  ] as const) {
    // Swapping the sides must not change which cells survive, except where there is a clash and
    // the first one wins.
    for (const [a, b] of [
      [mine, theirs],
      [theirs, mine],
    ] as const) {
      const { design: merged, clashes } = mergeDesigns(table(before), table(a), table(b), 'mine');
      const { csv } = merged.pages[0]!.layers[0] as { csv?: string };
      const lines = (text = '') => text.split('\n').toSorted();
      // Rows are sorted because two rows added at the same place stand in the order of the sides:
      // Jam before Ham, or the other way round. The order of cells within a row still counts.
      expect(lines(csv)).toEqual(lines(both ?? a));
      expect(clashes).toEqual(both ? [] : ['/p/a/csv']);
    }
  }
});

test('what has changed places or stands on another colour goes out without being sent again', () => {
  const layers = ['a', 'b'].map((id) => ({ id, type: 'shape', x: 1 }));
  const doc = {
    ...design(''),
    pages: [{ id: 'p', bg: null, layers }],
    bg: null,
    layers,
  } as unknown as DesignDocument;
  // Without `cur`, the first page is the open one, and its layers and background are taken from
  // the document itself.
  const known = sharedPart(doc);
  // Passing `known` matters: unchanged layers are taken over from it as the same objects, and
  // `packedDesign` shortens a layer to its id by identity. Fresh copies would go out whole.
  const changed = sharedPart({ ...doc, bg: '#ffffff' }, known);
  expect(packedDesign(changed, known)).toMatchObject({ pages: [{ bg: '#ffffff', layers: ['a', 'b'] }] });
  // No layer stands at its old place now, so each is found by its id instead.
  const turned = sharedPart({ ...doc, layers: doc.layers.toReversed() }, known);
  expect(packedDesign(turned, known)).toMatchObject({ pages: [{ bg: null, layers: ['b', 'a'] }] });
});

test('where two people have moved layers, the order of one counts, with what the other has put in', () => {
  const layers = (order: string) => {
    const [page] = design('').pages;
    return {
      ...design(''),
      pages: [{ ...page!, layers: [...order].map((id) => ({ id, type: 'shape' })) }],
    } as never;
  };
  for (const [mine, theirs, both, clashes] of [
    ['bac', 'acb', 'bac', ['/p/order']],
    ['bac', 'abxc', 'bxac', []],
    ['ayxbc', 'cab', 'cayxb', []],
    ['abcy', 'xabc', 'xabcy', []],
  ] as const) {
    const merged = mergeDesigns(layers('abc'), layers(mine), layers(theirs), 'mine');
    expect(merged.design.pages[0]!.layers.map(({ id }) => id).join('')).toBe(both);
    expect(merged.clashes).toEqual(clashes);
  }
});

test('in the middle of a gesture, what moves is all that is told', () => {
  const layer = (id: string, x: number) => ({ id, type: 'shape', x });
  const pages = ['p', 'q'].map((id) => ({ id, bg: null, layers: [layer(`${id}a`, 1), layer(`${id}b`, 2)] }));
  const { layers } = pages[1]!;
  const doc = { ...design(''), pages, cur: 1, bg: null, layers } as unknown as DesignDocument;
  const known = sharedPart(doc);
  // This has to be the document's own object, not a copy, because `movedPart` looks it up by
  // identity.
  const moving = [doc.layers[1]!];
  // Nothing has moved yet, so the known state itself must come back, not an equal one.
  expect(movedPart(doc, known, moving)).toBe(known);
  // The change is made in place. `known` keeps x at 2, since it holds copies of the layers.
  moving[0]!.x = 7;
  const moved = movedPart(doc, known, moving)!;
  // The short way must give the same as looking through the whole document.
  expect(moved).toEqual(sharedPart(doc, known));
  expect(packedDesign(moved, known)).toMatchObject({
    pages: ['p', { id: 'q', layers: ['qa', layer('qb', 7)] }],
  });
  // A copy was drawn out, or something has been moved to the top.
  doc.layers.push(layer('new', 3) as never);
  // Three layers are open where two were known, so the count alone gives it away.
  expect(movedPart(doc, known, moving)).toBeNull();
  // Now there are two again, but the moved layer stands first, where `qa` was known: the ids have
  // to be compared as well.
  doc.layers.splice(0, 1);
  expect(movedPart(doc, known, moving)).toBeNull();
});
