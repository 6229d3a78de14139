/*
 * Checks the whole catalogue at once: the counts and places of the templates made one by one, the
 * designs made from numbers, and what a search lists for typed text. One array of templates is
 * built at the top and shared by every test, the variants and the search. Making a design appends
 * it to that array, so the array grows while the tests run, and the places of earlier templates
 * have to stay as they are. Many expected values are exact records of the current lists, so a
 * change to topics, formats, weights or the shuffling shows up here.
 */
import { describe, expect, it } from 'vitest';
import { FMT26, LAYS26, SCRIPT_FONTS, TH26 } from '../topics';
import { BANDS } from './bands';
import { buildCatalogue } from './build';
import { FOREIGN } from './languages';
import { templateSearch } from './search';
import { type VirtualDesignTemplate, virtualCatalogue } from './variants';
import { expandSearchWord } from './wishes';

const templates = buildCatalogue();
const VC26 = virtualCatalogue(templates);
const { imTplList26, templateCount } = templateSearch(templates, VC26);
const CATEGORIES = ['All', 'Social', 'Video', 'Banners', 'Work', 'Print', 'Brand'];

describe('the catalogue', () => {
  it('has so many designs of each kind', () => {
    // The six kinds add up to All: 1,305,847. Of these, 1,302,070 are made from numbers, as a
    // later test counts them, which leaves 3,777 made one by one, at places 0 to 3776.
    expect(Object.fromEntries(CATEGORIES.map((category) => [category, templateCount(category)]))).toEqual({
      ...{
        All: 1_305_847,
        Social: 759_363,
        Video: 119_954,
        Banners: 99_404,
        Work: 53_450,
        Print: 273_660,
        Brand: 16,
      },
    });
    // Those made by hand, from the base topics, then from each set of topics: others find them by their places.
    const at = (place: number) => templates[place]!.slice(0, 2).join(', ');
    expect([0, 33, 51, 235, 247, 261, 267, 1047, 1947, 2547, 3776].map(at)).toEqual([
      'Weekend sale, Instagram post',
      'Sale post, Instagram post',
      'Summer Sale, Instagram post',
      'Lina Ferro, Business card',
      'Fernfell, Logo',
      'Restaurant menu, A4 document',
      'Happy birthday, Leo!, Instagram post',
      'Yoga at sunrise, Instagram post',
      'Live this week, Instagram post',
      'Lift your Monday, Instagram post',
      'Happy Father’s Day, Postcard',
    ]);
    // Takes the first tag with a capital inside, such as photoFull. The layouts list and blobs
    // have no capital, so they are named on their own.
    const layoutOf = (place: number) => templates[place]!.tags!.match(/[a-z]+[A-Z]\w+|list|blobs/)?.[0];
    // These are the edges of the topic sets, which start at 267, 1047, 1947 and 2547. A set that
    // gains or loses a design moves all places behind it.
    const ends = [267, 1046, 1047, 1946, 2546, 3776];
    expect(ends.map(layoutOf)).toEqual(['blobs', 'photoFull', 'photoTop', 'blobs', 'list', 'bigNumber']);
  });

  it('finds photos for designs that have none of their own', () => {
    // Gives the query of the first template of that name, so of several namesakes the one at the
    // lowest place counts.
    const queryOf = (name: string) => templates.find((template) => template[0] === name)?.photoQ;
    expect(
      Object.fromEntries(
        ['Sale post', 'Quote', 'Event', 'Ida Holmen', 'Slow Atlas', 'NIGHT DESK', 'Café menu'].map((name) => [
          name,
          queryOf(name),
        ]),
      ),
    ).toEqual({
      ...{ 'Sale post': 'fashion shopping', Quote: 'mountain sunrise', Event: 'jazz concert' },
      ...{ 'Ida Holmen': 'office team', 'Slow Atlas': 'lisbon city', 'NIGHT DESK': 'microphone studio' },
      'Café menu': 'latte art',
    });
    expect(['Slide title', 'Fernfell', 'Letterhead', 'Award certificate'].some(queryOf)).toBe(false);
  });

  it('has the same endless designs each time', () => {
    // Each row is low, high, count and first. A band's first number is the one before it plus its
    // turns times its count: 0 + 120 × 2527 = 303,240, then 303,240 + 30 × 2261 = 371,070.
    expect(BANDS.map(({ low, high, count, first }) => [low, high, count, first])).toEqual([
      [0, 120, 2527, 0],
      [120, 150, 2261, 303_240],
      [150, 200, 1995, 371_070],
      [200, 250, 1862, 470_820],
      [250, 300, 1729, 563_920],
      [300, 400, 1463, 650_370],
      [400, 500, 1197, 796_670],
      [500, 600, 931, 916_370],
      [600, 700, 665, 1_009_470],
      [700, 900, 532, 1_075_970],
      [900, 1200, 266, 1_182_370],
      [1200, 1500, 133, 1_262_170],
    ]);
    // The function is handed over without its object, so it has to work without `this`. Brand has
    // no designs made from numbers: its 16 are all made one by one.
    expect(CATEGORIES.map(VC26.catN)).toEqual([1_302_070, 758_100, 119_700, 98_420, 53_200, 272_650, 0]);
    // The first two and the last. The last is turn 1499 of the last band, at place 132 of 133.
    // That turn starts at 1499 × 7919 % 133 = 65, so it takes pair (132 + 65) % 133 = 64 of the
    // shuffled ones.
    const looks = [0, 1, VC26.N - 1].map((vid) => {
      const { ti, f, li, pi, fi, si } = templates[VC26.mat(vid)] as VirtualDesignTemplate;
      return [TH26[ti]!.key, FMT26[f]![0], LAYS26[li], pi, fi, SCRIPT_FONTS[si]![0]];
    });
    expect(looks).toEqual([
      ['event', 'Instagram post', 'neonGlow', 37, 11, 'Allura'],
      ['earthday', 'Instagram story', 'photoTop', 4, 13, 'Caveat'],
      ['handyman', 'Instagram post', 'magazine', 4, 15, 'Satisfy'],
    ]);
  });

  it('makes a design once, and keeps its place', () => {
    // Number 4711 must not have been made by an earlier test, or its place would be lower than the
    // length noted here.
    const before = templates.length;
    const place = VC26.mat(4711);
    expect([place, VC26.mat(4711), templates.length]).toEqual([before, before, before + 1]);
    const made = templates[place]!;
    // Writing another category has to be ignored quietly. Object.assign throws when a property
    // can't be set, so a frozen design or a getter without a setter would fail here.
    expect(Object.assign(made, { cat: 'Other' }).cat).not.toBe('Other');
    expect(() => VC26.mat(VC26.N)).toThrow(RangeError);
  });

  it.each([
    ['a topic and a colour', [['christmas'], ['gold']]],
    ['a colour', [['cobalt']]],
    ['a layout or a colour', [['polaroid', 'lime']]],
    ['a layout, a colour and a topic', [['photo'], ['pink'], ['party']]],
  ])('counts as many designs as it lists: %s', (_, groups) => {
    // Words within a group are alternatives, and every group has to be met. One prepared search
    // serves both the counting and the listing.
    const search = VC26.prep(groups, 'Social');
    // With no limit the listing runs through to the end, which gives the full number to hold the
    // count against.
    const all = VC26.hits(search, 0, Number.POSITIVE_INFINITY);
    expect(VC26.count(search)).toBe(all.length);
    expect(VC26.hits(search, 5, 3)).toEqual(all.slice(5, 8));
    const { tags } = templates[VC26.mat(all.at(-1)!)]!;
    for (const group of groups) expect(group.some((word) => tags!.includes(word))).toBe(true);
  });
});

