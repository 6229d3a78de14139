/** The pages that show a design on a product: plain layers, which can all be changed. */
import {
  type BitmapId,
  type BuiltPage,
  coveringPart,
  DEFAULT_ADJ,
  type DesignLayer,
  type GradientFill,
  newId,
  type PathLayer,
  type PathPoint,
  type PixelLayer,
  type Shadow,
  type ShapeLayer,
} from '../../core';
import type { MockupKind } from './kinds';

/**
 * The builders below also use fixed coordinates on this page, such as 800 for its middle, so
 * another size means going through their numbers too.
 */
export const MOCKUP_SIZE = { w: 1600, h: 1200 } as const;
const { w: WIDE, h: HIGH } = MOCKUP_SIZE;

/** Width to height of what a design must fill. All others take its own shape. */
export const SCREENS: Partial<Record<MockupKind, number>> = {
  phone: 465.6 / 996,
  tablet: 657.2 / 912,
  laptop: 1100 / 690,
  book: 0.85,
};

type Place = readonly [x: number, y: number, w: number, h: number];

const box = ([x, y, w, h]: Place) => ({ x, y, w, h });
const gradient = (a: string, b: string, ang: number) => ({ a, b, ang });
const shadow = (y: number, b: number, strength: number, x = 0): Shadow => ({
  ...{ x, y, b },
  c: `rgba(0,0,0,${strength})`,
});
/**
 * A function rather than a constant, so that each layer gets an id of its own. What a builder
 * passes as more is spread after these fields, which is how cards replaces the rot of 0.
 */
const base = () => ({ id: newId('l'), opacity: 1, blend: 'source-over' as const, rot: 0 });

function shape(
  name: string,
  kind: 'rect' | 'round' | 'ellipse',
  place: Place,
  fill: GradientFill | null,
  more: Partial<ShapeLayer> = {},
): ShapeLayer {
  return { ...base(), type: 'shape', name, kind, ...box(place), fill, ...more };
}

/** A point without a curve, unless its handles lie elsewhere. */
const point = (u: number, v: number, handles: Partial<PathPoint> = {}): PathPoint => ({
  ...{ u, v, iu: u, iv: v, ou: u, ov: v },
  ...handles,
});

function outline(name: string, place: Place, pts: PathPoint[], more: Partial<PathLayer>): PathLayer {
  return { ...base(), type: 'path', name, ...box(place), pts, closed: true, ...more };
}

/** The design as a picture. */
export interface Art {
  readonly src: BitmapId;
  readonly width: number;
  readonly height: number;
}

/**
 * The background comes first, then the layers from the lowest to the topmost. A false stands for a
 * layer that this variant of a product goes without; mockupPage drops it.
 */
type Parts = readonly [bg: GradientFill, ...layers: (DesignLayer | false)[]];

function makeKit(art: Art) {
  const aspect = art.width / art.height;
  return {
    aspect,
    /** As large as the box allows. */
    fitted(w: number, h: number): readonly [w: number, h: number] {
      // The smaller factor keeps both sides within the box, and small pictures are enlarged as
      // well. For 1000 × 500 in a box of 760 × 900 the factors are 0.76 and 1.8, which gives 760 ×
      // 380.
      const factor = Math.min(w / art.width, h / art.height);
      return [art.width * factor, art.height * factor];
    },
    design(place: Place, more: Partial<PixelLayer> = {}): PixelLayer {
      const { src } = art;
      // The defaults are copied, so that a change to one layer's adj can't reach the shared
      // object.
      return {
        ...{ ...base(), type: 'image', name: 'Your design', src, adj: { ...DEFAULT_ADJ } },
        ...box(place),
        ...more,
      };
    },
    /** Fills the box, cut from the middle. */
    cover: ([, , w, h]: Place) => ({ crop: coveringPart(art, { w, h }) }),
  };
}

type Kit = ReturnType<typeof makeKit>;

