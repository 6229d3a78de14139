/** The outlines of shapes, in a box around the origin. */
import { radians } from '../../../shell';
import type { ShapeKind } from '../tables/drawing';
import type { ShapeLayer } from '../types';

/**
 * Only the size is certain to be there: a picture's frame passes just `w`, `h` and `seed`, so each
 * outline needs a fallback for whatever else it reads.
 */
export type Outlined = Pick<ShapeLayer, 'w' | 'h'> & Partial<ShapeLayer>;
type Point = readonly [x: number, y: number];

/**
 * Canvas y grows downwards, so a quarter turn back from the x axis points up, and growing angles
 * run clockwise.
 */
const TOP = -Math.PI / 2;

/**
 * Adds a closed subpath without calling `beginPath`; whoever asks for an outline starts the path,
 * as `shapePath` does.
 */
function polygon(path: CanvasPath, points: readonly Point[]): void {
  for (const [i, [x, y]] of points.entries()) {
    if (i === 0) path.moveTo(x, y);
    else path.lineTo(x, y);
  }
  path.closePath();
}

/** The radius of rounded corners: a percentage of half the shorter side. */
export function cornerRadius({ w, h }: Pick<ShapeLayer, 'w' | 'h'>, percent: number | undefined): number {
  // A box of 200 × 100 at 25 percent gets 50 × 0.25 = 12.5. Percentages outside 0 to 100 are
  // clamped, and `abs` keeps the radius from going negative with a negative side.
  return (Math.min(Math.abs(w), Math.abs(h)) / 2) * (Math.min(100, Math.max(0, percent ?? 0)) / 100);
}

/**
 * `usual` steps in only when `radius` is undefined, so an explicit 0 keeps the corners sharp.
 */
const rounded = (usual: number) => (path: CanvasPath, shape: Outlined) => {
  const { w, h, radius = usual } = shape;
  path.roundRect(-w / 2, -h / 2, w, h, cornerRadius(shape, radius));
};

/** On the ellipse inside the box, from the top on; every second one nearer to the middle. */
function around({ w, h }: Outlined, count: number, reach = (_: number) => 1): Point[] {
  return Array.from({ length: count }, (_, i) => {
    const angle = TOP + (i * 2 * Math.PI) / count;
    return [((Math.cos(angle) * w) / 2) * reach(i), ((Math.sin(angle) * h) / 2) * reach(i)];
  });
}

/**
 * Tips and notches alternate, hence twice `count` points: a star of 5 has 10, the even ones on the
 * ellipse and the odd ones at `inner`, a fraction of the way out.
 */
const rays = (path: CanvasPath, shape: Outlined, count: number, inner: number) =>
  polygon(
    path,
    around(shape, 2 * count, (i) => (i % 2 === 0 ? 1 : inner)),
  );

/**
 * `||` lets 0 and NaN fall back to `usual`, too. Other counts are rounded and clamped: 2 becomes
 * 3, 1000 becomes 360.
 */
const corners = (count: number | undefined, usual: number) =>
  Math.min(360, Math.max(3, Math.round(count || usual)));

function heart(path: CanvasPath, { w, h }: Outlined): void {
  const [left, right, top, bottom] = [-w / 2, w / 2, -h / 2, h / 2];
  path.moveTo(0, top + 0.3 * h);
  path.bezierCurveTo(0, top, left, top, left, top + 0.3 * h);
  path.bezierCurveTo(left, top + 0.6 * h, 0, top + 0.8 * h, 0, bottom);
  path.bezierCurveTo(0, top + 0.8 * h, right, top + 0.6 * h, right, top + 0.3 * h);
  path.bezierCurveTo(right, top, 0, top, 0, top + 0.3 * h);
  path.closePath();
}

function arrow(path: CanvasPath, { w, h }: Outlined): void {
  const [left, right, top, bottom] = [-w / 2, w / 2, -h / 2, h / 2];
  const shaft = 0.18 * h;
  // The head takes 0.4 of the width but is never longer than the box is high: at 400 × 100 it is
  // 100 long, not 160.
  const neck = right - Math.min(0.4 * w, h);
  polygon(path, [
    [left, -shaft],
    [neck, -shaft],
    [neck, top],
    [right, 0],
    [neck, bottom],
    [neck, shaft],
    [left, shaft],
  ]);
}