describe('the search', () => {
  /** Behind those that were made one by one, which come first wherever they match. */
  const found = (text: string, category = 'All') =>
    imTplList26(text, category, 60).list.flatMap(([template]) => (template.gen ? [template] : []));
  const keysOf = (text: string, category = 'All') =>
    new Set(
      found(text, category).map((template) => {
        // A generated template without a topic number goes in under its size, so it would show up
        // among the keys as a stranger.
        const { ti } = template as VirtualDesignTemplate;
        return ti === undefined ? template[1] : TH26[ti]!.key;
      }),
    );

  it.each([
    ['xmas', 'xmas'],
    ['KERST', 'xmas'],
    ['  navidad ', 'xmas'],
    ['visgerecht jobs', 'hiring career'],
    ['save the date', 'wedding'],
    // Words count from their beginnings, short ones as a whole: no card, no Facebook, no thumbnail, no start.
    ['car', 'carsale newvideo carwash mechanic insurance'],
    ['hair', 'barber beauty'],
    ['art', 'tattoo art'],
    // Nor designs about anything in the colours of wine, or laid out as tickets and quotes.
    ['wine', 'wine'],
    ['quote', 'quote review'],
    ['music fest', 'event festival'],
    // Words that belong together, and those that tell nothing.
    ['black friday', 'blackfriday'],
    ['a free template for my dentist!', 'dentist'],
    // What is only found inside of words is better than nothing.
    ['hristma', 'xmas'],
  ])('finds designs for "%s"', (text, keys) => {
    // Both sides are sorted, so only the set of topics counts. Each expected topic has to turn up
    // within the first 60 results, and no other may.
    expect([...keysOf(text)].sort()).toEqual(keys.split(' ').sort());
  });

  it('shows cards, menus and logos first to those who look for them', () => {
    const first = (text: string) =>
      found(text)
        .slice(0, 3)
        .map(([, size]) => size);
    expect(first('business cards')).toEqual(Array(3).fill('Business card'));
    expect(first('business')).not.toContain('Business card');
    expect(first('menu')[0]).toBe('A4 document');
    expect(imTplList26('certificate', 'All', 9).list.map(([[name]]) => name)).toEqual([
      'Certificate',
      'Award certificate',
    ]);
    expect(first('logo')).toEqual(Array(3).fill('Logo'));
    const sizes = (text: string) => [...new Set(found(text).map(([, size]) => size))].sort();
    expect(sizes('baby shower invitation')).toEqual(['Invitation (5×7 in)']);
    expect(sizes('thank you cards')).toEqual(['Invitation (5×7 in)', 'Postcard']);
  });

  it('shows designs that were made one by one first to those who type their names, or what they are for', () => {
    const first = (text: string) => imTplList26(text, 'All', 8).list.map(([[name]]) => name);
    // Places 0 to 50 are the 33 featured designs and the 18 behind them. A namesake among the
    // first eight is enough.
    for (const template of templates.slice(0, 51)) expect(first(template[0])).toContain(template[0]);
    expect(first('summer sale')[0]).toBe('Sale post');
    expect(first('farmers market')[0]).toBe('Flyer');
    expect(first('hiring').slice(0, 2)).toEqual(['We are hiring', 'LinkedIn post']);
  });

  it.each([
    ['Speisekarte', 'menu'],
    ['Einladung zum Geburtstag', 'invitation birthday'],
    ['Hochzeitseinladung', 'wedding invitation'],
    ['vide-grenier', 'garage sale'],
    ['offre d’emploi', 'hiring'],
    ['MENU DEL DIA', 'menu'],
    ['cartão de visita', 'business card'],
    ['boda', 'wedding'],
    ['mariage', 'wedding'],
    ['korting', 'sale'],
  ])('knows other languages: "%s"', (text, english) => {
    // Compares the total and the note as well as the list, so the translated search has to behave
    // just like the English one.
    expect(imTplList26(text, 'All', 40)).toEqual(imTplList26(english, 'All', 40));
  });

  it.each([
    ['Valentine’s Day', 'valentine'],
    ["barber's", 'barber'],
    ["chef's special", 'chef special'],
    ["farmers' market", 'farmers market'],
    ['"birthday party"', 'birthday party'],
    ['“grand opening”', 'grand opening'],
    ['(sale)', 'sale'],
    ['#sale', 'sale'],
    ['sale/discount', 'sale discount'],
    ['black-friday', 'black friday'],
    ['happy-hour', 'happy hour'],
    ['50% off', 'discount'],
    ['now hiring', 'hiring'],
    ['Kindergarten', 'kindergarten!'],
  ])('takes signs for blanks, and what belongs to somebody for them: "%s"', (text, plain) => {
    const [typed, meant] = [text, plain].map((query) => imTplList26(query, 'All', 40));
    // Only the lists have to be equal, because a note may quote the words that were typed.
    expect(typed!.list).toEqual(meant!.list);
    // Two searches that both found nothing would show the same popular designs, and their lists
    // would match. The note tells that case apart.
    expect(typed!.note ?? '').not.toContain('Nothing matched');
  });

  it('begins with what has all that was looked for, in the size that was named', () => {
    const cards = imTplList26('business card photographer', 'All', 14).list.map(([template]) => template);
    expect(cards.slice(0, 2).map(([name]) => name)).toEqual(['Lina Ferro', 'Lina Ferro']);
    expect(new Set(cards.map(([, size]) => size))).toEqual(new Set(['Business card']));
    for (const [{ 1: size, tags }] of imTplList26('concert flyer', 'All', 8).list) {
      expect([size, tags]).toEqual([expect.stringContaining('Flyer'), expect.stringMatching(/music|concert/)]);
    }
  });

  it('takes no English word for one of another language, and has designs for each', () => {
    const own = new Set(TH26.flatMap(({ C, words }) => `${C.t} ${words}`.toLowerCase().split(/[^a-z]+/)));
    // An English topic word that is also a foreign one would be translated away from what was
    // meant. A word that stands for itself, such as kindergarten, does no harm.
    const mistaken = [...FOREIGN].filter(([word, english]) => own.has(word) && word !== english);
    expect(mistaken).toEqual([]);
    for (const english of new Set(FOREIGN.values())) {
      // One result is enough, since only the note tells whether something matched. The second
      // argument names the word when this fails.
      expect(imTplList26(english, 'All', 1).note, english).toBeUndefined();
    }
  });

  it('puts no two designs side by side that have the same layout', () => {
    const layouts = imTplList26('podcast', 'All', 90).list.map(
      ([template]) => (template as VirtualDesignTemplate).li,
    );
    // Looks at the next five, so the layout at place 10 may come again at place 16 but not at 11
    // to 15. Templates without a layout number are passed over.
    const twins = layouts.filter(
      (layout, i) => layout !== undefined && layouts.slice(i + 1, i + 6).includes(layout),
    );
    expect(twins).toEqual([]);
  });

  it('begins with the featured designs, and has them under that word', () => {
    const places = (text: string) => imTplList26(text, 'All', 40).list.map(([, index]) => index);
    const featured = [...Array(33).keys()];
    // The limit is 40, so this also shows that nothing but the 33 featured designs has that word.
    expect(places('featured')).toEqual(featured);
    expect(places('').slice(0, 33)).toEqual(featured);
    expect(templates[0]![0]).toBe('Weekend sale');
  });

  it('takes any word as a word, and says what it shows instead', () => {
    const all = imTplList26(' ', 'All', 20);
    expect(all).toMatchObject({ total: templateCount('All') });
    expect(all.note).toBeUndefined();
    // The first two are names that every plain object inherits, so looking them up in one would
    // find something that isn't a word. The third comes back in the note just as it was typed,
    // signs and all.
    for (const text of ['constructor', '__proto__', '<b>%"']) {
      expect(imTplList26(text, 'All', 20)).toEqual({
        ...all,
        note: `Nothing matched “${text}” yet, so here are popular designs. Try a word like birthday, sale, menu or wedding.`,
      });
    }
    expect(imTplList26('Sushi Rocket', 'All', 20).note).toBe(
      'No designs have all of “sushi rocket”, so here are designs that match part of it.',
    );
    // The typed word stays first, then comes the word without its s, then what it stands for. A
    // lone s is not cut down to nothing.
    expect(expandSearchWord('xmas')).toEqual(['xmas', 'xma', 'christmas']);
    expect(expandSearchWord('jobs')).toEqual(['jobs', 'job', 'hiring', 'career']);
    expect(expandSearchWord('s')).toEqual(['s']);
  });

  it('goes on where the page before ended', () => {
    const [few, more] = [20, 60].map((limit) => imTplList26('summer', 'Print', limit));
    // A longer list has to begin with the shorter one, or designs would jump when more are shown.
    expect(more!.list.slice(0, 20)).toEqual(few!.list);
    expect(new Set(more!.list.map(([, index]) => index)).size).toBe(60);
    for (const [template, index] of more!.list) {
      // The number beside each template is its place in the shared array, also for designs that
      // this search has only just made.
      expect(templates[index]).toBe(template);
      expect(template.cat).toBe('Print');
    }
    const logos = imTplList26('', 'Brand', 100);
    expect([logos.total, logos.list.length]).toEqual([16, 16]);
  });
});
