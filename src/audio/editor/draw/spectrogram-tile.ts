/** The picture of a spectrogram, worked out from samples alone; it runs in a worker. */
import { hann, makeFFT } from '../../dsp';
import { freqAtFraction } from './frequencies';

export const FFT_SIZE = 1024;
const BINS = FFT_SIZE / 2;
/** A full-scale tone that lies on a bin reaches this magnitude. */
const FULL_SCALE = FFT_SIZE / 4;

/** Levels from -100 dB, the darkest, to -10 dB, the brightest. */
const DARKEST_DB = -100;
const RANGE_DB = 90;

type Rgb = readonly [number, number, number];
const STOPS: readonly (readonly [at: number, colour: Rgb])[] = [
  [0, [11, 14, 18]],
  [0.3, [28, 40, 78]],
  [0.55, [110, 62, 140]],
  [0.78, [227, 150, 80]],
  [1, [255, 244, 214]],
];

/** 256 colours from silence to the loudest, as three bytes each. */
export const SPECTRO_COLOURS: readonly Rgb[] = Array.from({ length: 256 }, (_, i) => colourAt(i / 255));

function colourAt(level: number): Rgb {
  const next = Math.max(
    1,
    STOPS.findIndex(([at]) => at >= level),
  );
  const [fromAt, from] = STOPS[next - 1]!;
  const [toAt, to] = STOPS[next]!;
  const share = (level - fromAt) / (toAt - fromAt);
  const part = (index: 0 | 1 | 2) => Math.round(from[index] + (to[index] - from[index]) * share);
  return [part(0), part(1), part(2)];
}

export interface TileRequest {
  /** The samples that the columns need, one list for each channel. */
  samples: Float32Array[];
  /** Where each column's window begins in them; columns beyond the clip's end have none. */
  starts: Int32Array;
  sr: number;
  columns: number;
  /** Per channel; the channels' lanes lie below each other. */
  rows: number;
}

/** Red, green, blue and opacity of each pixel. */
export function spectrogramTile({ samples, starts, sr, columns, rows }: TileRequest): Uint8ClampedArray {
  const pixels = new Uint32Array(columns * rows * samples.length);
  const colours = packedColours();
  const bands = rowBands(rows, sr);
  const window = hann(FFT_SIZE);
  const transform = makeFFT(FFT_SIZE);
  const re = new Float64Array(FFT_SIZE);
  const im = new Float64Array(FFT_SIZE);
  const frames = samples.length * starts.length;

  /** Loads a frame into one half of the transform; two real signals go through it at once. */
  const load = (frame: number, into: Float64Array) => {
    const channel = samples[Math.floor(frame / starts.length)];
    const start = starts[frame % starts.length]!;
    for (let i = 0; i < FFT_SIZE; i++) into[i] = channel ? (channel[start + i] ?? 0) * window[i]! : 0;
  };
  const draw = (frame: number, powers: Float64Array) => {
    const column = frame % starts.length;
    const top = Math.floor(frame / starts.length) * rows;
    for (let row = 0; row < rows; row++) {
      let power = 0;
      for (let bin = bands[2 * row]!; bin <= bands[2 * row + 1]!; bin++) {
        if (powers[bin]! > power) power = powers[bin]!;
      }
      const decibels = 20 * Math.log10(Math.sqrt(power) / FULL_SCALE + 1e-9);
      const level = Math.min(1, Math.max(0, (decibels - DARKEST_DB) / RANGE_DB));
      pixels[(top + row) * columns + column] = colours[Math.round(level * 255)]!;
    }
  };

  const powersA = new Float64Array(BINS);
  const powersB = new Float64Array(BINS);
  for (let frame = 0; frame < frames; frame += 2) {
    load(frame, re);
    load(frame + 1, im);
    transform(re, im);
    for (let bin = 1; bin < BINS; bin++) {
      const mirror = FFT_SIZE - bin;
      const sumRe = re[bin]! + re[mirror]!;
      const sumIm = im[bin]! + im[mirror]!;
      const difRe = re[bin]! - re[mirror]!;
      const difIm = im[bin]! - im[mirror]!;
      powersA[bin] = (sumRe * sumRe + difIm * difIm) / 4;
      powersB[bin] = (sumIm * sumIm + difRe * difRe) / 4;
    }
    draw(frame, powersA);
    if (frame + 1 < frames) draw(frame + 1, powersB);
  }
  return new Uint8ClampedArray(pixels.buffer);
}

export function tilePicture(request: TileRequest): Promise<ImageBitmap> {
  const pixels = spectrogramTile(request) as Uint8ClampedArray<ArrayBuffer>;
  return createImageBitmap(new ImageData(pixels, request.columns));
}

function packedColours(): Uint32Array {
  const bytes = new Uint8Array(SPECTRO_COLOURS.flatMap((colour) => [...colour, 255]));
  return new Uint32Array(bytes.buffer);
}

/** First and last bin of each row. */
function rowBands(rows: number, sr: number): Uint16Array {
  const bands = new Uint16Array(2 * rows);
  const binOf = (fraction: number) => (freqAtFraction(fraction, sr) * FFT_SIZE) / sr;
  for (let row = 0; row < rows; row++) {
    const first = Math.max(1, Math.floor(binOf((row + 1) / rows)));
    bands[2 * row] = first;
    bands[2 * row + 1] = Math.max(first, Math.min(BINS - 1, Math.ceil(binOf(row / rows))));
  }
  return bands;
}