/** One line around body and tail, so that a border has no bar between them. */
function bubble(path: CanvasPath, { w, h }: Outlined): void {
  // Measured from the middle, so the body fills the upper 78 percent of the height and the tail
  // the rest.
  const [left, right, top, foot] = [-w / 2, w / 2, -h / 2, 0.28 * h];
  const radius = Math.min(w, h) * 0.18;
  path.moveTo(left + radius, top);
  // Each `arcTo` also draws the straight edge up to its corner. With positive sides the radius is
  // at most 0.18 of the width, so the last bottom corner stays clear of the tail, which ends at
  // 0.22.
  path.arcTo(right, top, right, foot, radius);
  path.arcTo(right, foot, left, foot, radius);
  path.lineTo(left + 0.4 * w, foot);
  path.lineTo(left + 0.16 * w, h / 2);
  path.lineTo(left + 0.22 * w, foot);
  path.arcTo(left, foot, left, top, radius);
  path.arcTo(left, top, right, top, radius);
  path.closePath();
}

/** A closed outline through the middles between points that lie around the box, a little nearer or farther. */
function blob(path: CanvasPath, { w, h, seed }: Outlined): void {
  // The numbers follow from the seed alone, so a blob keeps its shape at every redraw; 0 or no
  // seed counts as 1. For seed 1 the state goes from 7919 to 220716, which puts the first point at
  // about 0.989 of the ellipse.
  let state = ((seed || 1) * 7919) % 233_280;
  const points = Array.from({ length: 9 }, (_, i): Point => {
    state = (state * 9301 + 49_297) % 233_280;
    const reach = 0.8 + (0.2 * state) / 233_280;
    const angle = radians(i * 40);
    return [((Math.cos(angle) * w) / 2) * reach, ((Math.sin(angle) * h) / 2) * reach];
  });
  const middle = (i: number): Point => {
    const [ax, ay] = points[i % 9]!;
    const [bx, by] = points[(i + 1) % 9]!;
    return [(ax + bx) / 2, (ay + by) / 2];
  };
  // The points themselves are only control points. Neighbouring curves meet halfway between two of
  // them with the same direction, so there are no kinks, and the last curve ends where this one
  // starts.
  path.moveTo(...middle(8));
  for (const [i, point] of points.entries()) path.quadraticCurveTo(...point, ...middle(i));
  path.closePath();
}

function arch(path: CanvasPath, { w, h }: Outlined): void {
  // A box lower than half its width gets a flattened arc instead of one that sticks out: at 100 ×
  // 30 the radius is 30 and the straight sides vanish.
  const radius = Math.min(w / 2, h);
  path.moveTo(-w / 2, h / 2);
  path.lineTo(-w / 2, -h / 2 + radius);
  path.ellipse(0, -h / 2 + radius, w / 2, radius, 0, Math.PI, 2 * Math.PI);
  path.lineTo(w / 2, h / 2);
  path.closePath();
}

function wave(path: CanvasPath, { w, h, amp = 0.14, waves = 2, phase = 0 }: Outlined): void {
  // The middle line lies one amplitude below the top edge, so crests just touch the box. With the
  // usual 0.14 and a height of 100, the wave runs between -50 and -22.
  const height = h * amp;
  path.moveTo(-w / 2, h / 2);
  for (let i = 0; i <= 80; i++) {
    const angle = 2 * Math.PI * waves * (i / 80) + radians(phase);
    path.lineTo(-w / 2 + (w * i) / 80, -h / 2 + height + height * Math.sin(angle));
  }
  path.lineTo(w / 2, h / 2);
  path.closePath();
}

function sparkle(path: CanvasPath, { w, h }: Outlined): void {
  const [x, y] = [0.1 * w, 0.1 * h];
  path.moveTo(0, -h / 2);
  path.quadraticCurveTo(x, -y, w / 2, 0);
  path.quadraticCurveTo(x, y, 0, h / 2);
  path.quadraticCurveTo(-x, y, -w / 2, 0);
  path.quadraticCurveTo(-x, -y, 0, -h / 2);
  path.closePath();
}

/**
 * Left open, as it is a line and not an area; it swings 0.38 of the height to either side of the
 * middle.
 */
