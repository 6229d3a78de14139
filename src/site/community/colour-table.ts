/** Colour tables (".cube"): writing them, reading them where no editor is, and a picture that shows what one does. */
import { clamp } from '../../base';

/** Red, green and blue of each point from 0 to 1, red changing fastest. */
export interface ColourTable {
  /**
   * Points along each edge of the cube, so the table has n³ of them; parseCubeLite takes 2 to 256.
   */
  readonly n: number;
  /**
   * Three floats a point, n³ × 3 in all; the point (r, g, b) begins at ((b × n + g) × n + r) × 3.
   */
  readonly data: Float32Array;
}

/** As the video editor has it: bytes, with or without alpha; or floats. */
export interface EditorTable {
  readonly n: number;
  readonly data: ArrayLike<number>;
}

export function lutF({ data, n }: EditorTable): ColourTable {
  // Floats are taken to be three a point and from 0 to 1 already. The array is handed on, not
  // copied, so both tables share it.
  if (data instanceof Float32Array) return { n, data };
  const points = n ** 3;
  // The length alone tells whether there is alpha: with n = 2 there are 8 points, so 32 bytes mean
  // four a point and 24 mean three. Alpha is left out of the result.
  const stride = data.length >= points * 4 ? 4 : 3;
  const floats = Float32Array.from(
    { length: points * 3 },
    (_, i) => data[Math.floor(i / 3) * stride + (i % 3)]! / 255,
  );
  return { n, data: floats };
}

export function cubeText(name: string, table: EditorTable): string {
  const { data, n } = lutF(table);
  // A quote or line break in the name would end the title early and spoil the lines after it.
  const title = name.replace(/["\r\n]/g, '') || 'Velmoran look';
  const lines = [`TITLE "${title}"`, `LUT_3D_SIZE ${n}`];
  for (let i = 0; i < data.length; i += 3) {
    lines.push([data[i]!, data[i + 1]!, data[i + 2]!].map((value) => value.toFixed(4)).join(' '));
  }
  return `${lines.join('\n')}\n`;
}

/**
 * Lets through odd things such as "1.2.3"; Number makes NaN of them, and the last check in
 * parseCubeLite refuses that.
 */
const NUMBER = /^-?[\d.]+(?:e[-+]?\d+)?$/i;
/** "0 0 0" and the end of its line. */
const SHORTEST_POINT = 6;

export function parseCubeLite(text: string): ColourTable {
  const n = Number(/^[ \t]*LUT_3D_SIZE[ \t]+(\d+)/im.exec(text)?.[1]);
  // Written as a negation so that NaN, from a missing size line, fails too. The length is checked
  // before the array is made, so a short text can't ask for 256³ points; the 1 allows for a last
  // line without its end.
  if (!(n >= 2 && n <= 256) || n ** 3 * SHORTEST_POINT > text.length + 1) throw new Error('not a table');
  const data = new Float32Array(n ** 3 * 3);
  let count = 0;
  for (const line of text.split('\n')) {
    const parts = line.trim().split(/\s+/);
    // Titles, sizes and remarks are passed over because they aren't three numbers. Points beyond
    // the full table are ignored, as set would throw on them.
    if (parts.length !== 3 || !parts.every((part) => NUMBER.test(part)) || count === data.length) continue;
    data.set(parts.map(Number), count);
    count += 3;
  }
  if (count < data.length || !data.every(Number.isFinite)) throw new Error('not a table');
  return { n, data };
}

/** Passes pixels through a table, between whose points the colours are mixed. */
export function throughTable(pixels: Uint8ClampedArray, { data, n }: ColourTable): void {
  for (let i = 0; i < pixels.length; i += 4) {
    const base = [0, 0, 0];
    const rest = [0, 0, 0];
    for (let c = 0; c < 3; c++) {
      const x = (pixels[i + c]! / 255) * (n - 1);
      // The base stops one short of the last point so that base + 1 is still in the table. With n
      // = 2, 255 gives x = 1, base 0 and rest 1, which is wholly the upper point.
      base[c] = clamp(Math.floor(x), 0, n - 2);
      rest[c] = x - base[c]!;
    }
    const sum = [0, 0, 0];
    for (let corner = 0; corner < 8; corner++) {
      const step = [corner & 1, (corner >> 1) & 1, corner >> 2];
      // Each channel gives its rest for the upper corner and 1 - rest for the lower one, so the
      // eight weights add up to 1.
      const weight = step.reduce((share, on, c) => share * (on ? rest[c]! : 1 - rest[c]!), 1);
      const [r, g, b] = step.map((on, c) => base[c]! + on);
      const at = ((b! * n + g!) * n + r!) * 3;
      for (let c = 0; c < 3; c++) sum[c]! += weight * data[at + c]!;
    }
    // The clamped array rounds, and cuts off what a table puts outside 0 to 1. Alpha, at i + 3,
    // stays as it was.
    for (let c = 0; c < 3; c++) pixels[i + c] = sum[c]! * 255;
  }
}

const CHART = { w: 480, h: 270 };
const SKINS = ['#5a3a2b', '#8d5b45', '#c08a6c', '#e2b495', '#f3d2bb'];

/** All hues from light to dark, tones of skin, and greys, as the table changes them. */
export function lutChart(table: EditorTable): HTMLCanvasElement {
  const { h, w } = CHART;
  const canvas = Object.assign(document.createElement('canvas'), { width: w, height: h });
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  // "from" is a rectangle as x, y, width and height; "to" is how far the gradient runs from its
  // corner, not a point on the canvas.
  const fill = (from: readonly [number, number, number, number], to: [number, number], stops: string[]) => {
    const gradient = context.createLinearGradient(from[0], from[1], from[0] + to[0], from[1] + to[1]);
    for (const [i, stop] of stops.entries()) gradient.addColorStop(i / (stops.length - 1), stop);
    context.fillStyle = gradient;
    context.fillRect(...from);
  };
  const hues = h * 0.6;
  fill(
    [0, 0, w, hues],
    [w, 0],
    Array.from({ length: 7 }, (_, i) => `hsl(${i * 60} 75% 52%)`),
  );
  fill([0, 0, w, hues / 2], [0, hues / 2], ['rgb(255 255 255 / 55%)', 'rgb(255 255 255 / 0%)']);
  fill([0, hues / 2, w, hues / 2], [0, hues / 2], ['rgb(0 0 0 / 0%)', 'rgb(0 0 0 / 60%)']);
  for (const [i, skin] of SKINS.entries()) {
    context.fillStyle = skin;
    context.fillRect((i * w) / SKINS.length, hues, w / SKINS.length + 1, h * 0.2);
  }
  fill([0, h * 0.8, w, h * 0.2], [w, 0], ['#000', '#fff']);
  const image = context.getImageData(0, 0, w, h);
  // The image is a copy of the canvas's pixels, changed in place, so it has to be put back
  // afterwards.
  throughTable(image.data, lutF(table));
  context.putImageData(image, 0, 0);
  return canvas;
}