function device({ design, cover }: Kit, isPhone: boolean): Parts {
  // A phone comes to 509.6 × 1040 and a tablet to 725.2 × 980. Less the edges, that leaves screens
  // of 465.6 × 996 and 657.2 × 912, the ratios in SCREENS. Change both places together, or pageFor
  // lays designs out for the wrong shape.
  const h = isPhone ? 1040 : 980;
  const w = isPhone ? h * 0.49 : Math.min(820, h * 0.74);
  const [x, y] = [(WIDE - w) / 2, (HIGH - h) / 2];
  const edge = isPhone ? 22 : 34;
  const [radius, inner] = isPhone ? [16, 10] : [8, 4];
  const screen: Place = [x + edge, y + edge, w - 2 * edge, h - 2 * edge];
  const rim = { radius, stroke: { w: 3, c: 'rgba(255,255,255,0.22)' } };
  // The side button lies below the body, which hides half of its 12 pixels. The glass comes last
  // and covers the camera too.
  return [
    gradient('#f1f5f9', '#cbd5e1', 140),
    isPhone && shape('Side button', 'round', [x + w - 6, y + 250, 12, 130], '#374151', { radius: 60 }),
    shape('Device', 'round', [x, y, w, h], '#111827', { radius, shadow: shadow(30, 60, 0.35) }),
    shape('Rim', 'round', [x + 3, y + 3, w - 6, h - 6], null, rim),
    shape('Screen', 'round', screen, '#000', { radius: inner }),
    design(screen, { ...cover(screen), radius: inner }),
    isPhone &&
      shape('Camera', 'round', [800 - w * 0.16, y + edge + 14, w * 0.32, 26], '#111827', { radius: 100 }),
    shape('Glass', 'round', [x, y, w, h], gradient('rgba(255,255,255,0.12)', 'rgba(255,255,255,0)', 120), {
      radius,
    }),
  ];
}

function laptop({ design, cover }: Kit): Parts {
  // Its ratio has to match the laptop's in SCREENS. The lid reaches 26 pixels further on each side
  // and so ends at 170 + 690 + 26 = 886, where the base begins.
  const screen: Place = [250, 170, 1100, 690];
  const metal = gradient('#d1d5db', '#9ca3af', 90);
  return [
    gradient('#e2e8f0', '#94a3b8', 160),
    shape('Lid', 'round', [224, 144, 1152, 742], '#1f2937', { radius: 4, shadow: shadow(24, 50, 0.3) }),
    design(screen, cover(screen)),
    shape('Base', 'round', [120, 886, 1360, 40], metal, { radius: 40, shadow: shadow(26, 36, 0.4) }),
    shape('Notch', 'round', [690, 886, 220, 14], '#9ca3af', { radius: 100 }),
  ];
}

function poster({ design, fitted }: Kit): Parts {
  const [w, h] = fitted(760, 900);
  const [x, y] = [(WIDE - w) / 2, (HIGH - h) / 2 - 20];
  return [
    gradient('#d6d0c4', '#bdb5a6', 160),
    design([x, y, w, h], { shadow: shadow(18, 40, 0.35) }),
    shape('Paper sheen', 'rect', [x, y, w, h], gradient('rgba(255,255,255,0.14)', 'rgba(0,0,0,0.08)', 120)),
    shape('Pin', 'ellipse', [x + w / 2 - 8, y + 10, 16, 16], '#c0392b', { shadow: shadow(4, 5, 0.5, 2) }),
  ];
}

function frame({ design, fitted }: Kit): Parts {
  const [w, h] = fitted(760, 900);
  const [x, y] = [(WIDE - w) / 2, (HIGH - h) / 2 - 20];
  // The same box, grown by that much on every side. The frame grows by 60 and the mat by 40, so 20
  // pixels of frame and 40 of mat stay visible around the picture.
  const around = (by: number): Place => [x - by, y - by, w + 2 * by, h + 2 * by];
  const depth = { inner: { on: true, c: 'rgba(0,0,0,0.4)', b: 14, x: 0, y: 6 } };
  return [
    gradient('#f5f0e8', '#e7dfd2', 90),
    // A tall one stands on it.
    shape('Shelf', 'rect', [0, 1060, WIDE, 140], gradient('#c8b79e', '#a8957a', 90)),
    shape('Shelf edge', 'rect', [0, 1060, WIDE, 6], 'rgba(255,255,255,0.35)'),
    shape('Frame', 'rect', around(60), '#2b2118', { shadow: shadow(26, 50, 0.35) }),
    shape('Mat', 'rect', around(40), '#fbfaf7', { fx: depth }),
    design([x, y, w, h]),
  ];
}

