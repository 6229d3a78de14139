/**
 * Where the content of one picture lies in the next one, in blocks: first roughly in small copies of both, then ever more
 * exactly.
 */
import { halveLuma } from '../tracking/shift';

type Values = ArrayLike<number>;

export interface FlowField {
  /** For each block, row by row: how many pixels further right and down its content lies in the second picture. */
  flow: Float32Array;
  /** Blocks across and down. */
  gw: number;
  gh: number;
  /** Pixels along each side of a block. */
  BS: number;
}

interface Level {
  a: Values;
  b: Values;
  width: number;
  height: number;
}

const BLOCK = 8;
const MOST_LEVELS = 4;
/** Copies that are no wider aren't made any smaller. */
const SMALL = 40;
const WIDE_REACH = 4;
const REACH = 2;
/** Levels of brightness for each row of a block: long ways are less likely than short ones. */
const LEAP = 0.3;

/** The places around the expected one, the nearest first: few others then need all their pixels compared. */
const around = (reach: number) =>
  Array.from({ length: (2 * reach + 1) ** 2 }, (_, i) => {
    const x = (i % (2 * reach + 1)) - reach;
    const y = Math.floor(i / (2 * reach + 1)) - reach;
    return { x, y, leap: LEAP * (x * x + y * y) };
  }).sort((one, other) => one.leap - other.leap);

const WIDE_PLACES = around(WIDE_REACH);
const PLACES = around(REACH);

const within = (value: number, size: number) => Math.min(size - 1, Math.max(0, value));

/** The sum of the differences between a block and the moved second picture; gives up once it reaches `limit`. */
function difference(
  { a, b, width, height }: Level,
  [left, top, right, bottom]: readonly [number, number, number, number],
  dx: number,
  dy: number,
  start: number,
  limit: number,
): number {
  let sum = start;
  const isInside = left + dx >= 0 && right + dx <= width && top + dy >= 0 && bottom + dy <= height;
  for (let y = top; y < bottom && sum < limit; y++) {
    const line = y * width;
    if (isInside) {
      const moved = (y + dy) * width + dx;
      for (let x = left; x < right; x++) sum += Math.abs(a[line + x]! - b[moved + x]!);
    } else {
      const moved = within(y + dy, height) * width;
      for (let x = left; x < right; x++) sum += Math.abs(a[line + x]! - b[moved + within(x + dx, width)]!);
    }
  }
  return sum;
}

function fieldOf(level: Level, rough: FlowField | null): FlowField {
  const { width, height } = level;
  const [gw, gh] = [Math.ceil(width / BLOCK), Math.ceil(height / BLOCK)];
  const flow = new Float32Array(2 * gw * gh);
  const places = rough ? PLACES : WIDE_PLACES;
  for (let row = 0; row < gh; row++) {
    for (let column = 0; column < gw; column++) {
      const [left, top] = [column * BLOCK, row * BLOCK];
      const block = [left, top, Math.min(width, left + BLOCK), Math.min(height, top + BLOCK)] as const;
      let [expectedX, expectedY] = [0, 0];
      if (rough) {
        const at = within(row >> 1, rough.gh) * rough.gw + within(column >> 1, rough.gw);
        expectedX = Math.round(2 * rough.flow[2 * at]!);
        expectedY = Math.round(2 * rough.flow[2 * at + 1]!);
      }
      let best = Infinity;
      const to = 2 * (row * gw + column);
      for (const { x, y, leap } of places) {
        const start = leap * (block[2] - left);
        const cost = difference(level, block, expectedX + x, expectedY + y, start, best);
        if (cost >= best) continue;
        best = cost;
        flow[to] = expectedX + x;
        flow[to + 1] = expectedY + y;
      }
    }
  }
  return { flow: withoutOutliers(flow, gw, gh), gw, gh, BS: BLOCK };
}

/** Each value becomes the middle one of those around it. */
function withoutOutliers(flow: Float32Array, gw: number, gh: number): Float32Array {
  const smooth = new Float32Array(flow.length);
  const near = new Float32Array(9);
  for (let i = 0; i < flow.length; i++) {
    const [part, column, row] = [i % 2, (i >> 1) % gw, Math.floor((i >> 1) / gw)];
    for (let n = 0; n < 9; n++) {
      const [x, y] = [within(column + (n % 3) - 1, gw), within(row + Math.floor(n / 3) - 1, gh)];
      near[n] = flow[2 * (y * gw + x) + part]!;
    }
    smooth[i] = near.sort()[4]!;
  }
  return smooth;
}

/** The movement between two grey pictures of the same size. */
export function blockFlow(a: Values, b: Values, width: number, height: number): FlowField {
  const levels: Level[] = [{ a, b, width, height }];
  for (let last = levels[0]!; levels.length < MOST_LEVELS && last.width > SMALL; last = levels.at(-1)!) {
    levels.push({
      a: halveLuma(last.a, last.width, last.height),
      b: halveLuma(last.b, last.width, last.height),
      width: last.width >> 1,
      height: last.height >> 1,
    });
  }
  return levels.reduceRight<FlowField | null>((rough, level) => fieldOf(level, rough), null)!;
}
