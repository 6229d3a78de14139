/*
 * Lays out whole pages with made-up letter widths, so that the results do not depend on installed
 * fonts. The main test takes each layout through the sizes in `GEN_SIZES` with three topics, one
 * usual, one far too long and one almost empty, and `faultsOf` turns what went wrong into
 * sentences, so a failure says which words collide. Later tests pin single behaviours: title
 * sizes, quotes, line breaks, contrast, logos, cards and text blocks. The fake canvas has to be in
 * place before anything is measured, which is why it is set up in `beforeAll`.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest';
import {
  BASE_FONT_PAIRS,
  BASE_PALETTES,
  type DesignLayout,
  type DesignTopic,
  type PageDraft,
} from '../../core';
import { BASE_LAYOUTS, type Brand, type ContactCard, GEN_SIZES, genBusinessCard, genLogo } from '.';
import { ADDED_LAYOUTS } from './added';
import { textBlock } from './kit/blocks';
import { contrast, READABLE } from './kit/colours';
import { inkBox, type Made, PATTERN, type Text } from './kit/layers';

/** Letters are a little more than half as wide as they are high, and capitals 0.7 of the size. */
beforeAll(() => {
  // One object serves all callers, and `measureText` reads the font and spacing that were last set
  // on it, as a real context does.
  const context = {
    font: '',
    letterSpacing: '0px',
    measureText(text: string) {
      // The size comes out of the CSS font text, so "700 1000px Inter" gives 1000. A font without
      // a size in pixels would throw here.
      const size = Number(/([\d.]+)px/.exec(this.font)![1]);
      // At 1000 pixels and no spacing, a word of four letters is 2200 wide, whichever font it
      // names.
      const width = text.length * (0.55 * size + Number.parseFloat(this.letterSpacing));
      return { width, actualBoundingBoxAscent: 0.4 * size, actualBoundingBoxDescent: 0.3 * size };
    },
  };
  // Any element that is created hands out this context, whatever its kind.
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => context }) });
});

const sale: DesignTopic = {
  ...{
    label: 'Sale',
    k: 'Limited time',
    t: 'Summer Sale',
    s: 'Up to 50% off everything, in store and online.',
  },
  ...{ c: 'Shop now', n: '50%', d: 'Ends Sunday at midnight', ic: 'tag', q: 'summer fashion' },
  l: ['Free shipping over €40', 'Easy 30-day returns', 'New styles every week'],
};
/**
 * Has what strains a layout: a very long word, a line break, a separator between two facts, and an
 * empty item at the end of the list.
 */
const long: DesignTopic = {
  ...{ label: 'AI', k: 'Live jazz night at the old harbour', ic: 'star', n: '1,000,000' },
  t: 'An Unforgettable Evening of Improvised Jazz and Counterrevolutionary Conversation',
  s: 'Four of the city’s finest musicians meet on one small stage for a night of standards and surprises. '.repeat(
    3,
  ),
  c: 'Reserve your table for the whole family today',
  d: 'Friday 21 March, doors open at 7:30 pm\nThe Blue Door, Harbour Street 112',
  l: ['Dinner and drinks are served at your table. '.repeat(3), 'Students and seniors pay half the price', ''],
  q: 'Four of the city’s finest musicians meet on one small stage.',
  a: 'Friday 21 March, doors open at 7:30 pm · The Blue Door, Harbour Street 112',
};
/**
 * Only the title has words, so the layouts must cope with everything else being empty.
 */
const bare: DesignTopic = {
  ...{ label: 'AI', k: '', t: 'Yoga', s: '', c: '', n: '', d: '', l: ['', '', ''], ic: 'star', q: '', a: '' },
};

/**
 * Large pattern letters are left out, because they may run off the page and under words.
 */
const textsOf = ({ layers }: Pick<PageDraft, 'layers'>) =>
  layers.filter(({ type, name }) => type === 'text' && name !== PATTERN) as Text[];

/** Words that leave the page or their box, or stand on others. */
function faultsOf(page: PageDraft, W: number, H: number): string[] {
  // Measured by ink: the boxes of two texts may overlap where neither has letters.
  const boxes = textsOf(page).map((text) => ({ text, ...inkBox(text) }));
  return boxes.flatMap(({ text, x, y, w, h }, i) => {
    const inside = x >= 0 && y >= 0 && x + w <= W && y + h <= H && w > 0 && text.size > 0;
    // Looks only at later texts, so a pair is reported once. Sideways a pixel of overlap is let
    // through, and up and down a tenth of the first text's height: 5 pixels for one that is 50
    // high.
    const over = boxes
      .slice(i + 1)
      .filter((b) => x < b.x + b.w - 1 && b.x < x + w - 1 && y < b.y + b.h - 0.1 * h && b.y < y + h - 0.1 * h);
    return [
      ...(inside ? [] : [`"${text.text}" is outside`]),
      ...over.map((other) => `"${text.text}" is over "${other.text.text}"`),
    ];
  });
}

/**
 * An added layout would replace a base one of the same name.
 */
const LAYOUTS: Readonly<Record<string, DesignLayout>> = { ...BASE_LAYOUTS, ...ADDED_LAYOUTS };