function squiggle(path: CanvasPath, { w, h, waves = 4 }: Outlined): void {
  path.moveTo(-w / 2, 0);
  for (let i = 1; i <= 120; i++) {
    path.lineTo(-w / 2 + (w * i) / 120, 0.38 * h * Math.sin(2 * Math.PI * waves * (i / 120)));
  }
}

function dots(path: CanvasPath, { w, h, cols, dot = 0.16 }: Outlined): void {
  const columns = Math.min(200, Math.max(1, Math.round(cols || 6)));
  const cell = w / columns;
  // As many rows as make the cells nearly square, then spread over the full height: 300 × 180 with
  // 6 columns has cells 50 wide, and 3.6 rounds to 4 rows, 45 apart.
  const rows = Math.min(1000, Math.max(1, Math.round(h / cell)));
  const radius = Math.abs(cell * dot);
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const [x, y] = [-w / 2 + cell * (column + 0.5), -h / 2 + (h / rows) * (row + 0.5)];
      // Without this move to where the circle starts, `arc` would join it to the previous dot with
      // a line.
      path.moveTo(x + radius, y);
      path.arc(x, y, radius, 0, 2 * Math.PI);
    }
  }
}

/** The first twelve are offered first; the decorative ones follow, two of which pictures are cut to, too. */
export const SHAPE_KINDS: readonly ShapeKind[] = [
  { id: 'rect', label: 'Square', outline: rounded(0) },
  { id: 'round', label: 'Rounded', outline: rounded(25) },
  {
    id: 'ellipse',
    label: 'Circle',
    outline: (path, { w, h }) => path.ellipse(0, 0, w / 2, h / 2, 0, 0, 2 * Math.PI),
  },
  {
    id: 'tri',
    label: 'Triangle',
    outline: (path, { w, h }) =>
      polygon(path, [
        [0, -h / 2],
        [w / 2, h / 2],
        [-w / 2, h / 2],
      ]),
  },
  {
    id: 'star',
    label: 'Star',
    outline: (path, shape) => rays(path, shape, corners(shape.sides, 5), (shape.inner ?? 45) / 100),
  },
  {
    id: 'poly',
    label: 'Hexagon',
    outline: (path, shape) => polygon(path, around(shape, corners(shape.sides, 6))),
  },
  { id: 'heart', label: 'Heart', outline: heart },
  { id: 'arrow', label: 'Arrow', first: [1.4, 0.5], outline: arrow },
  {
    id: 'line',
    label: 'Line',
    line: true,
    first: [1.4, 0],
    // The height plays no part. `line` makes `paintOutline` stroke it even without a `stroke`, and
    // never fill it.
    outline(path, { w }) {
      path.moveTo(-w / 2, 0);
      path.lineTo(w / 2, 0);
    },
  },
  { id: 'burst', label: 'Burst', outline: (path, shape) => rays(path, shape, 16, 0.78) },
  { id: 'bubble', label: 'Speech bubble', first: [1, 0.8], outline: bubble },
  { id: 'diamond', label: 'Diamond', outline: (path, shape) => polygon(path, around(shape, 4)) },
  {
    id: 'blob',
    label: 'Blob',
    // Whole seeds from 1 to 50; 0 would look the same as 1.
    fields: () => ({ seed: 1 + Math.floor(50 * Math.random()) }),
    outline: blob,
  },
  { id: 'arch', label: 'Arch', first: [0.7, 1], outline: arch },
  {
    id: 'semi',
    label: 'Half circle',
    // The ellipse is centred on the bottom edge with the full height as its radius, so its upper
    // half fills the box.
    outline(path, { w, h }) {
      path.moveTo(-w / 2, h / 2);
      path.ellipse(0, h / 2, w / 2, h, 0, Math.PI, 2 * Math.PI);
      path.closePath();
    },
  },
  { id: 'wave', label: 'Wave', first: [1, 0.4], outline: wave },
  { id: 'sparkle', label: 'Sparkle', outline: sparkle },
  {
    id: 'squiggle',
    label: 'Squiggle',
    first: [1, 0.18],
    // No fill, since filling an open path would close it with a straight line. The stroke grows
    // with the width, 10 at 280, but is at least 6.
    fields: (w) => ({ fill: null, stroke: { w: Math.max(6, Math.round(w / 28)), c: '#e3c58c' } }),
    outline: squiggle,
  },
  { id: 'dots', label: 'Dots', outline: dots },
];
