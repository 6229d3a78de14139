/** How far a whole picture has moved against the one before. */
type Values = ArrayLike<number>;

/** The picture in half its size. */
export function halveLuma(grey: Values, width: number, height: number): Float32Array {
  const [across, down] = [width >> 1, height >> 1];
  const half = new Float32Array(across * down);
  for (let y = 0; y < down; y++) {
    for (let x = 0; x < across; x++) {
      const at = 2 * y * width + 2 * x;
      half[y * across + x] = (grey[at]! + grey[at + 1]! + grey[at + width]! + grey[at + width + 1]!) / 4;
    }
  }
  return half;
}

const REACH = 9;
const AROUND = 2;
/** Large movements are less likely than small ones. */
const LEAP = 0.015;
/** Every second pixel tells enough. */
const STEP = 2;

interface Pair {
  a: Values;
  b: Values;
  width: number;
  height: number;
  /** What may lie outside the other picture isn't compared. */
  margin: number;
}

/** The sum of the differences between `a` and the moved `b`; any sum from `limit` on means that it is too much. */
function differences({ a, b, width, height, margin }: Pair, dx: number, dy: number, limit = Infinity): number {
  let sum = 0;
  for (let y = margin; y < height - margin && sum < limit; y += STEP) {
    const line = y * width;
    const moved = (y + dy) * width + dx;
    for (let x = margin; x < width - margin; x += STEP) sum += Math.abs(a[line + x]! - b[moved + x]!);
  }
  return sum;
}

/** The places of a square, from its middle outwards: a picture without any detail stands still. */
const PLACES = Array.from({ length: (2 * REACH + 1) ** 2 }, (_, i) => {
  const dx = (i % (2 * REACH + 1)) - REACH;
  const dy = Math.floor(i / (2 * REACH + 1)) - REACH;
  return { dx, dy, far: Math.hypot(dx, dy) };
}).sort((one, other) => one.far - other.far);

/** By how many pixels `b` lies further right and down than `a`, to a part of a pixel. */
export function shiftBetween(a: Values, b: Values, width: number, height: number): [x: number, y: number] {
  const half: Pair = {
    a: halveLuma(a, width, height),
    b: halveLuma(b, width, height),
    width: width >> 1,
    height: height >> 1,
    margin: REACH + 1,
  };
  let best = Infinity;
  let [x, y] = [0, 0];
  for (const { dx, dy, far } of PLACES) {
    const doubt = 1 + LEAP * far;
    const cost = differences(half, dx, dy, best / doubt) * doubt;
    if (cost >= best) continue;
    best = cost;
    [x, y] = [2 * dx, 2 * dy];
  }

  const whole: Pair = { a, b, width, height, margin: 2 * REACH + AROUND + 2 };
  const [left, top] = [x - AROUND, y - AROUND];
  const side = 2 * AROUND + 1;
  const costs = Array.from({ length: side ** 2 }, (_, i) =>
    differences(whole, left + (i % side), top + Math.floor(i / side)),
  );
  // Among equals the middle one.
  const least = Math.min(...costs);
  const middle = costs.length >> 1;
  const at = costs[middle] === least ? middle : costs.indexOf(least);
  const [column, row] = [at % side, Math.floor(at / side)];
  /** Where the lowest point of a curve through three neighbours lies. */
  const beside = (place: number, step: number) => {
    if (place === 0 || place === side - 1) return 0;
    const [before, after] = [costs[at - step]!, costs[at + step]!];
    const bend = before - 2 * least + after || 1;
    return Math.min(0.5, Math.max(-0.5, (before - after) / (2 * bend)));
  };
  return [left + column + beside(column, 1), top + row + beside(row, side)];
}