function billboard({ design, fitted }: Kit): Parts {
  const [w, h] = fitted(1200, 560);
  const [x, y] = [(WIDE - w) / 2, 150];
  // Poles run from the lower edge of the design to the bottom of the page: below one 560 high they
  // start at 710 and measure 490. The grass is drawn later and hides their feet.
  const pole = (at: number) => shape('Pole', 'rect', [at, y + h, 40, HIGH - y - h], '#475569');
  return [
    gradient('#7dd3fc', '#e0f2fe', 90),
    shape('Hill', 'ellipse', [-300, 940, 1300, 420], gradient('#a9c98d', '#7ea35c', 90)),
    shape('Hill', 'ellipse', [650, 980, 1400, 420], gradient('#92b871', '#6b9148', 90)),
    pole(620),
    pole(940),
    shape('Grass', 'rect', [0, 1080, WIDE, 120], gradient('#4d7c0f', '#365314', 90)),
    shape('Board', 'rect', [x - 20, y - 20, w + 40, h + 40], '#1f2937', { shadow: shadow(12, 30, 0.35) }),
    design([x, y, w, h]),
  ];
}

/** Where each point lies, and where the curves into and out of it come from when they aren't straight. */
type Corner = readonly [
  u: number,
  v: number,
  into?: readonly [number, number],
  outOf?: readonly [number, number],
];

/**
 * Fractions of the FABRIC box, clockwise from the left shoulder and mirrored around 0.5: 0.42
 * across lies at 200 + 0.42 × 1200 = 704. SHIRT_SEAMS picks points by index, 0 and 4 for the
 * sleeves and 1 to 3 for the collar, so a point added among them shifts the seams.
 */
const SHIRT: readonly Corner[] = [
  [0.32, 0.06, [0.22, 0.085]],
  [0.42, 0.04, undefined, [0.43, 0.08]],
  [0.5, 0.1, [0.465, 0.1], [0.535, 0.1]],
  [0.58, 0.04, [0.57, 0.08]],
  [0.68, 0.06, undefined, [0.78, 0.085]],
  [0.92, 0.22, [0.88, 0.14]],
  [0.84, 0.36],
  [0.74, 0.31, undefined, [0.725, 0.5]],
  [0.74, 0.95, [0.73, 0.75], [0.62, 0.965]],
  [0.26, 0.95, [0.38, 0.965], [0.27, 0.75]],
  [0.26, 0.31, [0.275, 0.5]],
  [0.16, 0.36],
  [0.08, 0.22, undefined, [0.12, 0.14]],
];

const TOTE: readonly Corner[] = [
  [0.25, 0.25, undefined, [0.4, 0.256]],
  [0.75, 0.25, [0.6, 0.256], [0.752, 0.5]],
  [0.78, 0.95, [0.775, 0.8], [0.6, 0.962]],
  [0.22, 0.95, [0.4, 0.962], [0.225, 0.8]],
];

/**
 * A handle that is left out falls back to the point itself and adds no curve on that side: [0.84,
 * 0.36] gets both handles at 0.84, 0.36. Each call makes new points, so layers don't share them.
 */
const curved = (corners: readonly Corner[]) =>
  corners.map(([u, v, [iu, iv] = [u, v], [ou, ov] = [u, v]]) => point(u, v, { iu, iv, ou, ov }));

const FABRIC: Place = [200, 40, 1200, 1120];

/** A line on the fabric. */
const seam = (name: string, corners: readonly Corner[], w: number, c: string, dash = false) =>
  outline(name, FABRIC, curved(corners), { closed: false, fill: null, stroke: { w, c }, dash });

