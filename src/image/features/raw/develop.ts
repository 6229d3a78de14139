/** From the light that a camera has measured to the colours of a picture. */
import { clamp, luma, sortedAt } from '../../../shell';

export interface DecodedRaw {
  readonly w: number;
  readonly h: number;
  /** Samples to a pixel; the first three are its colour. */
  readonly ch: number;
  /** Linear light. */
  readonly data: Uint16Array;
  readonly meta: RawFacts;
}

/** What the camera has noted, as far as it is known. */
export interface RawFacts {
  readonly camera_make?: string;
  readonly make?: string;
  readonly camera_model?: string;
  readonly model?: string;
  readonly iso_speed?: number;
  /** In seconds. */
  readonly shutter?: number;
  readonly aperture?: number;
  /** In millimetres. */
  readonly focal_len?: number;
}

export interface SmallRaw {
  readonly w: number;
  readonly h: number;
  /** Red, green and blue of each pixel: linear light, 0 to 1. */
  readonly f: Float32Array;
}

export interface MeasuredRaw {
  readonly raw: DecodedRaw;
  readonly small: SmallRaw;
  /** The exposure that the small copy asks for. */
  readonly auto: number;
}

export interface RawSettings {
  /** Exposure, in stops. */
  readonly ev: number;
  readonly hi: number;
  readonly sh: number;
  readonly warm: number;
  readonly tint: number;
  readonly sat: number;
}

export const RAW_DEFAULTS: RawSettings = { ev: 0, hi: 30, sh: 15, warm: 0, tint: 0, sat: 0 };

const MOST = 65_535;
const STEPS = 4096;

const SRGB_LUT = Uint8Array.from({ length: STEPS + 1 }, (_, step) => {
  const light = step / STEPS;
  return Math.round(255 * (light <= 0.0031308 ? 12.92 * light : 1.055 * light ** (1 / 2.4) - 0.055));
});

/** A copy whose longer side is no longer than that, each pixel the mean of what it stands for. */
export function downscaleRaw({ w: width, h: height, ch, data }: DecodedRaw, longest: number): SmallRaw {
  const factor = Math.min(1, longest / Math.max(width, height));
  const [w, h] = [Math.max(1, Math.round(width * factor)), Math.max(1, Math.round(height * factor))];
  const f = new Float32Array(3 * w * h);
  for (let y = 0, to = 0; y < h; y++) {
    const [top, bottom] = [Math.floor((y * height) / h), Math.floor(((y + 1) * height) / h)];
    for (let x = 0; x < w; x++, to += 3) {
      const [left, right] = [Math.floor((x * width) / w), Math.floor(((x + 1) * width) / w)];
      let [r, g, b] = [0, 0, 0];
      for (let row = top; row < bottom; row++) {
        for (let at = ch * (row * width + left); at < ch * (row * width + right); at += ch) {
          r += data[at]!;
          g += data[at + 1]!;
          b += data[at + 2]!;
        }
      }
      const all = MOST * (right - left) * (bottom - top);
      f[to] = r / all;
      f[to + 1] = g / all;
      f[to + 2] = b / all;
    }
  }
  return { w, h, f };
}

/** Stops by which the photo should be brighter: its lights come near white, its middle doesn't get too bright. */
export function rawAutoExposure({ f }: SmallRaw): number {
  const lights = new Float32Array(f.length / 3);
  for (let i = 0, at = 0; i < lights.length; i++, at += 3) lights[i] = luma(f[at]!, f[at + 1]!, f[at + 2]!);
  const bright = sortedAt(lights, Math.floor(0.995 * lights.length)) || 1;
  const middle = sortedAt(lights, Math.floor(0.5 * lights.length)) || 0.18;
  const most = Math.log2(0.3 / Math.max(0.0001, middle)) + 0.5;
  return clamp(Math.min(Math.log2(0.92 / Math.max(0.0001, bright)), most), -2, 5);
}

