/** Sound made for tests, and how much of it is there. */

export function tone(seconds: number, frequency: number, rate = 44_100, size = 0.5): Float32Array {
  return Float32Array.from(
    { length: Math.round(seconds * rate) },
    (_, i) => size * Math.sin((2 * Math.PI * frequency * i) / rate),
  );
}

/** The same noise each time. */
export function noise(seconds: number, rate = 44_100, size = 0.1): Float32Array {
  let state = 12_345;
  return Float32Array.from({ length: Math.round(seconds * rate) }, () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return size * (state / 2 ** 31 - 1);
  });
}

export function mixed(...parts: readonly Float32Array[]): Float32Array {
  return parts[0]!.map((_, i) => parts.reduce((sum, part) => sum + part[i]!, 0));
}

/** Root mean square in dB, over a part of the sound. */
export function level(x: Float32Array, from = 0, to = x.length): number {
  let energy = 0;
  for (let i = from; i < to; i++) energy += x[i]! ** 2;
  return 10 * Math.log10(energy / (to - from) + 1e-30);
}

/** The level in dB of one frequency: 0 for a sine of full size. */
export function levelAt(x: Float32Array, frequency: number, rate = 44_100, from = 0, to = x.length): number {
  let re = 0;
  let im = 0;
  let sum = 0;
  for (let i = from; i < to; i++) {
    const window =
      0.42 -
      0.5 * Math.cos((2 * Math.PI * (i - from)) / (to - from)) +
      0.08 * Math.cos((4 * Math.PI * (i - from)) / (to - from));
    const angle = (2 * Math.PI * frequency * i) / rate;
    re += window * x[i]! * Math.cos(angle);
    im += window * x[i]! * Math.sin(angle);
    sum += window;
  }
  return 20 * Math.log10((2 * Math.hypot(re, im)) / sum + 1e-15);
}
