/** For Instagram, square. */
import { tplText as text } from '../../core';
import {
  makeFrameLayer as frame,
  makeIconLayer as icon,
  kicker,
  lines,
  makePillButton as pill,
  shade,
  makeSoftShadow as shadow,
  makeShapeLayer as shape,
} from './makers';
import type { FeaturedRow } from './row';

/**
 * Spread into each row right after its name, where `recordOf` takes the name of the size, the
 * width and the height by position. `as const` keeps the three as a tuple; without it they would
 * be an array of strings or numbers of no known length. As the page is square, equal fractions of
 * width and height give equal lengths, so circles have the same `w` and `h`, and pills can do
 * without a `ratio`, which is 1 by default.
 */
const POST = ['Instagram post', 1080, 1080] as const;

/**
 * Their order gives the numbers in the circles. Three rows end at 0.645 of the height, and the
 * gift icon begins at 0.755. A fourth would take 0.675 to 0.745 and just fit, a fifth would begin
 * at 0.775 and run into the icon. Each has a box from 0.165 to 0.545 of the width, which ends just
 * before the photo at 0.55, so keep them short.
 */
const GIVEAWAY = ['Follow us', 'Like this post', 'Tag two friends'];

/**
 * The title of the design says "Five ways", so it has to change along with the number of tips.
 * There is little room for more: the fifth line takes 0.71 to 0.764 of the height, while a sixth
 * would take 0.795 to 0.849 and reach into the box of the wave, which begins at 0.82.
 */
const SLEEP = [
  'No screens after ten',
  'A cool, dark room',
  'Up at the same time',
  'Coffee before noon only',
  'Ten slow breaths',
];

/**
 * Each row is read by position: name, size, page, layers, category, words for the tags and what to
 * look for in photos. Layers go from back to front: a white card comes before its photo, a shade
 * after the photo and before the letters. `pill` gives two layers and has to be spread, while the
 * other makers give one. An empty photo query is left out by `recordOf`; `addFeatured` then
 * guesses one from name and tags, but only if there is a frame. "Sleep tips" has none, so it stays
 * without.
 */
