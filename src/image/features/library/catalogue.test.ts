/*
 * Checks the order, the filters and the removal of duplicates in findFonts on a small catalogue
 * made by hand, so nothing is fetched. Each case replaces some fields of one shared search.
 */
import { expect, test } from 'vitest';
import { type FontCatalogue, type FontEntry, type FontSearch, findFonts } from './catalogue';

const entry = (family: string, category: string): [string, FontEntry] => [
  family,
  { family, category, weights: [400], styles: ['normal'], subsets: ['latin'] },
];
/**
 * Not in alphabetical order, so that the expected lists prove the sorting: Alegreya is entered
 * last but comes before Zilla Slab.
 */
const catalogue: FontCatalogue = new Map([
  entry('Zilla Slab', 'serif'),
  entry('Lora', 'serif'),
  entry('Inter', 'sans-serif'),
  entry('Alegreya', 'serif'),
]);
const all: FontSearch = {
  own: ['My Brand'],
  usual: ['Inter', 'Lora', 'Unlisted'],
  catalogue,
  category: '',
  words: '',
};

test.each<[string, Partial<FontSearch>, string[]]>([
  ['everything once, by place', {}, ['My Brand', 'Inter', 'Lora', 'Unlisted', 'Alegreya', 'Zilla Slab']],
  [
    'own fonts in every category, unlisted ones in none',
    { category: 'serif' },
    ['My Brand', 'Lora', 'Alegreya', 'Zilla Slab'],
  ],
  ['words in any letters', { words: ' LOR' }, ['Lora']],
  ['without a catalogue', { catalogue: new Map(), words: 'in' }, ['Inter']],
])('%s', (_, given, expected) => {
  expect(findFonts({ ...all, ...given })).toEqual(expected);
});
