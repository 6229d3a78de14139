/** For Instagram stories. Nothing to read lies where the app has its own buttons, above and below. */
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
 * Spread after the name, this fills the second, third and fourth places of a row: size name, width
 * and height. `as const` is what makes that possible, because a plain array has no fixed length or
 * order of types and could not be spread into a tuple. Changing the size here is not enough to
 * move the designs to another format. The boxes below are shares of the page tuned for 1080 ×
 * 1920: the circle in "This or that" is 0.4 × 1080 = 432 px wide and 0.225 × 1920 = 432 px high,
 * and would become an oval on other proportions.
 */
const STORY = ['Instagram story', 1080, 1920] as const;
/**
 * Width over height, 0.5625, which the pill buttons receive together with their box. It is written
 * out a second time rather than taken from STORY, so the two have to be changed together. It also
 * helps when adding a shape by hand: a share of the width times this number is the share of the
 * height that covers the same pixels. The burst of the flash sale is 0.88 wide and 0.88 × 0.5625 =
 * 0.495 high, and the large sparkle of the linen edit is 0.16 by 0.09. Several others are rounded,
 * such as 0.12 by 0.068.
 */
const ratio = 1080 / 1920;

/**
 * Words and buttons keep between 0.1 and about 0.9 of the height, the lowest pill ending at 0.845
 * + 0.058 = 0.903, while photos and shapes may run to the edges or past them. Order in a layer
 * list matters, since words need their ground beneath them: the white lines of "Slow mornings" at
 * 0.8 and 0.85 are seen on the brown semi, which starts at 0.53. Over full photos a shade does
 * this, with its opaque colour second where the words are low and first where they are high. In
 * "This or that" the circle is centred on 0.5, the seam of the two photos.
 */
