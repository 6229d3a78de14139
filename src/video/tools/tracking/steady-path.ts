/** From where a camera pointed to how far each moment must be moved so that it seems to have been held still. */

/** Values a second. */
export const STEADY_RATE = 20;
/** How much the picture is moved at most, as a part of its width and height, and enlarged. */
const FARTHEST = 0.08;
const LARGEST = 1.3;
/** Movements that last much longer than this are meant, as a pan is. */
const MEANT_SECONDS = 0.7;
/** Of the moves, so many are covered by the enlargement. */
const COVERED = 0.97;

/** Where the camera has got to, in pixels since the first picture. */
export interface Pointed {
  /** Source seconds. */
  t: number;
  x: number;
  y: number;
}

export interface Steadying {
  dx: Float32Array;
  dy: Float32Array;
  zoom: number;
  /** How far nearly all of the pictures are moved at most. */
  shake: number;
}

/** The values at even times. */
function evenly(way: readonly Pointed[], from: number, to: number): { x: Float64Array; y: Float64Array } {
  const count = Math.max(2, Math.round((to - from) * STEADY_RATE) + 1);
  const [x, y] = [new Float64Array(count), new Float64Array(count)];
  let pair = 0;
  for (let k = 0; k < count; k++) {
    const t = from + k / STEADY_RATE;
    while (pair < way.length - 2 && way[pair + 1]!.t < t) pair++;
    const [before, after] = [way[pair]!, way[pair + 1]!];
    const part = Math.min(1, Math.max(0, (t - before.t) / (after.t - before.t || 1)));
    x[k] = before.x + (after.x - before.x) * part;
    y[k] = before.y + (after.y - before.y) * part;
  }
  return { x, y };
}

function smoothed(values: Float64Array): Float64Array {
  const sigma = MEANT_SECONDS * STEADY_RATE;
  const reach = Math.ceil(3 * sigma);
  const weights = Array.from({ length: 2 * reach + 1 }, (_, i) =>
    Math.exp(-((i - reach) ** 2) / (2 * sigma ** 2)),
  );
  const whole = weights.reduce((sum, weight) => sum + weight, 0);
  const last = values.length - 1;
  return values.map(
    (_, k) =>
      weights.reduce(
        (sum, weight, i) => sum + weight * values[Math.min(last, Math.max(0, k + i - reach))]!,
        0,
      ) / whole,
  );
}

/** What holds the picture still between two source times; the camera's way needs two moments at least. */
export function steadyPath(
  way: readonly Pointed[],
  from: number,
  to: number,
  width: number,
  height: number,
): Steadying {
  const pointed = evenly(way, from, to);
  const moves = (values: Float64Array, size: number) => {
    const still = smoothed(values);
    return Float32Array.from(values, (value, k) =>
      Math.min(FARTHEST, Math.max(-FARTHEST, (still[k]! - value) / size)),
    );
  };
  const dx = moves(pointed.x, width);
  const dy = moves(pointed.y, height);
  const far = dx.map((x, k) => Math.max(Math.abs(x), Math.abs(dy[k]!))).sort();
  const shake = far[Math.floor(COVERED * far.length)] ?? 0;
  return { dx, dy, shake, zoom: Math.round(100 * Math.min(LARGEST, 1 + 2 * shake + 0.01)) / 100 };
}
