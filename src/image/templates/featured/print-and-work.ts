/** For paper, for work, and for the longer posts of other sites. */
import { tplText as text } from '../../core';
import {
  makeFrameLayer as frame,
  makeIconLayer as icon,
  kicker,
  lines,
  makePillButton as pill,
  makeSoftShadow as shadow,
  makeShapeLayer as shape,
} from './makers';
import type { FeaturedRow } from './row';

/**
 * Each pair is an icon sign and the promise beside it, laid out as rows of the yoga flyer below.
 * `as const` keeps every row a fixed pair, so destructuring gives two definite strings. The flyer
 * has room for three rows: with the spacing used there, the last icon ends at 0.83 + 0.0423 =
 * 0.8723 of the height, and the contact line starts at 0.915. A fourth row would run from 0.895 to
 * 0.9373, across that line, so adding one also means tightening the step or moving the contact
 * line.
 */
const RETREAT = [
  ['sun', 'Yoga twice a day'],
  ['leaf', 'Meals from the garden'],
  ['moon', 'Quiet after nine'],
] as const;

/**
 * Rows are read by position, so the inline tuple of name, size name, width and height stays first,
 * and its `as const` lets the spread fill those four places. Boxes are [x, y, w, h] in shares of
 * the page, and later layers lie above earlier ones: in the grand opening, an ellipse in the page
 * colour covers the photo's straight left edge. Shapes may bleed past 0 and 1, as the waves do
 * from -0.05 to 1.05. The photo query is empty exactly where a design has no frame. A pill's
 * `ratio` has to match its own page, here 1200 / 630.
 */
