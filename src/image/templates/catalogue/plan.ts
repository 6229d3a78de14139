/** Which of the base topics come in which format and layout, and the cards, logos and documents. */
import type { DesignTemplate } from '../../core';
import { GEN_SIZES, genBusinessCard, genLogo } from '../layouts';
import { genA4Document } from '../layouts/added/document';
import { BASE_TOPICS } from '../topics';
import { SAMPLE_BRANDS, SAMPLE_PEOPLE } from '../topics/documents';
import { MADE_FOR } from './made-for';
import { type CatalogueFormat, fontsAt, makeGenTemplate, paletteAt, topicTemplate } from './record';

const BUSINESS_CARD: CatalogueFormat = ['Business card', 1050, 600, 'Print'];
const LOGO: CatalogueFormat = ['Logo', 1000, 1000, 'Brand'];
const A4: CatalogueFormat = ['A4 document', 2480, 3508, 'Print'];

/**
 * Looked up by the name of the size, for templates that were there before; those made below take
 * the category straight from their format.
 */
const SIZE_CATEGORIES = new Map(
  [...GEN_SIZES, BUSINESS_CARD, LOGO, A4].map(([size, , , category]) => [size, category]),
);

/** For each format a layout and a topic, and so on. */
const GEN_PLAN: Readonly<Record<string, string>> = {
  'Instagram post':
    'centered sale, photoFull travel, bigNumber thanks, quote quote, list tips, blobs launch, band sale, circlePhoto hiring, split business, photoTop food, left course, border event, centered gaming, bigNumber fitness',
  'Instagram story':
    'photoFull launch, centered party, list travel, quote quote, bigNumber sale, blobs podcast, photoTop home, band event, circlePhoto thanks, split fitness, border wedding, left hiring',
  'YouTube thumbnail':
    'photoTop travel, bigNumber business, left course, band gaming, split fitness, photoFull food, circlePhoto podcast, centered tips, blobs launch, bigNumber tips, photoTop gaming, list business',
  'Facebook post':
    'centered event, left sale, photoTop food, split home, quote quote, bigNumber thanks, blobs course, circlePhoto hiring, band party, list tips, photoFull travel, border wedding',
  'LinkedIn post':
    'split business, list hiring, bigNumber business, quote quote, left course, circlePhoto podcast, centered thanks, blobs launch, photoTop event, list tips, border course, band hiring',
  'Pinterest pin':
    'photoTop food, list travel, photoFull home, quote quote, bigNumber tips, centered fitness, split course, blobs party, circlePhoto podcast, border wedding, band sale, left launch',
  'X header':
    'left business, centered podcast, blobs launch, split course, photoTop travel, bigNumber thanks, circlePhoto hiring, quote quote, band gaming, border event, list business, photoFull food',
  'YouTube banner':
    'centered gaming, left podcast, blobs course, split travel, photoFull travel, bigNumber fitness, circlePhoto podcast, band launch, photoTop food, list tips, quote quote, border business',
  'Facebook cover':
    'left home, centered event, blobs party, split business, photoTop food, bigNumber sale, circlePhoto hiring, band sale, photoFull travel, list course, quote quote, border wedding',
  'Email header':
    'centered sale, left launch, blobs thanks, split course, photoTop food, bigNumber sale, band event, circlePhoto podcast, photoFull travel, list business, quote quote, border party',
  'Presentation (16:9)':
    'left business, split launch, bigNumber business, list tips, quote quote, photoTop travel, circlePhoto hiring, centered course, blobs thanks, photoFull home, border event, band sale, list business, split course',
  'Poster (A3)':
    'centered event, photoTop food, band sale, blobs party, bigNumber fitness, photoFull travel, border wedding, list course, split gaming, circlePhoto podcast, left hiring, quote quote',
  'Flyer (A5)':
    'photoTop home, list fitness, centered sale, band party, split course, blobs event, bigNumber food, circlePhoto hiring, left business, photoFull travel, border event, quote quote',
  'Invitation (5×7 in)':
    'border wedding, border party, centered party, blobs party, photoTop wedding, circlePhoto wedding, border event, split party, photoFull wedding, band party, bigNumber party, quote wedding',
  Postcard:
    'photoFull travel, split travel, border wedding, centered thanks, blobs party, photoTop home, bigNumber sale, left event, circlePhoto thanks, quote quote, band sale, list travel',
};

/**
 * All formats' entries form one run of slots, so the index goes on from format to format instead
 * of beginning anew. An entry added in the middle therefore changes the colours and fonts of all
 * slots after it.
 */
