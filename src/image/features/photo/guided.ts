/** Smoothing that keeps edges: the result follows those of a guiding picture. */
import { pixelValues } from './pixel-values';

/** The mean of each pixel's square window, of what of it lies inside. */
export function boxMean(values: Float32Array, width: number, height: number, radius: number): Float32Array {
  const result = new Float32Array(width * height);
  // Holds, for each column, the sum over the rows now in the window. Moving down adds one row and
  // subtracts one, so the work per pixel doesn't grow with the radius.
  const columns = new Float64Array(width);
  const take = (row: number, sign: 1 | -1) => {
    for (let x = 0, i = row * width; x < width; x++, i++) columns[x]! += sign * values[i]!;
  };
  // Loads all but the last row of the first window; the loop below adds row `y + radius` itself.
  for (let row = 0; row < Math.min(radius, height); row++) take(row, 1);
  for (let y = 0, i = 0; y < height; y++) {
    if (y + radius < height) take(y + radius, 1);
    if (y > radius) take(y - radius - 1, -1);
    // Counts only rows inside the picture. With height 10 and radius 2, row 0 has 3 rows and row 5
    // has 5, so the mean isn't darkened at the edges.
    const rows = Math.min(height - 1, y + radius) - Math.max(0, y - radius) + 1;
    let sum = 0;
    for (let x = 0; x < Math.min(radius, width); x++) sum += columns[x]!;
    for (let x = 0; x < width; x++, i++) {
      if (x + radius < width) sum += columns[x + radius]!;
      if (x > radius) sum -= columns[x - radius - 1]!;
      const across = Math.min(width - 1, x + radius) - Math.max(0, x - radius) + 1;
      result[i] = sum / (rows * across);
    }
  }
  return result;
}

/** Each window's input as a line of its guide; a smaller `epsilon` keeps fainter edges. */
export function imGuided(
  guide: Float32Array,
  input: Float32Array,
  width: number,
  height: number,
  radius: number,
  epsilon: number,
): Float32Array {
  const mean = (values: Float32Array) => boxMean(values, width, height, radius);
  const product = (one: Float32Array, other: Float32Array) =>
    pixelValues(one.length, (i) => one[i]! * other[i]!);
  // The same array as guide and input needs two means instead of four. Equal contents in another
  // array give the same result, only more slowly.
  const isOwn = guide === input;
  const guides = mean(guide);
  const inputs = isOwn ? guides : mean(input);
  const squares = mean(product(guide, guide));
  const products = isOwn ? squares : mean(product(guide, input));
  const slopes = new Float32Array(guide.length);
  const offsets = new Float32Array(guide.length);
  for (let i = 0; i < guide.length; i++) {
    const [g, p] = [guides[i]!, inputs[i]!];
    // Covariance divided by variance plus `epsilon`. For a picture that guides itself, with an
    // epsilon of 0.002, a variance of 0.25 gives a slope of 0.99 and keeps the edge, while 0.0001
    // gives 0.05 and leaves little but the mean. In a flat window `epsilon` alone keeps the
    // divisor from being zero.
    slopes[i] = (products[i]! - g * p) / (squares[i]! - g * g + epsilon);
    offsets[i] = p - slopes[i]! * g;
  }
  // Each pixel lies in several windows, so their lines are averaged before they are applied to the
  // guide.
  const [slope, offset] = [mean(slopes), mean(offsets)];
  return pixelValues(guide.length, (i) => slope[i]! * guide[i]! + offset[i]!);
}