const page = (name: string, size: string, topic: DesignTopic, palette = 0, fonts = 0) => {
  // A size is found by its name, and a name that is not in the list fails right here.
  const [, w, h] = GEN_SIZES.find(([known]) => known === size)!;
  return LAYOUTS[name]!(w, h, BASE_PALETTES[palette]!, BASE_FONT_PAIRS[fonts]!, topic);
};
/**
 * Finds a text by its exact words, so one that was given another line break is not found.
 */
const textOf = (made: PageDraft, words: string) => textsOf(made).find(({ text }) => text === words);

describe.each(Object.keys(LAYOUTS))('the layout "%s"', (name) => {
  it('has room for short and long words on every page', () => {
    for (const [size, w, h] of GEN_SIZES) {
      for (const topic of [sale, long, bare]) {
        expect(faultsOf(page(name, size, topic), w, h), `${size}, ${topic.t}`).toEqual([]);
      }
    }
  });
});

// Guards the sizes against unnoticed changes; they depend on the letter widths above, so other
// widths there need other numbers here.
it.each([
  ['Email header', 'Summer Sale', 104],
  ['YouTube thumbnail', 'Summer Sale', 144],
  ['Instagram story', 'Yard Sale', 158],
])('the title in the middle of a page "%s", "%s", is %d pixels high', (size, t, pixels) => {
  expect(Math.round(textOf(page('centered', size, { ...sale, t }), t)!.size)).toBe(pixels);
});

it('a quote is what was said, or else the title, and in letters that sentences can be read in', () => {
  const said = { ...sale, q: 'Begin before you are ready.', a: 'Nora Lind' };
  // Looked up by name, so that the order of the pairs may change.
  const bebas = BASE_FONT_PAIRS.findIndex(([font]) => font === 'Bebas Neue');
  expect(textOf(page('quote', 'Instagram post', said, 0, bebas), said.q)).toMatchObject({
    font: 'Playfair Display',
  });
  // This topic's `q` is not taken for a quote without an `a` to say whose it is: the title stands
  // in its place, with the date below.
  expect(textsOf(page('quote', 'Instagram post', sale)).map(({ text }) => text)).toEqual([sale.t, sale.d]);
});

it('a line with several facts breaks between them', () => {
  const facts = 'Friday 21 March, 8 pm · Harbour Street 112';
  // Two parts on two lines make one part a line, so the first dot turns into the break.
  expect(textsOf(page('circlePhoto', 'Poster (A3)', { ...sale, a: facts })).at(-1)!.text).toBe(
    'Friday 21 March, 8 pm\nHarbour Street 112',
  );
});

it('words on a page of any palette can be read', () => {
  for (const [i] of BASE_PALETTES.entries()) {
    const made = page('centered', 'Instagram post', sale, i);
    // These must be drawn word for word, or `textOf` finds nothing and the test fails.
    for (const words of [sale.k, sale.t, sale.s]) {
      const { color } = textOf(made, words)!;
      expect(contrast(color as string, made.bg!), `${words}, palette ${i}`).toBeGreaterThan(READABLE);
    }
  }
});

it('logos and cards hold long names, and say nothing twice', () => {
  const [palette, fonts] = [BASE_PALETTES[10]!, BASE_FONT_PAIRS[4]!];
  const brand: Brand = ['Hawthorne & Whitfield Architecture', 'Buildings that last for ages', 'home'];
  // The room is given twice, with an empty entry between, to try both repeated and absent details.
  const card: ContactCard = ['Maximiliana van der Westhuizen', 'Interior designer', 'Room 9', '', 'Room 9'];
  for (const variant of [0, 1, 2]) {
    expect(faultsOf(genLogo(variant, 1000, 1000, palette, fonts, brand), 1000, 1000)).toEqual([]);
    const made = genBusinessCard(variant, 1050, 600, palette, fonts, card);
    expect(faultsOf(made, 1050, 600)).toEqual([]);
    if (variant !== 1) expect(textOf(made, 'Room 9')).toBeDefined();
  }
  // The initials keep the case they have in the name, one from each of its four words.
  expect(textOf(genBusinessCard(2, 1050, 600, palette, fonts, card), 'MvdW')).toBeDefined();
});

it('a block of words keeps to its box, and says where it ends', () => {
  const box = { x: 100, y: 200, w: 500, h: 400 };
  const block = textBlock(long, BASE_PALETTES[0]!, BASE_FONT_PAIRS[0]!, box, {
    f: 'ktsdcl',
    va: 'bot',
    lm: 'num',
  });
  const ends = block.layers.map(({ y, h }: Made) => y + h);
  expect(Math.max(...ends)).toBeCloseTo(block.y1);
  // The box ends at 200 + 400, and the block stands on that edge.
  expect(block.y1).toBeCloseTo(600);
  // Long words must shrink or be left out rather than climb over the top of the box.
  expect(Math.min(...block.layers.map(({ y }) => y))).toBeGreaterThanOrEqual(200);
  // Without options the single title stands in the middle of the box, at 200 + 400 / 2.
  const alone = textBlock(bare, BASE_PALETTES[0]!, BASE_FONT_PAIRS[0]!, box);
  expect(alone.layers).toHaveLength(1);
  expect(alone.layers[0]!.y + alone.layers[0]!.h / 2).toBeCloseTo(400);
});
