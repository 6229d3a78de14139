/**
 * Finds a small area of a picture again in the next one. It compares brightness at a grid of points, and gives a place up
 * as soon as it can't be better than the best so far.
 */

/** The brightness of every pixel, row by row. */
export interface Grey {
  readonly width: number;
  readonly height: number;
  readonly data: Uint8Array;
}

/** Centre and size, in pixels. */
export interface Area {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

export interface Manner {
  /** Points across the longer side of the grid. */
  readonly most: number;
  /** How far from where it is expected the area is looked for: pixels, and as a part of its longer side. */
  readonly reach: number;
  readonly reachPart: number;
  /** What each pixel away from there costs, in levels of brightness. */
  readonly leap: number;
  /** How much the looks of the area change with each picture, 0 to 1. */
  readonly change: number;
}

/** What is followed, and where it was last. */
export interface Followed extends Area {
  readonly manner: Manner;
  /** The way from the picture before, as far as it is likely to go on. */
  readonly vx: number;
  readonly vy: number;
  readonly columns: number;
  readonly rows: number;
  /** The looks at each point of the grid. */
  readonly looks: Float32Array;
}

const LEAST_POINTS = 6;
const GOES_ON = 0.6;
const ENOUGH = 1000;
/** Steps to the very place between the pixels. */
const STEPS = 4;
/** Pixels by which the nearest one may be missed. */
const FARTHEST = 2;

/** Distances of the grid's points from its centre. */
function spread(size: number, count: number): Float32Array {
  return Float32Array.from({ length: count }, (_, i) => ((i + 0.5) / count - 0.5) * size);
}

/** Where points lie between two pixels of a line that doesn't end: the first one, and how near the second is. */
function neighbours(offsets: Float32Array, centre: number, last: number) {
  const at = new Int32Array(offsets.length);
  const part = new Float32Array(offsets.length);
  for (const [i, offset] of offsets.entries()) {
    const place = Math.min(last, Math.max(0, centre + offset));
    at[i] = Math.min(last - 1, Math.floor(place));
    part[i] = place - at[i]!;
  }
  return { at, part };
}

/** The looks of the grid around a place that may lie between pixels. */
function looksAt(
  { data, width, height }: Grey,
  across: Float32Array,
  down: Float32Array,
  x: number,
  y: number,
): Float32Array {
  const columns = neighbours(across, x, width - 1);
  const rows = neighbours(down, y, height - 1);
  const looks = new Float32Array(across.length * down.length);
  let i = 0;
  for (let row = 0; row < down.length; row++) {
    const line = rows.at[row]! * width;
    const below = rows.part[row]!;
    for (let column = 0; column < across.length; column++) {
      const at = line + columns.at[column]!;
      const right = columns.part[column]!;
      const upper = data[at]! + (data[at + 1]! - data[at]!) * right;
      const lower = data[at + width]! + (data[at + width + 1]! - data[at + width]!) * right;
      looks[i++] = upper + (lower - upper) * below;
    }
  }
  return looks;
}

export function beginFollowing(grey: Grey, { x, y, w, h }: Area, manner: Manner): Followed {
  const scale = Math.min(1, manner.most / Math.max(w, h));
  const columns = Math.max(LEAST_POINTS, Math.round(w * scale));
  const rows = Math.max(LEAST_POINTS, Math.round(h * scale));
  const looks = looksAt(grey, spread(w, columns), spread(h, rows), x, y);
  return { x, y, w, h, manner, vx: 0, vy: 0, columns, rows, looks };
}

/** Where the pixels nearest to the grid's points lie, for so many centres from `first` on. */
function nearest(offsets: Float32Array, first: number, count: number, last: number, stride: number) {
  return Array.from({ length: count }, (_, i) =>
    Int32Array.from(offsets, (offset) => Math.min(last, Math.max(0, Math.round(first + i + offset))) * stride),
  );
}

/**
 * How much each point counts: most in the middle, nothing in the corners. What lies around a thing is often what it moves
 * in front of.
 */
function weightsOf(columns: number, rows: number): Float32Array {
  return Float32Array.from({ length: columns * rows }, (_, i) => {
    const across = (2 * (i % columns) + 1) / columns - 1;
    const down = (2 * Math.floor(i / columns) + 1) / rows - 1;
    return Math.max(0, 1 - across * across - down * down);
  });
}

/** From the middle on, far from each other: so places that don't fit are known after a few rows. */
function rowOrder(rows: number): number[] {
  const turn = (row: number) => (0.618 * Math.abs(row - (rows >> 1))) % 1;
  return Array.from({ length: rows }, (_, row) => row).sort((one, other) => turn(one) - turn(other));
}

/** The best pixel, looked for from the middle outwards. */
function lookAround(
  { data, width, height }: Grey,
  { columns, rows, looks, manner }: Followed,
  weights: Float32Array,
  across: Float32Array,
  down: Float32Array,
  x: number,
  y: number,
  reach: number,
): [x: number, y: number] {
  const rings = Math.ceil(reach);
  const count = 2 * rings + 1;
  const [left, top] = [Math.round(x) - rings, Math.round(y) - rings];
  const columnsAt = nearest(across, left, count, width - 1, 1);
  const rowsAt = nearest(down, top, count, height - 1, width);
  // Of large areas a quarter of the points tells the pixel; the rest is for the place between pixels.
  const skip = columns * rows > ENOUGH ? 2 : 1;
  const order = rowOrder(rows).filter((row) => row % skip === 0);
  const whole = weights.reduce((sum, weight) => sum + weight, 0) / skip ** 2;
  let best = Infinity;
  let place: [number, number] = [x, y];

  const look = (i: number, j: number) => {
    const [cx, cy] = [left + i, top + j];
    const leap = manner.leap * Math.hypot(cx - x, cy - y) * whole;
    const [places, lines] = [columnsAt[i]!, rowsAt[j]!];
    let sum = leap;
    for (const row of order) {
      if (sum >= best) return;
      const line = lines[row]!;
      const at = row * columns;
      for (let column = 0; column < columns; column += skip) {
        const i = at + column;
        sum += weights[i]! * Math.abs(data[line + places[column]!]! - looks[i]!);
      }
    }
    if (sum >= best) return;
    best = sum;
    place = [cx, cy];
  };
  look(rings, rings);
  for (let ring = 1; ring <= rings; ring++) {
    const [low, high] = [rings - ring, rings + ring];
    for (let i = low; i <= high; i++) {
      look(i, low);
      look(i, high);
    }
    for (let j = low + 1; j < high; j++) {
      look(low, j);
      look(high, j);
    }
  }
  return place;
}

/**
 * How far from a pixel the area really lies, told by the slopes of its looks. When it isn't close by they don't tell, and
 * the pixel itself is the best that is known.
 */
function between(
  grey: Grey,
  { columns, rows, looks, w, h }: Followed,
  weights: Float32Array,
  across: Float32Array,
  down: Float32Array,
  x: number,
  y: number,
): [x: number, y: number] {
  const [stepX, stepY] = [(2 * w) / columns, (2 * h) / rows];
  let [dx, dy] = [0, 0];
  for (let step = 0; step < STEPS; step++) {
    const now = looksAt(grey, across, down, x + dx, y + dy);
    let [xx, xy, yy, offX, offY] = [0, 0, 0, 0, 0];
    for (let row = 1; row < rows - 1; row++) {
      for (let column = 1; column < columns - 1; column++) {
        const i = row * columns + column;
        const slopeX = (looks[i + 1]! - looks[i - 1]!) / stepX;
        const slopeY = (looks[i + columns]! - looks[i - columns]!) / stepY;
        const weight = weights[i]!;
        const off = weight * (looks[i]! - now[i]!);
        xx += weight * slopeX * slopeX;
        xy += weight * slopeX * slopeY;
        yy += weight * slopeY * slopeY;
        offX += slopeX * off;
        offY += slopeY * off;
      }
    }
    const area = xx * yy - xy * xy;
    // Along an edge or on a plain wall every place looks alike.
    if (area < 1e-3 * (xx + yy) ** 2) return [x, y];
    dx += (yy * offX - xy * offY) / area;
    dy += (xx * offY - xy * offX) / area;
  }
  return Math.max(Math.abs(dx), Math.abs(dy)) <= FARTHEST ? [x + dx, y + dy] : [x, y];
}

/** Finds what is followed in the next picture. */
export function follow(grey: Grey, last: Followed): Followed {
  const { w, h, manner, columns, rows, looks } = last;
  const across = spread(w, columns);
  const down = spread(h, rows);
  const [expectedX, expectedY] = [last.x + last.vx, last.y + last.vy];
  const reach = Math.max(manner.reach, manner.reachPart * Math.max(w, h));
  const weights = weightsOf(columns, rows);
  const pixel = lookAround(grey, last, weights, across, down, expectedX, expectedY, reach);
  const [x, y] = between(grey, last, weights, across, down, ...pixel);
  const now = looksAt(grey, across, down, x, y);
  const { change } = manner;
  return {
    ...last,
    x,
    y,
    vx: GOES_ON * (x - last.x),
    vy: GOES_ON * (y - last.y),
    looks: looks.map((look, i) => look + (now[i]! - look) * change),
  };
}