const STITCHES = 'rgba(0,0,0,0.16)';

const SHIRT_SEAMS = () => [
  seam('Collar', SHIRT.slice(1, 4), 16, '#e3e7ec'),
  ...[SHIRT[0]!, SHIRT[4]!].map(([u], i) => {
    // Mirrors the right sleeve. The seam from the left shoulder at 0.32 ends at 0.26, the one from
    // the right shoulder at 0.68 ends at 0.74; both ends are the armpits in SHIRT.
    const side = i === 0 ? 1 : -1;
    const arm: Corner = [u - 0.06 * side, 0.31, [u + 0.005 * side, 0.22]];
    return seam('Seam', [[u, 0.06, undefined, [u + 0.015 * side, 0.14]], arm], 2, 'rgba(0,0,0,0.1)');
  }),
  seam(
    'Hem',
    [
      [0.265, 0.93, undefined, [0.38, 0.945]],
      [0.735, 0.93, [0.62, 0.945]],
    ],
    2,
    STITCHES,
    true,
  ),
];

const TOTE_SEAMS = () => [
  seam(
    'Hem',
    [
      [0.25, 0.285, undefined, [0.4, 0.291]],
      [0.75, 0.285, [0.6, 0.291]],
    ],
    2,
    STITCHES,
    true,
  ),
];

function fabric({ design, fitted }: Kit, isShirt: boolean): Parts {
  const [w, h] = isShirt ? fitted(400, 480) : fitted(480, 520);
  const name = isShirt ? 'T-shirt' : 'Bag';
  const pts = () => curved(isShirt ? SHIRT : TOTE);
  // The bag's handles reach down to 480, past its upper edge at 320, and are drawn before it, so
  // their ends disappear behind it. Multiply lets the fabric show through white parts of the
  // design.
  return [
    gradient('#f3f4f6', '#d1d5db', 160),
    isShirt
      ? shape('Inside', 'ellipse', [704, 66, 192, 90], gradient('#aeb6c0', '#d5dae0', 90))
      : outline('Handles', [500, 60, 600, 420], [point(0.2, 1, { ov: 0 }), point(0.8, 1, { iv: 0 })], {
          closed: false,
          fill: null,
          stroke: { w: 26, c: '#d6c7a8' },
        }),
    outline(name, FABRIC, pts(), {
      fill: isShirt ? '#f8fafc' : '#e8dcc3',
      stroke: { w: 2, c: 'rgba(0,0,0,0.12)' },
      shadow: shadow(20, 40, 0.2),
    }),
    ...(isShirt ? SHIRT_SEAMS() : TOTE_SEAMS()),
    design([800 - w / 2, isShirt ? 360 : 460, w, h], { blend: 'multiply' }),
    outline('Fabric shading', FABRIC, pts(), {
      fill: gradient('rgba(255,255,255,0)', 'rgba(0,0,0,0.12)', 160),
    }),
  ];
}

function mug({ design, fitted }: Kit): Parts {
  const body: Place = [420, 250, 620, 700];
  const [w, h] = fitted(496, 434);
  // The body hides the handle between 950 and 1040. The rim is centred on the body's upper edge at
  // 250, so whoever moves the body has to move the ellipses with it.
  return [
    gradient('#fde68a', '#f59e0b', 160),
    shape('Handle', 'ellipse', [950, 420, 300, 340], null, { stroke: { w: 54, c: '#f8fafc' } }),
    shape('Bottom', 'ellipse', [420, 915, 620, 60], gradient('#cbcdcf', '#f8fafc', 0), {
      shadow: shadow(24, 30, 0.3),
    }),
    shape('Mug', 'round', body, '#f8fafc', { radius: 8 }),
    design([730 - w / 2, 600 - h / 2, w, h], { warp: { mode: 'squeeze', amt: -0.25 }, blend: 'multiply' }),
    shape('Shading', 'round', body, gradient('rgba(0,0,0,0.18)', 'rgba(255,255,255,0)', 0), { radius: 8 }),
    shape('Rim', 'ellipse', [420, 220, 620, 60], '#e5e7eb'),
    shape('Coffee', 'ellipse', [436, 228, 588, 46], gradient('#3b2113', '#7a4a2b', 0)),
  ];
}