export const PRINT_AND_WORK: readonly FeaturedRow[] = [
  [
    ...(['Summer festival', 'Poster (A3)', 3508, 4961] as const),
    { bg: { a: '#ff9a3c', b: '#ff2e63', ang: 180 } },
    [
      shape('ellipse', [0.16, 0.27, 0.68, 0.4808], '#ffe14d'),
      shape('wave', [-0.05, 0.55, 1.1, 0.5], '#ff6b57', { waves: 1.5, amp: 0.1, phase: 40 }),
      shape('wave', [-0.05, 0.63, 1.1, 0.42], '#b3164f', { waves: 1.5, amp: 0.12, phase: 170 }),
      shape('wave', [-0.05, 0.72, 1.1, 0.33], '#3a0f3d', { waves: 1.5, amp: 0.14, phase: 300 }),
      text('SUMMER\nFESTIVAL', {
        ...{ x: 0.05, y: 0.055, w: 0.9, size: 0.225, lh: 1.06 },
        ...{ font: 'Anton', weight: 400, color: '#3a0f3d' },
      }),
      text('12 to 14 July', {
        ...{ x: 0.1, y: 0.425, w: 0.8, size: 0.075, lh: 1.1 },
        ...{ font: 'Montserrat', weight: 900, color: '#3a0f3d' },
      }),
      lines('Nina Vale · The Tall Boats · Low Sun', {
        ...{ x: 0.05, y: 0.85, w: 0.9, size: 0.038, align: 'center', color: '#ffffff' },
      }),
      lines('Riverside meadow, doors at 4 pm', {
        ...{ x: 0.05, y: 0.9, w: 0.9, size: 0.032, align: 'center', color: '#ffd5c2' },
      }),
    ],
    'Print',
    'poster festival music summer event concert',
    '',
  ],
  [
    ...(['Yoga retreat', 'Flyer (A5)', 1748, 2480] as const),
    { bg: '#eef0e4' },
    [
      shape('blob', [0.3, -0.08, 0.95, 0.66], '#c5d3b0', { seed: 14 }),
      frame([0.42, 0.07, 0.5, 0.5], { clip: 'arch' }),
      text('Three days to breathe', {
        ...{ x: 0.078, y: 0.595, w: 0.9, size: 0.1, lh: 1.1, align: 'left' },
        ...{ font: 'Cormorant Garamond', weight: 700, color: '#24382a' },
      }),
      lines('Yoga retreat\n5 to 7 June\nMill House, Elmwater', {
        ...{ x: 0.08, y: 0.14, w: 0.34, size: 0.034, lh: 1.6, color: '#24382a' },
      }),
      ...RETREAT.flatMap(([sign, promise], i) => {
        // The step of 0.065 puts the rows at 0.7, 0.765 and 0.83 of the height, about 161 px apart
        // on a page 2480 px high. Both layers of a row are placed from this one value, so changing
        // 0.7 moves the list as a whole and changing 0.065 opens or closes it, and neither can
        // part an icon from its promise. The list has to stay between the headline, whose box
        // starts at 0.595, and the contact line at 0.915.
        const y = 0.7 + 0.065 * i;
        // flatMap joins these pairs into the flat list of layers, where a plain map would leave
        // arrays nested inside it. The icon's box is square in pixels although its shares differ:
        // 0.06 × 1748 and 0.0423 × 2480 both give about 104.9, so another page size needs another
        // height here. The promise starts at 0.165, which leaves 0.025 of the width after the
        // icon's right edge at 0.14, and its top sits 0.0035 of the height, about 9 px, below the
        // top of the icon.
        return [
          icon(sign, [0.08, y, 0.06, 0.0423], '#4d6b3c'),
          lines(promise, { x: 0.165, y: y + 0.0035, w: 0.7, size: 0.038, color: '#24382a' }),
        ];
      }),
      lines('€290 with a room · hello@millhouse.example', {
        ...{ x: 0.08, y: 0.915, w: 0.86, size: 0.031, color: '#4d5f3c' },
      }),
    ],
    'Print',
    'flyer yoga retreat wellness event workshop',
    'yoga woman nature',
  ],
  [
    ...(['Birthday party', 'Invitation (5×7 in)', 1500, 2100] as const),
    { bg: '#fff4d6' },
    [
      shape('dots', [-0.02, -0.01, 0.5, 0.26], '#ffc2d1', { cols: 7, dot: 0.2 }),
      shape('dots', [0.03, 0.915, 0.94, 0.07], '#a8dcf0', { cols: 13, dot: 0.2 }),
      shape('ellipse', [0.13, 0.09, 0.3, 0.25], '#ff5d8f'),
      shape('ellipse', [0.38, 0.05, 0.3, 0.25], '#ffb703'),
      shape('ellipse', [0.6, 0.11, 0.3, 0.25], '#2a9fd0'),
      kicker('You are invited', { x: 0.08, y: 0.415, w: 0.84, size: 0.036, align: 'center', color: '#a01d4c' }),
      text('Mila is\nturning six', {
        ...{ x: 0.05, y: 0.455, w: 0.9, size: 0.145, lh: 1.08 },
        ...{ font: 'Fredoka', weight: 700, color: '#3b2457' },
      }),
      lines('Saturday 9 May, 2 to 5 pm\n14 Maple Street', {
        ...{ x: 0.08, y: 0.71, w: 0.84, size: 0.047, lh: 1.4, align: 'center', color: '#3b2457' },
      }),
      text('Cake, games and a treasure hunt', {
        ...{ x: 0.08, y: 0.828, w: 0.84, size: 0.062, lh: 1.2 },
        ...{ font: 'Caveat', weight: 700, color: '#a01d4c' },
      }),
    ],
    'Print',
    'invitation birthday party kids celebration',
    '',
  ],
  [
    ...(['Pitch deck cover', 'Presentation (16:9)', 1920, 1080] as const),
    { bg: '#f3f1ea' },
    [
      shape('blob', [0.5, -0.2, 0.66, 1.25], '#ffcf5c', { seed: 21 }),
      frame([0.6, 0.13, 0.32, 0.87], { clip: 'arch' }),
      text('Solar power for every roof', {
        ...{ x: 0.06, y: 0.24, w: 0.52, size: 0.08, lh: 1.04, align: 'left' },
        ...{ font: 'Bricolage Grotesque', weight: 800, ls: -2, color: '#12261f' },
      }),
      lines('Brightfield · Seed round, spring 2027', {
        ...{ x: 0.062, y: 0.83, w: 0.48, size: 0.02, color: '#3c5148' },
      }),
      kicker('Company overview', { x: 0.062, y: 0.15, w: 0.45, size: 0.016, ls: 4, color: '#7a5a00' }),
    ],
    'Work',
    'presentation pitch deck slides startup business cover',
    'solar panels',
  ],
  [
    ...(['Grand opening', 'Facebook post', 1200, 630] as const),
    { bg: '#0f3d2e' },
    [
      frame([0.46, 0, 0.54, 1]),
      shape('ellipse', [-0.16, -0.36, 0.78, 1.72], '#0f3d2e'),
      text('Our doors\nare open', {
        ...{ x: 0.055, y: 0.245, w: 0.53, size: 0.092, lh: 1.04, align: 'left' },
        ...{ font: 'DM Serif Display', weight: 400, color: '#ffffff' },
      }),
      kicker('Grand opening', { x: 0.058, y: 0.145, w: 0.5, size: 0.024, ls: 6, color: '#ffd98a' }),
      lines('Saturday 4 April, 10 am · 9 Station Road', {
        ...{ x: 0.058, y: 0.645, w: 0.5, size: 0.0225, color: '#ffffff' },
      }),
      ...pill('Come by', [0.058, 0.75, 0.2, 0.125], {
        ...{ fill: '#ffd98a', color: '#0f3d2e', size: 0.028, ratio: 1200 / 630 },
      }),
    ],
    'Social',
    'facebook grand opening store shop launch new',
    'plant shop interior',
  ],
  [
    ...(['We are hiring', 'LinkedIn post', 1200, 1200] as const),
    { bg: '#e8ecff' },
    [
      shape('dots', [0.7, 0.05, 0.25, 0.25], '#8a9cf2', { cols: 6, dot: 0.16 }),
      kicker('We are hiring', { x: 0.08, y: 0.09, w: 0.6, size: 0.03, color: '#2f3fae' }),
      text('Your desk is waiting', {
        ...{ x: 0.075, y: 0.145, w: 0.66, size: 0.115, lh: 1.04, align: 'left' },
        ...{ font: 'Sora', weight: 700, ls: -4, color: '#111a4a' },
      }),
      ...[0.08, 0.355, 0.63].map((x) => frame([x, 0.445, 0.29, 0.29], { clip: 'ellipse' })),
      lines('Two designers and a developer', { x: 0.08, y: 0.795, w: 0.84, size: 0.044, color: '#111a4a' }),
      lines('Apply by 30 April · jobs@northpier.example', {
        ...{ x: 0.08, y: 0.87, w: 0.84, size: 0.032, weight: 500, color: '#2b356b' },
      }),
    ],
    'Social',
    'linkedin hiring job careers recruitment team',
    'team portrait office',
  ],
  [
    ...(['Cozy fall recipes', 'Pinterest pin', 1000, 1500] as const),
    { bg: '#fdf3e3' },
    [
      frame([0, 0, 1, 0.4]),
      frame([0, 0.62, 0.495, 0.38]),
      frame([0.505, 0.62, 0.495, 0.38]),
      shape('rect', [0.06, 0.34, 0.88, 0.34], '#8a3516', { shadow: shadow(14, 44, 0.25) }),
      text('12 cozy soups\nfor fall', {
        ...{ x: 0.1, y: 0.395, w: 0.8, size: 0.108, lh: 1.1 },
        ...{ font: 'Fraunces', weight: 700, color: '#ffffff' },
      }),
      kicker('All in one pot', { x: 0.1, y: 0.595, w: 0.8, size: 0.034, align: 'center', color: '#ffd9a8' }),
    ],
    'Social',
    'pinterest pin recipes food autumn fall blog',
    'pumpkin soup',
  ],
  [
    ...(['Studio card', 'Business card', 1050, 600] as const),
    { bg: '#f4ede4' },
    [
      shape('blob', [0.55, -0.25, 0.62, 1.2], '#d9b79a', { seed: 17 }),
      shape('arch', [0.72, 0.2, 0.2, 0.8], '#6b3a24'),
      text('Ode Interiors', {
        ...{ x: 0.08, y: 0.2, w: 0.55, size: 0.078, lh: 1.15, align: 'left' },
        ...{ font: 'Cormorant Garamond', weight: 700, color: '#3d2418' },
      }),
      lines('Maren Ode, designer', { x: 0.082, y: 0.385, w: 0.5, size: 0.029, color: '#8a4a2c' }),
      lines('+44 20 7946 0138\nhello@ode.example', {
        ...{ x: 0.082, y: 0.665, w: 0.45, size: 0.028, lh: 1.55, weight: 500, color: '#3d2418' },
      }),
    ],
    'Brand',
    'business card interior design studio elegant',
    '',
  ],
];
