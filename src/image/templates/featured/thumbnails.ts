/** For YouTube: few words, large enough for a list on a phone. The lower right corner stays free for the length. */
import { tplText as text } from '../../core';
import {
  makeFrameLayer as frame,
  makePillButton as pill,
  shade,
  makeSoftShadow as shadow,
  makeShapeLayer as shape,
} from './makers';
import type { FeaturedRow } from './row';

/**
 * Size name, width and height, spread into each row right after its name. The fixed tuple type
 * from `as const` lets the spread fill exactly those three places of a FeaturedRow. The boxes
 * below are tuned to these proportions, so a different width or height here would stretch circles
 * and bursts and shift the words against their photos, even though every box is a share of the
 * page and not a number of pixels.
 */
const THUMBNAIL = ['YouTube thumbnail', 1280, 720] as const;
/**
 * Width over height, about 1.778, handed to the pills and repeated by hand from THUMBNAIL, so both
 * change together. On this wide page an equal number of pixels takes a larger share of the height
 * than of the width: the red ring is 0.3 wide and 0.3 × 1.778 = 0.5333 high, which is 384 px each
 * way. The burst behind "VS" follows the same rule with 0.24 and 0.4267, and the sparkle with 0.09
 * and 0.16.
 */
const ratio = 1280 / 720;

/**
 * Some layers work only in their given order and size. In the challenge, a tilted rect in the page
 * colour cuts the photo's edge at a slant, and it runs from -0.2 to 1.2 of the height so that its
 * turned ends stay off the page. In "Versus" the two prices come from one map: x is 0.035 and then
 * 0.585, and the second box is wider, 0.36 against 0.24, for the longer price. Their `!` is needed
 * because the inner arrays are typed as plain string lists, not pairs.
 */