function book({ design, cover, aspect }: Kit): Parts {
  // The width stays 560 and the height follows: an aspect of 0.7 gives 800. Wider designs than
  // 0.85 get the height for 0.85, about 659, and cover cuts them to that. SCREENS holds the same
  // limit.
  const h = 560 / Math.min(aspect, 0.85);
  const y = (HIGH - h) / 2;
  const front: Place = [560, y, 560, h];
  const spine = gradient('#111827', '#475569', 0);
  return [
    gradient('#cbd5e1', '#64748b', 160),
    shape('Spine', 'rect', [514, y + 10, 60, h - 4], spine, { shadow: shadow(30, 50, 0.4, -20) }),
    shape('Pages', 'rect', [566, y + 8, 560, h], '#f8fafc', { shadow: shadow(24, 40, 0.35, 6) }),
    design(front, cover(front)),
    shape('Fold', 'rect', [560, y, 26, h], gradient('rgba(0,0,0,0.25)', 'rgba(255,255,255,0.15)', 0)),
  ];
}

function cards({ design, fitted }: Kit): Parts {
  const [w, h] = fitted(760, 460);
  const card = (i: number) => {
    // Card 1 lies in the centre, card 0 is 30 to the left and 40 higher, card 2 as far the other
    // way. They are turned by -8, -2 and 4 in the order of their numbers.
    const place: Place = [(WIDE - w) / 2 + 30 * i - 30, (HIGH - h) / 2 + 40 * i - 40, w, h];
    const more = { rot: -8 + 6 * i, shadow: shadow(16, 30, 0.4) };
    return i === 0 ? design(place, more) : shape('Card', 'rect', place, '#f8fafc', more);
  };
  // From back to front, so that card 0, the design, lies on top.
  return [gradient('#1f2937', '#0f172a', 160), card(2), card(1), card(0)];
}

function sign({ design, fitted }: Kit): Parts {
  const [w, h] = fitted(1100, 520);
  const x = (WIDE - w) / 2;
  // Sixteen stripes of 100 fill the width of 1600, in two colours by turns. They start above the
  // page at -60 and end at 310, 10 below the awning.
  const stripe = (_: unknown, i: number) =>
    shape('Stripe', 'round', [100 * i, -60, 100, 370], i % 2 ? '#efe7d8' : '#8f3427', { radius: 100 });
  return [
    gradient('#78716c', '#44403c', 160),
    shape('Awning', 'rect', [0, 0, WIDE, 300], '#292524', { shadow: shadow(24, 40, 0.5) }),
    ...Array.from({ length: 16 }, stripe),
    shape('Sign board', 'rect', [x - 24, 336, w + 48, h + 48], '#1c1917', { shadow: shadow(20, 40, 0.5) }),
    design([x, 360, w, h], { fx: { glow: { on: true, c: 'rgba(255,240,200,0.5)', b: 30 } } }),
  ];
}

/**
 * The Record type demands a builder for every kind, and the shorthand names have to equal the ids
 * in MOCKUP_KINDS.
 */
const MAKERS: Readonly<Record<MockupKind, (kit: Kit) => Parts>> = {
  phone: (kit) => device(kit, true),
  tablet: (kit) => device(kit, false),
  shirt: (kit) => fabric(kit, true),
  tote: (kit) => fabric(kit, false),
  ...{ laptop, poster, frame, billboard, mug, book, cards, sign },
};

export function mockupPage(kind: MockupKind, art: Art): BuiltPage {
  const [bg, ...parts] = MAKERS[kind](makeKit(art));
  // A tablet, for one, leaves two false entries, for the side button and the camera, which mustn't
  // get into the design as layers.
  return { bg, layers: parts.filter((part) => part !== false) };
}