/** Takes a light from its place to its place in the picture: highlights rolled off, shadows lifted. */
function toneCurve({ hi, sh }: RawSettings): (light: number) => number {
  const knee = 1 - Math.max(0, hi) / 160;
  const range = 1 - knee;
  const dimmed = hi < 0 ? 1 - hi / 200 : 1;
  const lift = (0.6 * sh) / 100;
  return (light) => {
    if (light <= 0) return 0;
    let tone = light;
    if (range > 0 && tone > knee) tone = knee + range * (1 - Math.exp(-(tone - knee) / range));
    else if (tone > 1) tone = 1;
    if (dimmed !== 1) tone = Math.min(1, tone * dimmed);
    return lift ? tone + lift * tone * (1 - tone) ** 6 : tone;
  };
}

/** Lights up to this many times white are looked up. */
const TABLE_END = 4;

/** By which a pixel becomes lighter or darker, for its light. A photo has millions of them: most are looked up. */
function toneScale(settings: RawSettings): (light: number) => number {
  const curve = toneCurve(settings);
  const exact = (light: number) => (light > 0.000001 ? curve(light) / light : 0);
  const table = Float32Array.from({ length: TABLE_END * STEPS + 2 }, (_, step) => exact(step / STEPS));
  // What its neighbours come near to.
  table[0] = table[1]!;
  return (light) => {
    if (!(light > 0.000001 && light < TABLE_END)) return exact(light);
    const place = light * STEPS;
    const step = place | 0;
    const below = table[step]!;
    return below + (place - step) * (table[step + 1]! - below);
  };
}

const byteOf = (light: number) => SRGB_LUT[light > 0 ? (light < 1 ? (light * STEPS + 0.5) | 0 : STEPS) : 0]!;

/** `read` puts the linear light of a pixel into its second argument, `write` gets the finished bytes. */
export function developPixels(
  read: (pixel: number, colour: Float64Array) => void,
  count: number,
  settings: RawSettings,
  write: (pixel: number, r: number, g: number, b: number) => void,
  autoExposure: number,
): void {
  const gain = 2 ** (autoExposure + settings.ev);
  const red = gain * (1 + settings.warm / 250);
  const green = gain * (1 - settings.tint / 400);
  const blue = gain * (1 - settings.warm / 250);
  const scaleOf = toneScale(settings);
  const saturation = 1 + settings.sat / 100;
  const colour = new Float64Array(3);
  for (let pixel = 0; pixel < count; pixel++) {
    read(pixel, colour);
    const r = colour[0]! * red;
    const g = colour[1]! * green;
    const b = colour[2]! * blue;
    const light = luma(r, g, b);
    const tone = scaleOf(light);
    const scale = tone * saturation;
    // More saturation takes from what all three have in common.
    const grey = light * (tone - scale);
    write(pixel, byteOf(grey + r * scale), byteOf(grey + g * scale), byteOf(grey + b * scale));
  }
}

/** Writes the bytes of opaque pixels. */
export const writeTo = (data: Uint8ClampedArray) => (pixel: number, r: number, g: number, b: number) => {
  const at = 4 * pixel;
  data[at] = r;
  data[at + 1] = g;
  data[at + 2] = b;
  data[at + 3] = 255;
};

/** Some pixels of the photo at full size. */
export function developPart(
  { ch, data }: Pick<DecodedRaw, 'ch' | 'data'>,
  settings: RawSettings,
  autoExposure: number,
): Uint8ClampedArray<ArrayBuffer> {
  const count = data.length / ch;
  const bytes = new Uint8ClampedArray(4 * count);
  const read = (pixel: number, colour: Float64Array) => {
    const at = ch * pixel;
    colour[0] = data[at]! / MOST;
    colour[1] = data[at + 1]! / MOST;
    colour[2] = data[at + 2]! / MOST;
  };
  developPixels(read, count, settings, writeTo(bytes), autoExposure);
  return bytes;
}
