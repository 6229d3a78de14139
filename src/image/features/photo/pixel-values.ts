/** One value for each pixel. `Float32Array.from` and `map` take several times as long, which sliders feel. */
export function pixelValues(count: number, valueAt: (i: number) => number): Float32Array {
  const values = new Float32Array(count);
  for (let i = 0; i < count; i++) values[i] = valueAt(i);
  return values;
}
