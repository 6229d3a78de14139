/** How far each pixel lies from a picture's opaque places, by two passes over its columns and rows. */

const FAR = 1e12;

/** The lower envelope of parabolas that stand on the values of one line. Works in place. */
function envelope(line: Float64Array, count: number, feet: Int32Array, starts: Float64Array, to: Float64Array) {
  let last = 0;
  feet[0] = 0;
  starts[0] = -FAR;
  starts[1] = FAR;
  for (let i = 1; i < count; i++) {
    const value = line[i]! + i * i;
    let at = 0;
    for (;;) {
      const foot = feet[last]!;
      at = (value - line[foot]! - foot * foot) / (2 * (i - foot));
      if (at > starts[last]!) break;
      last--;
    }
    last++;
    feet[last] = i;
    starts[last] = at;
    starts[last + 1] = FAR;
  }
  let current = 0;
  for (let i = 0; i < count; i++) {
    while (starts[current + 1]! < i) current++;
    const foot = feet[current]!;
    to[i] = (i - foot) * (i - foot) + line[foot]!;
  }
}

/** In pixels; half-covered edge pixels count in part, so that outlines come out smooth. `rgba` is an image's data. */
export function distanceField(rgba: Uint8ClampedArray, width: number, height: number): Float32Array {
  const field = new Float32Array(width * height);
  const longest = Math.max(width, height);
  const line = new Float64Array(longest);
  const result = new Float64Array(longest);
  const feet = new Int32Array(longest);
  const starts = new Float64Array(longest + 1);
  for (let x = 0; x < width; x++) {
    for (let y = 0; y < height; y++) {
      const alpha = rgba[4 * (y * width + x) + 3]!;
      line[y] = alpha === 0 ? FAR : (1 - alpha / 255) ** 2;
    }
    envelope(line, height, feet, starts, result);
    for (let y = 0; y < height; y++) field[y * width + x] = Math.min(FAR, result[y]!);
  }
  for (let y = 0; y < height; y++) {
    const row = y * width;
    for (let x = 0; x < width; x++) line[x] = field[row + x]!;
    envelope(line, width, feet, starts, result);
    for (let x = 0; x < width; x++) field[row + x] = Math.sqrt(result[x]!);
  }
  return field;
}