export const THUMBNAILS: readonly FeaturedRow[] = [
  [
    '30 day challenge',
    ...THUMBNAIL,
    { bg: '#0e1a33' },
    [
      frame([0.4, 0, 0.6, 1]),
      shape('rect', [-0.1, -0.2, 0.6, 1.4], '#0e1a33', { rot: 8 }),
      text('30', {
        ...{ x: 0.037, y: 0.03, w: 0.46, size: 0.26, lh: 1.1, align: 'left' },
        ...{ font: 'Anton', weight: 400, color: '#ffe14d' },
      }),
      text('days of\ncold water', {
        ...{ x: 0.04, y: 0.59, w: 0.42, size: 0.066, lh: 1.08, align: 'left' },
        ...{ font: 'Montserrat', weight: 900, color: '#ffffff' },
      }),
      shape('ellipse', [0.64, 0.06, 0.3, 0.5333], null, { stroke: { w: 11, c: '#ff3b30' } }),
      shape('arrow', [0.49, 0.64, 0.18, 0.19], '#ff3b30', { rot: -32, stroke: { w: 6, c: '#ffffff' } }),
    ],
    'Video',
    'youtube thumbnail challenge vlog experiment',
    'surprised man',
  ],
  [
    'Versus',
    ...THUMBNAIL,
    { bg: '#111111' },
    [
      frame([0, 0, 0.495, 1]),
      frame([0.505, 0, 0.495, 1]),
      shape('burst', [0.38, 0.1, 0.24, 0.4267], '#ffe14d', { shadow: shadow(8, 24, 0.35) }),
      text('VS', {
        ...{ x: 0.38, y: 0.2, w: 0.24, size: 0.095, lh: 1.3 },
        ...{ font: 'Bangers', weight: 400, color: '#111111' },
      }),
      ...[
        ['€2', '#d3122a'],
        ['€200', '#0b6b3a'],
      ].map(([price, bgc], i) =>
        text(price!, {
          ...{ x: 0.035 + 0.55 * i, y: 0.6, w: i ? 0.36 : 0.24, size: 0.14, lh: 1.25 },
          ...{ font: 'Anton', weight: 400, color: '#ffffff', bgc: bgc! },
        }),
      ),
    ],
    'Video',
    'youtube thumbnail versus comparison cheap expensive',
    'burger food',
  ],
  [
    'Edit faster',
    ...THUMBNAIL,
    { bg: '#e9ff70' },
    [
      shape('dots', [0.03, 0.05, 0.4, 0.2], '#b3cc2e', { cols: 16, dot: 0.16 }),
      frame([0.5, 0.09, 0.46, 0.82], { radius: 14, shadow: shadow(14, 40, 0.28) }),
      text('Edit', {
        ...{ x: 0.045, y: 0.24, w: 0.44, size: 0.112, lh: 1.05, align: 'left' },
        ...{ font: 'Sora', weight: 700, ls: -4, color: '#14180a' },
      }),
      text('2× faster', {
        ...{ x: 0.045, y: 0.44, w: 0.45, size: 0.092, lh: 1.05, align: 'left' },
        ...{ font: 'Sora', weight: 700, ls: -5, color: '#14180a' },
      }),
      text('7 shortcuts nobody uses', {
        ...{ x: 0.047, y: 0.7, w: 0.45, size: 0.031, lh: 1.2, align: 'left' },
        ...{ font: 'Sora', weight: 700, color: '#3a4413' },
      }),
    ],
    'Video',
    'youtube thumbnail tutorial how to tech editing',
    'laptop desk setup',
  ],
  [
    '48 hours in Tokyo',
    ...THUMBNAIL,
    { bg: '#101018' },
    [
      frame([0, 0, 1, 1]),
      shade(90, 'rgba(8,8,20,0)', 'rgba(8,8,20,.96)'),
      ...pill('48 hours in', [0.04, 0.31, 0.26, 0.13], {
        fill: '#ff2e63',
        color: '#ffffff',
        size: 0.036,
        ratio,
      }),
      text('TOKYO', {
        ...{ x: 0.035, y: 0.43, w: 0.9, size: 0.29, lh: 1.1, align: 'left' },
        ...{ font: 'Bebas Neue', weight: 400, ls: 6, color: '#ffffff' },
      }),
    ],
    'Video',
    'youtube thumbnail travel vlog city trip',
    'tokyo street night',
  ],
  [
    'Wait what',
    ...THUMBNAIL,
    { bg: '#2b1055' },
    [
      frame([0, 0, 1, 1]),
      shade(0, 'rgba(43,16,85,1)', 'rgba(43,16,85,0)'),
      text('Wait…', {
        ...{ x: 0.05, y: 0.06, w: 0.45, size: 0.12, lh: 1.25, align: 'left' },
        ...{ font: 'Luckiest Guy', weight: 400, color: '#ffffff' },
      }),
      shape('burst', [0.01, 0.3, 0.56, 0.76], '#ffe14d', { rot: -6 }),
      text('what?!', {
        ...{ x: 0.06, y: 0.51, w: 0.46, size: 0.13, lh: 1.25, rot: -6 },
        ...{ font: 'Luckiest Guy', weight: 400, color: '#2b1055' },
      }),
    ],
    'Video',
    'youtube thumbnail reaction shock surprise funny',
    'surprised woman',
  ],
  [
    '15 minute dinner',
    ...THUMBNAIL,
    { bg: '#c8321e' },
    [
      frame([0.45, -0.12, 0.68, 1.24], { clip: 'blob', seed: 6 }),
      text('15 minute', {
        ...{ x: 0.04, y: 0.15, w: 0.46, size: 0.09, lh: 1.2, align: 'left' },
        ...{ font: 'Fredoka', weight: 700, color: '#ffe9a8' },
      }),
      text('dinner', {
        ...{ x: 0.038, y: 0.31, w: 0.46, size: 0.13, lh: 1.2, align: 'left' },
        ...{ font: 'Fredoka', weight: 700, color: '#ffffff' },
      }),
      ...pill('One pan only', [0.043, 0.69, 0.3, 0.135], {
        fill: '#ffffff',
        color: '#a32412',
        size: 0.036,
        ratio,
      }),
      shape('sparkle', [0.37, 0.66, 0.09, 0.16], '#ffe9a8'),
    ],
    'Video',
    'youtube thumbnail cooking recipe food dinner',
    'stir fry dinner',
  ],
];
