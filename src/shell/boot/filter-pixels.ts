/** What the filters of a canvas do to its pixels, for browsers whose canvases have none. */

export interface CanvasFilter {
  readonly name: string;
  /** Pixels for "blur", degrees for "hue-rotate", else an amount where 1 is 100 %. */
  readonly value: number;
}

/** Reads a filter text such as "blur(4px) saturate(120%)". */
export function parseFilters(text: string): CanvasFilter[] {
  return [...text.matchAll(/([a-z-]+)\(([^)]*)\)/g)].map(([, name = '', given = '']) => {
    const number = Number.parseFloat(given);
    let value = Number.isNaN(number) ? (name === 'blur' ? 0 : 1) : number;
    if (given.trim().endsWith('%')) value /= 100;
    if (name === 'hue-rotate') {
      if (given.includes('turn')) value *= 360;
      else if (given.includes('rad')) value *= 180 / Math.PI;
    }
    return { name, value };
  });
}

/** Three weights each for the new red, green and blue. */
export type ColourMatrix = readonly number[];

// The matrices of the Filter Effects standard.
const saturation = (s: number): ColourMatrix => [
  0.213 + 0.787 * s,
  0.715 - 0.715 * s,
  0.072 - 0.072 * s,
  0.213 - 0.213 * s,
  0.715 + 0.285 * s,
  0.072 - 0.072 * s,
  0.213 - 0.213 * s,
  0.715 - 0.715 * s,
  0.072 + 0.928 * s,
];

function sepia(amount: number): ColourMatrix {
  const rest = 1 - Math.min(1, amount);
  return [
    0.393 + 0.607 * rest,
    0.769 - 0.769 * rest,
    0.189 - 0.189 * rest,
    0.349 - 0.349 * rest,
    0.686 + 0.314 * rest,
    0.168 - 0.168 * rest,
    0.272 - 0.272 * rest,
    0.534 - 0.534 * rest,
    0.131 + 0.869 * rest,
  ];
}

export function hueRotation(degrees: number): ColourMatrix {
  const c = Math.cos((degrees * Math.PI) / 180);
  const s = Math.sin((degrees * Math.PI) / 180);
  return [
    0.213 + c * 0.787 - s * 0.213,
    0.715 - c * 0.715 - s * 0.715,
    0.072 - c * 0.072 + s * 0.928,
    0.213 - c * 0.213 + s * 0.143,
    0.715 + c * 0.285 + s * 0.14,
    0.072 - c * 0.072 - s * 0.283,
    0.213 - c * 0.213 - s * 0.787,
    0.715 - c * 0.715 + s * 0.715,
    0.072 + c * 0.928 + s * 0.072,
  ];
}

/** Filters that treat red, green and blue alike. */
const CHANNELS: Readonly<Record<string, (colour: number, value: number) => number>> = {
  brightness: (colour, value) => colour * value,
  contrast: (colour, value) => colour * value + 128 * (1 - value),
  invert: (colour, value) => colour + (255 - 2 * colour) * value,
};

const MATRICES: Readonly<Record<string, (value: number) => ColourMatrix>> = {
  saturate: saturation,
  grayscale: (value) => saturation(1 - Math.min(1, value)),
  sepia,
  'hue-rotate': hueRotation,
};

/** Applies the colour filters in their order; those with other names are ignored. `pixels` is changed. */
export function applyColourFilters(pixels: Uint8ClampedArray, filters: readonly CanvasFilter[]): void {
  for (const { name, value } of filters) {
    const channel = CHANNELS[name];
    const matrix = MATRICES[name]?.(value);
    for (let i = 0; i < pixels.length; i += 4) {
      if (channel) {
        for (let c = i; c < i + 3; c++) pixels[c] = channel(pixels[c]!, value);
      } else if (matrix) {
        const [r, g, b] = [pixels[i]!, pixels[i + 1]!, pixels[i + 2]!];
        for (let c = 0; c < 3; c++) {
          pixels[i + c] = r * matrix[3 * c]! + g * matrix[3 * c + 1]! + b * matrix[3 * c + 2]!;
        }
      } else if (name === 'opacity') {
        pixels[i + 3] = pixels[i + 3]! * value;
      }
    }
  }
}

/** A moving average along one line of values, `step` apart; beyond the ends their values go on. */
function averageLine(
  from: Float32Array,
  to: Float32Array,
  start: number,
  step: number,
  count: number,
  n: number,
) {
  const at = (i: number) => from[start + Math.min(count - 1, Math.max(0, i)) * step]!;
  let sum = 0;
  for (let i = -n; i <= n; i++) sum += at(i);
  for (let i = 0; i < count; i++) {
    to[start + i * step] = sum / (2 * n + 1);
    sum += at(i + n + 1) - at(i - n);
  }
}

/** Three box blurs in a row, which come close to a Gaussian one. `pixels` is changed. */
export function boxBlur(pixels: Uint8ClampedArray, width: number, height: number, radius: number): void {
  const n = Math.max(1, Math.round(radius));
  // Colours count by their opacity, or transparent pixels would darken the edges.
  let values = new Float32Array(pixels.length);
  for (let i = 0; i < pixels.length; i += 4) {
    const alpha = pixels[i + 3]! / 255;
    for (let c = 0; c < 3; c++) values[i + c] = pixels[i + c]! * alpha;
    values[i + 3] = pixels[i + 3]!;
  }
  let other = new Float32Array(pixels.length);
  for (let pass = 0; pass < 3; pass++) {
    for (let y = 0; y < height; y++) {
      for (let c = 0; c < 4; c++) averageLine(values, other, y * width * 4 + c, 4, width, n);
    }
    [values, other] = [other, values];
    for (let x = 0; x < width * 4; x++) averageLine(values, other, x, width * 4, height, n);
    [values, other] = [other, values];
  }
  for (let i = 0; i < pixels.length; i += 4) {
    const alpha = values[i + 3]! / 255;
    for (let c = 0; c < 3; c++) pixels[i + c] = alpha > 0 ? values[i + c]! / alpha : 0;
    pixels[i + 3] = values[i + 3]!;
  }
}