export const STORIES: readonly FeaturedRow[] = [
  [
    'New collection',
    ...STORY,
    { bg: '#e7ded0' },
    [
      kicker('Just in', { x: 0.08, y: 0.1, w: 0.84, size: 0.034, align: 'center', color: '#7a4b2a' }),
      text('The linen edit', {
        ...{ x: 0.04, y: 0.123, w: 0.92, size: 0.148, lh: 1.1 },
        ...{ font: 'Cormorant Garamond', weight: 700, italic: true, color: '#33271e' },
      }),
      frame([0.14, 0.25, 0.72, 0.51], { clip: 'arch', shadow: shadow(20, 60, 0.16) }),
      shape('sparkle', [0.76, 0.245, 0.16, 0.09], '#b4693c'),
      lines('Twelve pieces for warm days', {
        ...{ x: 0.08, y: 0.788, w: 0.84, size: 0.042, align: 'center', weight: 500, color: '#33271e' },
      }),
      ...pill('See them all', [0.29, 0.84, 0.42, 0.056], {
        fill: '#33271e',
        color: '#fbf5ea',
        size: 0.04,
        ratio,
      }),
    ],
    'Social',
    'fashion collection new shop clothing story',
    'fashion woman linen',
  ],
  [
    'Live music night',
    ...STORY,
    { bg: '#120b26' },
    [
      frame([0, 0, 1, 1]),
      shade(90, 'rgba(18,11,38,.1)', 'rgba(18,11,38,1)'),
      text('Live music night', {
        ...{ x: 0.075, y: 0.47, w: 0.9, size: 0.235, lh: 0.92, align: 'left' },
        ...{ font: 'Bebas Neue', weight: 400, color: '#ffffff' },
      }),
      lines('Friday 18 October, 9 pm', { x: 0.08, y: 0.772, w: 0.85, size: 0.054, color: '#ff9bc8' }),
      lines('The Blue Door, Harbour Street 12', {
        ...{ x: 0.08, y: 0.812, w: 0.85, size: 0.04, weight: 500, color: '#ffffff' },
      }),
      lines('Free entry until 10', { x: 0.08, y: 0.846, w: 0.85, size: 0.04, weight: 500, color: '#ffffff' }),
    ],
    'Social',
    'concert music gig event party night club live',
    'concert crowd lights',
  ],
  [
    'This or that',
    ...STORY,
    { bg: '#ffd9e2' },
    [
      frame([0, 0, 1, 0.5]),
      frame([0, 0.5, 1, 0.5]),
      shape('ellipse', [0.3, 0.3875, 0.4, 0.225], '#d81e5b'),
      text('or', {
        ...{ x: 0.3, y: 0.445, w: 0.4, size: 0.17, lh: 1.1 },
        ...{ font: 'Pacifico', weight: 400, color: '#ffffff' },
      }),
      ...['This one', 'That one'].map((words, i) =>
        text(words, {
          ...{ x: 0.26, y: 0.262 + 0.405 * i, w: 0.48, size: 0.085, lh: 1.5 },
          ...{ font: 'Fredoka', weight: 700, color: '#6b0f2e', bgc: '#ffffff' },
        }),
      ),
      text('Tap your favourite', {
        ...{ x: 0.22, y: 0.13, w: 0.56, size: 0.05, lh: 1.6 },
        ...{ font: 'Fredoka', weight: 700, color: '#ffffff', bgc: '#d81e5b' },
      }),
    ],
    'Social',
    'poll this or that vote interactive story game',
    'dessert',
  ],
  [
    'Flash sale',
    ...STORY,
    { bg: { a: '#ff7a18', b: '#ff2e63', ang: 160 } },
    [
      shape('burst', [0.06, 0.235, 0.88, 0.495], '#ffe14d', { rot: 6 }),
      kicker('Today only', {
        x: 0.08,
        y: 0.14,
        w: 0.84,
        size: 0.056,
        align: 'center',
        ls: 14,
        color: '#3a0a1e',
      }),
      text('Flash\nsale', {
        ...{ x: 0.08, y: 0.365, w: 0.84, size: 0.235, lh: 0.92, rot: -6 },
        ...{ font: 'Bangers', weight: 400, color: '#c4103f' },
      }),
      text('30% off everything\nuntil midnight', {
        ...{ x: 0.1, y: 0.755, w: 0.8, size: 0.058, lh: 1.25 },
        ...{ font: 'Montserrat', weight: 700, color: '#3a0a1e' },
      }),
      ...pill('Shop now', [0.3, 0.845, 0.4, 0.058], { fill: '#3a0a1e', color: '#ffffff', size: 0.042, ratio }),
      shape('sparkle', [0.08, 0.2, 0.15, 0.085], '#ffffff'),
      shape('sparkle', [0.8, 0.67, 0.12, 0.068], '#ffffff'),
    ],
    'Social',
    'sale flash discount offer deal countdown shop',
    '',
  ],
  [
    'Bali guide',
    ...STORY,
    { bg: '#0d2b33' },
    [
      frame([0, 0, 1, 1]),
      shade(90, 'rgba(4,24,32,1)', 'rgba(4,24,32,.1)'),
      icon('pin', [0.07, 0.118, 0.09, 0.05], '#ffd23f'),
      text('Bali in\nfive days', {
        ...{ x: 0.08, y: 0.178, w: 0.88, size: 0.175, lh: 1, align: 'left' },
        ...{ font: 'DM Serif Display', weight: 400, color: '#ffffff' },
      }),
      lines('Beaches, temples, and where to eat', {
        ...{ x: 0.085, y: 0.384, w: 0.88, size: 0.044, lh: 1.3, color: '#ffffff' },
      }),
      ...pill('Read the guide', [0.24, 0.83, 0.52, 0.06], {
        fill: '#ffd23f',
        color: '#0d2b33',
        size: 0.043,
        ratio,
      }),
    ],
    'Social',
    'travel guide trip holiday beach story bali',
    'bali beach',
  ],
  [
    'Ask me anything',
    ...STORY,
    { bg: '#cdb9ff' },
    [
      shape('blob', [-0.3, -0.06, 0.95, 0.52], '#ff9fb9', { seed: 7 }),
      shape('blob', [0.38, 0.6, 0.95, 0.52], '#ffdf6b', { seed: 12 }),
      shape('bubble', [0.09, 0.3, 0.82, 0.37], '#2b1a5e', { shadow: shadow(20, 50, 0.2) }),
      text('Ask me anything', {
        ...{ x: 0.14, y: 0.35, w: 0.72, size: 0.142, lh: 1.04 },
        ...{ font: 'Fredoka', weight: 700, color: '#ffffff' },
      }),
      lines('I answer until tonight', {
        x: 0.1,
        y: 0.7,
        w: 0.8,
        size: 0.054,
        align: 'center',
        color: '#2b1a5e',
      }),
      shape('sparkle', [0.74, 0.18, 0.15, 0.085], '#2b1a5e'),
      shape('sparkle', [0.13, 0.79, 0.1, 0.056], '#2b1a5e'),
    ],
    'Social',
    'questions q&a ask me anything story interactive',
    '',
  ],
  [
    'Slow mornings',
    ...STORY,
    { bg: '#e9dfcf' },
    [
      shape('semi', [-0.2, 0.53, 1.4, 0.47], '#a8643a'),
      frame([0.13, 0.31, 0.74, 0.46], { clip: 'arch' }),
      text('Slow\nmornings', {
        ...{ x: 0.05, y: 0.105, w: 0.9, size: 0.165, lh: 1.02 },
        ...{ font: 'Playfair Display', weight: 700, italic: true, color: '#4a2c1a' },
      }),
      lines('Coffee first. Messages later.', {
        ...{ x: 0.08, y: 0.8, w: 0.84, size: 0.05, align: 'center', color: '#ffffff' },
      }),
      kicker('Sunday routine', { x: 0.08, y: 0.85, w: 0.84, size: 0.032, align: 'center', color: '#ffffff' }),
    ],
    'Social',
    'wellness morning routine calm yoga lifestyle self care',
    'morning coffee window',
  ],
];