function planTemplates(): DesignTemplate[] {
  // Each format's name has to be a key of the plan, or split throws on undefined. "centered sale"
  // becomes the format, then centered as layout and sale as topic key.
  const slots = GEN_SIZES.flatMap((format) =>
    GEN_PLAN[format[0]]!.split(', ').map((pair) => [format, ...pair.split(' ')] as const),
  );
  return slots.map(([format, layout, key], i) => {
    const topic = BASE_TOPICS[key!]!;
    // Slot 0 asks for palette place 3 and font place 1, slot 1 for 8 and 8; places past the last
    // row wrap around. The quote topic alone is named by its label, the others by their t.
    return topicTemplate(key === 'quote' ? topic.label : topic.t, format, layout!, topic, [
      5 * i + 3,
      7 * i + 1,
    ]);
  });
}

const CARDS = 12;

function businessCards(): DesignTemplate[] {
  return Array.from({ length: CARDS }, (_, i) => {
    // People come round again when there are fewer of them than cards; any beyond the number of
    // cards get none.
    const person = SAMPLE_PEOPLE[i % SAMPLE_PEOPLE.length]!;
    const palette = paletteAt(3 * i + 4);
    const fonts = fontsAt(5 * i + 2);
    const [, w, h] = BUSINESS_CARD;
    // Nothing is drawn until gen is called. The first argument runs 0, 1, 2, 0 and so on, so each
    // value serves four of the twelve cards. With person[1] among the tags, a search that names
    // the size and that word can put the card first.
    return makeGenTemplate(
      person[0],
      BUSINESS_CARD,
      [fonts[0], fonts[2]],
      () => genBusinessCard(i % 3, w, h, palette, fonts, person),
      `card contact ${person[1]}`,
    );
  });
}

/**
 * There are as many logos as brands, and the index reaches genLogo without wrapping. It also picks
 * the looks: brand 2 gets palette place 12 and font place 11, so a brand inserted earlier changes
 * every later logo.
 */
function logos(): DesignTemplate[] {
  return SAMPLE_BRANDS.map((brand, i) => {
    const palette = paletteAt(5 * i + 2);
    const fonts = fontsAt(3 * i + 5);
    const [, w, h] = LOGO;
    return makeGenTemplate(
      brand[0],
      LOGO,
      [fonts[0], fonts[2]],
      () => genLogo(i, w, h, palette, fonts, brand),
      `logo brand ${brand[1]}`,
    );
  });
}

/** The kind of document, and rows of the palettes and font pairs. */
const A4_DOCUMENTS = [
  ['Restaurant menu', 0, 4, 9],
  ['Letterhead', 1, 7, 8],
  ['Certificate', 2, 1, 2],
  ['Café menu', 0, 9, 5],
  ['Company letter', 1, 11, 4],
  ['Award certificate', 2, 0, 11],
] as const;

/**
 * The name doesn't reach the page: both menus call genA4Document with variant 0 and differ there
 * only in palette and fonts.
 */
function documents(): DesignTemplate[] {
  return A4_DOCUMENTS.map(([name, variant, palettePlace, fontsPlace]) => {
    const palette = paletteAt(palettePlace);
    const fonts = fontsAt(fontsPlace);
    const [, w, h] = A4;
    // Fonts are listed up front because the template holds no layers yet to read them from, so the
    // two fixed ones are named beside those of the pair.
    return makeGenTemplate(
      name,
      A4,
      [fonts[0], fonts[2], 'Great Vibes', 'Playfair Display'],
      () => genA4Document(variant, w, h, palette, fonts),
      `document ${name}`,
    );
  });
}

/** Gives those that are there a category and tags, and adds designs from the base topics, cards, logos and documents. */
export function addPlanTemplates(templates: DesignTemplate[]): void {
  // This has to run before the push below: it overwrites tags, and the new designs would lose the
  // topic labels that addOccasions looks for.
  for (const template of templates) {
    const [name, size] = template;
    // A name without an entry adds no words, and trim then removes the blank left at the end.
    const { words = '', photos } = MADE_FOR[name] ?? {};
    template.cat = SIZE_CATEGORIES.get(size) ?? 'Social';
    template.tags = `${name} ${size} ${words}`.trim();
    // Set here, the query stays as it is in addOccasions, which fills in only missing ones.
    if (photos) template.photoQ = photos;
  }
  // Appending keeps the places of the templates that were there.
  templates.push(...planTemplates(), ...businessCards(), ...logos(), ...documents());
}