export const POSTS: readonly FeaturedRow[] = [
  [
    'Weekend sale',
    ...POST,
    { bg: '#f6e6da' },
    [
      shape('blob', [0.38, 0.02, 0.62, 0.66], '#ecc3ab', { seed: 3 }),
      frame([0.5, 0.14, 0.42, 0.74], { clip: 'arch', shadow: shadow(18, 40, 0.18) }),
      shape('sparkle', [0.41, 0.1, 0.07, 0.07], '#c58a5c'),
      shape('sparkle', [0.88, 0.82, 0.05, 0.05], '#c58a5c'),
      kicker('Weekend', { x: 0.07, y: 0.28, w: 0.4, size: 0.038, ls: 14, color: '#8a5a3c' }),
      text('Sale', {
        ...{ x: 0.06, y: 0.33, w: 0.44, size: 0.2, lh: 1, align: 'left' },
        ...{ font: 'Playfair Display', weight: 700, italic: true, color: '#3b2a22' },
      }),
      lines('Up to 40% off\nnew arrivals', {
        ...{ x: 0.07, y: 0.57, w: 0.4, size: 0.045, lh: 1.3, weight: 500, color: '#3b2a22' },
      }),
      ...pill('Shop now', [0.07, 0.76, 0.26, 0.075], { fill: '#3b2a22', color: '#f6e6da', size: 0.028 }),
    ],
    'Social',
    'sale fashion boutique shop discount',
    'fashion model',
  ],
  [
    'Autumn menu',
    ...POST,
    { bg: '#3b2318' },
    [
      shape('dots', [0.7, 0.06, 0.24, 0.24], '#8a5a3c', { cols: 6, dot: 0.14 }),
      shape('ellipse', [0.43, 0.35, 0.74, 0.74], '#e8b57c'),
      frame([0.455, 0.375, 0.69, 0.69], { clip: 'ellipse' }),
      kicker('New at the corner', { x: 0.08, y: 0.09, w: 0.6, size: 0.028, color: '#e8b57c' }),
      text('Autumn\nmenu', {
        ...{ x: 0.075, y: 0.135, w: 0.7, size: 0.16, lh: 0.98, align: 'left' },
        ...{ font: 'DM Serif Display', weight: 400, color: '#fbeedb' },
      }),
      lines('Maple latte\nSpiced cocoa\nChestnut tart', {
        ...{ x: 0.08, y: 0.57, w: 0.34, size: 0.037, lh: 1.7, color: '#fbeedb' },
      }),
      lines('Until 30 November', { x: 0.08, y: 0.88, w: 0.36, size: 0.028, color: '#e8b57c' }),
    ],
    'Social',
    'cafe coffee menu food restaurant autumn fall',
    'latte coffee cup',
  ],
  [
    'No excuses',
    ...POST,
    { bg: '#101010' },
    [
      frame([0, 0, 1, 1]),
      shade(90, 'rgba(0,0,0,.12)', 'rgba(0,0,0,.95)'),
      text('NO\nEXCUSES', {
        ...{ x: 0.065, y: 0.37, w: 0.9, size: 0.235, lh: 1.04, align: 'left' },
        ...{ font: 'Anton', weight: 400, color: '#ffffff' },
      }),
      lines('Morning run, 6.30, at the lake', { x: 0.07, y: 0.882, w: 0.6, size: 0.034, color: '#ffd23f' }),
      shape('squiggle', [0.74, 0.885, 0.19, 0.035], null, { waves: 4, stroke: { w: 8, c: '#ffd23f' } }),
    ],
    'Social',
    'fitness gym workout motivation sport',
    'gym workout',
  ],
  [
    'Pasta recipe',
    ...POST,
    { bg: '#f4c542' },
    [
      frame([0, 0, 1, 0.66]),
      shape('wave', [-0.02, 0.52, 1.04, 0.5], '#f4c542', { waves: 1, amp: 0.09, phase: 200 }),
      shape('burst', [0.7, 0.05, 0.25, 0.25], '#c8321e', { rot: 10 }),
      text('15\nmin', {
        ...{ x: 0.7, y: 0.11, w: 0.25, size: 0.062, lh: 1, rot: 10 },
        ...{ font: 'Montserrat', weight: 900, color: '#ffffff' },
      }),
      kicker('Dinner tonight', { x: 0.07, y: 0.655, w: 0.8, size: 0.028, color: '#7a2b0c' }),
      text('Lemon pasta', {
        ...{ x: 0.065, y: 0.7, w: 0.9, size: 0.122, lh: 1.2, align: 'left' },
        ...{ font: 'Pacifico', weight: 400, color: '#4a1c0a' },
      }),
      lines('Five ingredients and one pan. Save it for later.', {
        ...{ x: 0.07, y: 0.885, w: 0.88, size: 0.032, color: '#4a1c0a' },
      }),
    ],
    'Social',
    'recipe food cooking pasta dinner',
    'pasta dish',
  ],
  [
    'Travel diary',
    ...POST,
    { bg: '#e9e2d3' },
    [
      shape('rect', [0.07, 0.05, 0.49, 0.57], '#ffffff', { rot: -5, shadow: shadow(12, 34) }),
      frame([0.1, 0.08, 0.43, 0.45], { rot: -5 }),
      shape('rect', [0.46, 0.23, 0.47, 0.55], '#ffffff', { rot: 4, shadow: shadow(12, 34) }),
      frame([0.49, 0.26, 0.41, 0.43], { rot: 4 }),
      text('Santorini, day 3', {
        ...{ x: 0.08, y: 0.835, w: 0.88, size: 0.115, lh: 1.05, align: 'left' },
        ...{ font: 'Caveat', weight: 700, color: '#1f3f4d' },
      }),
      kicker('Greece', { x: 0.68, y: 0.09, w: 0.25, size: 0.028, align: 'right', color: '#8a4b22' }),
    ],
    'Social',
    'travel trip holiday vacation photo dump greece',
    'greece santorini',
  ],
  [
    'Podcast episode',
    ...POST,
    { bg: { a: '#5b21b6', b: '#db2777', ang: 135 } },
    [
      shape('blob', [0.4, -0.08, 0.72, 0.7], 'rgba(255,255,255,.14)', { seed: 5 }),
      shape('ellipse', [0.485, 0.065, 0.45, 0.45], '#ffffff'),
      frame([0.5, 0.08, 0.42, 0.42], { clip: 'ellipse' }),
      ...pill('Episode 42', [0.07, 0.09, 0.27, 0.075], { fill: '#ffffff', color: '#5b21b6', size: 0.032 }),
      text('Why birds sing at night', {
        ...{ x: 0.07, y: 0.57, w: 0.88, size: 0.116, lh: 1.06, align: 'left' },
        ...{ font: 'Sora', weight: 700, ls: -3, color: '#ffffff' },
      }),
      icon('mic', [0.068, 0.868, 0.05, 0.05], '#ffffff'),
      lines('New on Friday, wherever you listen', {
        x: 0.135,
        y: 0.872,
        w: 0.8,
        size: 0.034,
        color: '#ffffff',
      }),
    ],
    'Social',
    'podcast episode audio show interview',
    'podcast portrait',
  ],
  [
    'Just listed',
    ...POST,
    { bg: '#ffffff' },
    [
      frame([0, 0, 1, 0.62]),
      shape('rect', [0.07, 0.565, 0.3, 0.085], '#1d5c63'),
      kicker('Just listed', {
        x: 0.07,
        y: 0.59,
        w: 0.3,
        size: 0.028,
        ls: 5,
        align: 'center',
        color: '#ffffff',
      }),
      text('Cabin on the lake', {
        ...{ x: 0.066, y: 0.69, w: 0.9, size: 0.106, lh: 1.1, align: 'left' },
        ...{ font: 'DM Serif Display', weight: 400, color: '#14262b' },
      }),
      lines('2 bedrooms · jetty · 1,200 m² of garden', {
        ...{ x: 0.07, y: 0.825, w: 0.86, size: 0.034, weight: 500, color: '#3f555a' },
      }),
      lines('€385,000', { x: 0.07, y: 0.885, w: 0.5, size: 0.046, color: '#1d5c63' }),
    ],
    'Social',
    'real estate house home for sale listing property',
    'modern house exterior',
  ],
  [
    'Soft quote',
    ...POST,
    { bg: '#f3d9dc' },
    [
      frame([0, 0, 1, 1]),
      shape('rect', [0.12, 0.17, 0.76, 0.66], 'rgba(255,250,247,.93)', { shadow: shadow(16, 50, 0.14) }),
      shape('sparkle', [0.46, 0.225, 0.08, 0.08], '#b8566b'),
      text('Grow at the pace of flowers.', {
        ...{ x: 0.18, y: 0.345, w: 0.64, size: 0.112, lh: 1.04 },
        ...{ font: 'Cormorant Garamond', weight: 700, italic: true, color: '#57222f' },
      }),
      kicker('Monday note', { x: 0.18, y: 0.735, w: 0.64, size: 0.024, align: 'center', color: '#94405a' }),
    ],
    'Social',
    'quote motivation inspiration aesthetic flowers',
    'soft pink flowers',
  ],
  [
    'Giveaway',
    ...POST,
    { bg: '#ffd84d' },
    [
      shape('burst', [0.5, 0.27, 0.62, 0.62], '#ff7a59', { rot: 8 }),
      frame([0.55, 0.32, 0.5, 0.52], { clip: 'blob', seed: 4 }),
      text('Giveaway', {
        ...{ x: 0.065, y: 0.075, w: 0.9, size: 0.18, lh: 1.05, align: 'left' },
        ...{ font: 'Luckiest Guy', weight: 400, color: '#2a1a4a' },
      }),
      ...GIVEAWAY.flatMap((step, i) => {
        // The top of the circle, from which the number and the words take their own places, so
        // that a row moves as one. The rows begin at 0.375, 0.475 and 0.575; with circles 0.07
        // high, 0.03 stays free between them.
        const y = 0.375 + 0.1 * i;
        // Three layers for a step, which `flatMap` puts straight into the list of the design; with
        // `map` they would be nested arrays, in which `addFeatured` finds no `type`. The circle
        // comes first, to lie behind its number, which has the yellow of the page. The words are
        // 0.009 lower than the circle because their line is 0.038 × 1.35, about 0.051 high: half
        // of what is left of 0.07 is about 0.009.
        return [
          shape('ellipse', [0.07, y, 0.07, 0.07], '#2a1a4a'),
          text(`${i + 1}`, {
            x: 0.07,
            y: y + 0.014,
            w: 0.07,
            size: 0.038,
            font: 'Montserrat',
            color: '#ffd84d',
          }),
          lines(step, { x: 0.165, y: y + 0.009, w: 0.38, size: 0.038, color: '#2a1a4a' }),
        ];
      }),
      icon('gift', [0.07, 0.755, 0.16, 0.16], '#2a1a4a'),
    ],
    'Social',
    'giveaway contest win prize competition',
    'gift box',
  ],
  [
    'Live workshop',
    ...POST,
    { bg: '#10302b' },
    [
      shape('dots', [0.07, 0.31, 0.3, 0.2], '#2c5d53', { cols: 9, dot: 0.13 }),
      shape('ellipse', [0.48, 0.03, 0.56, 0.56], '#f2b84b'),
      frame([0.5, 0.05, 0.52, 0.52], { clip: 'ellipse' }),
      ...pill('Live online', [0.07, 0.09, 0.27, 0.072], { fill: '#f2b84b', color: '#10302b', size: 0.03 }),
      text('Draw your first comic', {
        ...{ x: 0.07, y: 0.595, w: 0.88, size: 0.106, lh: 1.04, align: 'left' },
        ...{ font: 'Bricolage Grotesque', weight: 800, ls: -2, color: '#ffffff' },
      }),
      lines('Thursday 14 May, 7 pm', { x: 0.07, y: 0.875, w: 0.5, size: 0.034, color: '#cfe5df' }),
      ...pill('Save a seat', [0.63, 0.85, 0.3, 0.09], { fill: '#ffffff', color: '#10302b' }),
      lines('with Ines Moreau', { x: 0.07, y: 0.2, w: 0.4, size: 0.034, color: '#cfe5df' }),
    ],
    'Social',
    'webinar workshop event live class online course',
    'professional portrait woman',
  ],
  [
    'Fresh bakery',
    ...POST,
    { bg: '#fbf3e4' },
    [
      shape('blob', [0.14, 0.33, 0.8, 0.76], '#f0c98d', { seed: 9 }),
      frame([0.2, 0.39, 0.68, 0.64], { clip: 'blob', seed: 9, shadow: shadow(18, 44, 0.2) }),
      shape('sparkle', [0.09, 0.36, 0.09, 0.09], '#c9702e'),
      shape('sparkle', [0.86, 0.3, 0.06, 0.06], '#c9702e'),
      kicker('Open from 7 every day', {
        x: 0.05,
        y: 0.06,
        w: 0.9,
        size: 0.028,
        align: 'center',
        color: '#8f4516',
      }),
      text('Still warm', {
        ...{ x: 0.05, y: 0.112, w: 0.9, size: 0.146, lh: 1.25 },
        ...{ font: 'Pacifico', weight: 400, color: '#5a2a10' },
      }),
      lines('Butter croissants, baked on the hour', {
        ...{ x: 0.05, y: 0.3, w: 0.9, size: 0.034, align: 'center', color: '#5a2a10' },
      }),
    ],
    'Social',
    'bakery bread cake pastry cafe shop food',
    'croissant bakery',
  ],
  [
    'Sleep tips',
    ...POST,
    { bg: '#1c2148' },
    [
      shape('dots', [0.55, 0.05, 0.4, 0.34], '#4a5296', { cols: 9, dot: 0.07 }),
      icon('moon', [0.78, 0.08, 0.15, 0.15], '#ffd98a'),
      text('Five ways to sleep better', {
        ...{ x: 0.075, y: 0.085, w: 0.66, size: 0.094, lh: 1.08, align: 'left' },
        ...{ font: 'Fredoka', weight: 700, color: '#ffffff' },
      }),
      ...SLEEP.flatMap((tip, i) => {
        // Lines begin at 0.37, 0.455, 0.54, 0.625 and 0.71. Each is 0.045 × 1.2 = 0.054 high,
        // which leaves 0.031 to the next, so a tip that wraps would run into the one below it. The
        // title above has room for two lines: they end at about 0.288, but a third would end at
        // about 0.39, below the top of the first tip.
        const y = 0.37 + 0.085 * i;
        // What the number and its tip have in common. The same top, size, line height and font
        // keep them on one line though their weights differ. `as const` keeps `align` as the
        // literal "left", where it would else widen to any string.
        const row = { y, size: 0.045, lh: 1.2, font: 'Fredoka', align: 'left' } as const;
        // The shared values are spread first, so whatever a layer sets after them wins. The number
        // has 0.08 to 0.14 of the width and the tip begins at 0.145, so tips line up below each
        // other whatever the width of the digit. With two layers for each tip, the five make ten
        // in the list.
        return [
          text(`${i + 1}`, { ...row, x: 0.08, w: 0.06, weight: 700, color: '#ffd98a' }),
          text(tip, { ...row, x: 0.145, w: 0.8, weight: 400, color: '#ffffff' }),
        ];
      }),
      shape('wave', [-0.02, 0.82, 1.04, 0.2], '#6f78c4', { waves: 2, amp: 0.2 }),
    ],
    'Social',
    'tips health sleep wellness list carousel advice',
    '',
  ],
];
