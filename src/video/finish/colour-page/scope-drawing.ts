/** Draws what a picture is made of: how bright it is where, and which colours it has. */
import { clamp, greyOf, luma } from '../../../shell';

export const SCOPES = [
  ['wave', 'Waveform'],
  ['parade', 'RGB parade'],
  ['vector', 'Vectorscope'],
  ['hist', 'Histogram'],
] as const;
export type Scope = (typeof SCOPES)[number][0];

type Rgb = readonly [red: number, green: number, blue: number];

/** What tells a small scope from a large one. */
export interface ScopeStyle {
  /** Pixels over the brightest level and under the darkest. */
  readonly margin: number;
  /** Lines and targets have their names, and levels count to 1023. */
  readonly named: boolean;
  /** The light of a place on which so many pixels fall, in a column of the parade or in the one of the waveform. */
  glow(count: number, column: 'luma' | 0 | 1 | 2): Rgb;
  /** What each pixel adds in the vectorscope. */
  dot(colour: Rgb): Rgb;
  /** Pixels around the vectorscope's circle, and how far from its centre a strong colour lies. */
  readonly ring: number;
  readonly reach: number;
  /** In the histogram, for each colour. */
  readonly bins: number;
}

export const SMALL: ScopeStyle = {
  margin: 0,
  named: false,
  glow: (count, column) =>
    (column === 'luma'
      ? [40, 60, 40]
      : ([
          [70, 12, 12],
          [12, 70, 12],
          [18, 18, 80],
        ][column] as unknown as Rgb)
    ).map((light) => light * count) as unknown as Rgb,
  dot: () => [40, 64, 40],
  ring: 6,
  reach: 2.2,
  bins: 64,
};

export const LARGE: ScopeStyle = {
  margin: 8,
  named: true,
  glow(count, column) {
    const light = Math.sqrt(count);
    if (column === 'luma') return [60 * light, 80 * light, 64 * light];
    return [10, 10, 18].map((least, c) => least + (c === column ? 60 * light : 0)) as unknown as Rgb;
  },
  dot: ([red, green, blue]) => [10 + red / 4, 14 + green / 4, 10 + blue / 4],
  ring: 10,
  reach: 1.6,
  bins: 256,
};

const GROUND = '#07090b';
const GUIDE = 'rgba(255,255,255,.12)';
const NAME = 'rgba(255,255,255,.55)';
/** Where the skin of all people lies: up and to the left. */
const SKIN = -2.15;

type Pen = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;
/** RGBA, row by row. */
export type Sample = Pick<ImageData, 'data' | 'width' | 'height'>;

const lumaOf = (colour: Rgb) => luma(...colour);

function eachPixel({ data, width }: Sample, look: (colour: Rgb, column: number) => void): void {
  for (let i = 0; i < data.length; i += 4) {
    look([data[i]!, data[i + 1]!, data[i + 2]!], (i / 4) % width);
  }
}

/** Adds light to pixels of the canvas. */
function addLight(pen: Pen, give: (add: (x: number, y: number, light: Rgb) => void) => void): void {
  const { width, height } = pen.canvas;
  const image = pen.getImageData(0, 0, width, height);
  give((x, y, light) => {
    if (x < 0 || y < 0 || x >= width || y >= height) return;
    const at = 4 * (y * width + x);
    // Clamped by the array itself.
    for (const [c, part] of light.entries()) image.data[at + c]! += part;
  });
  pen.putImageData(image, 0, 0);
}

function line(pen: Pen, x0: number, y0: number, x1: number, y1: number): void {
  pen.beginPath();
  pen.moveTo(x0, y0);
  pen.lineTo(x1, y1);
  pen.stroke();
}

function levels(pen: Pen, sample: Sample, style: ScopeStyle, isParade: boolean): void {
  const { width, height } = pen.canvas;
  const { glow, margin, named } = style;
  const columns = isParade ? 3 : 1;
  const across = width / columns;
  const yOf = (part: number) => margin + (1 - part) * (height - 1 - 2 * margin);
  const counts = new Uint32Array(width * height);
  const count = (column: number, x: number, value: number) => {
    const room = across - (isParade ? 4 : 1);
    counts[Math.round(yOf(value / 255)) * width + Math.round(column * across + (x / sample.width) * room)]!++;
  };
  eachPixel(sample, (colour, x) => {
    if (isParade) for (const [column, value] of colour.entries()) count(column, x, value);
    else count(0, x, lumaOf(colour));
  });
  for (const part of [0, 0.25, 0.5, 0.75, 1]) line(pen, 0, yOf(part), width, yOf(part));
  for (let column = 1; column < columns; column++) line(pen, column * across, 0, column * across, height);
  addLight(pen, (add) => {
    for (const [i, n] of counts.entries()) {
      const x = i % width;
      const column = isParade ? (Math.min(2, Math.floor(x / across)) as 0 | 1 | 2) : 'luma';
      if (n > 0) add(x, Math.floor(i / width), glow(n, column));
    }
  });
  if (!named) return;
  pen.fillStyle = NAME;
  for (const level of [0, 256, 512, 768, 1023]) {
    pen.textBaseline = level === 0 ? 'bottom' : level === 1023 ? 'top' : 'middle';
    pen.fillText(String(level), 4, yOf(level / 1023));
  }
}

const TARGETS: readonly (readonly [name: string, colour: Rgb])[] = [
  ['R', [1, 0, 0]],
  ['Mg', [1, 0, 1]],
  ['B', [0, 0, 1]],
  ['Cy', [0, 1, 1]],
  ['G', [0, 1, 0]],
  ['Yl', [1, 1, 0]],
];

/** How far a colour is from grey, blue to the right and red upwards. */
function chroma([r, g, b]: Rgb): [x: number, y: number] {
  const y = greyOf(r, g, b);
  return [(b - y) * 0.565, (y - r) * 0.713];
}

function vectors(pen: Pen, sample: Sample, { dot, named, reach, ring }: ScopeStyle): void {
  const [cx, cy] = [pen.canvas.width / 2, pen.canvas.height / 2];
  const radius = cy - ring;
  for (const part of named ? [0.75, 1] : [1]) {
    pen.beginPath();
    pen.arc(cx, cy, part * radius, 0, 2 * Math.PI);
    pen.stroke();
  }
  line(pen, cx - radius, cy, cx + radius, cy);
  line(pen, cx, cy - radius, cx, cy + radius);
  pen.strokeStyle = 'rgba(255,190,140,.4)';
  line(pen, cx, cy, cx + radius * Math.cos(SKIN), cy + radius * Math.sin(SKIN));
  const place = (colour: Rgb, scale: number): [number, number] => {
    const [x, y] = chroma(colour);
    return [cx + x * scale * reach * radius, cy + y * scale * reach * radius];
  };
  addLight(pen, (add) =>
    eachPixel(sample, (colour) => {
      const [x, y] = place(colour, 1 / 255);
      add(Math.round(x), Math.round(y), dot(colour));
    }),
  );
  if (!named) return;
  pen.strokeStyle = pen.fillStyle = NAME;
  pen.textBaseline = 'middle';
  for (const [name, colour] of TARGETS) {
    const [x, y] = place(colour, 0.75);
    pen.strokeRect(x - 5, y - 5, 10, 10);
    pen.fillText(name, x + 9, y);
  }
}

const CHANNELS = ['rgba(255,80,80,.6)', 'rgba(80,220,120,.6)', 'rgba(90,140,255,.6)'];

function histogram(pen: Pen, sample: Sample, { bins, named }: ScopeStyle): void {
  const { width, height } = pen.canvas;
  const counts = CHANNELS.map(() => new Uint32Array(bins));
  eachPixel(sample, (colour) => {
    for (const [c, value] of colour.entries()) counts[c]![Math.floor((value * bins) / 256)]!++;
  });
  // Clipped shadows and highlights would flatten the rest.
  const seen = counts.flatMap((channel) => [...(named ? channel.subarray(2, -2) : channel)]);
  const most = Math.max(1, ...seen);
  pen.globalCompositeOperation = 'lighter';
  for (const [c, channel] of counts.entries()) {
    pen.fillStyle = CHANNELS[c]!;
    pen.beginPath();
    pen.moveTo(0, height);
    for (const [bin, n] of channel.entries()) {
      pen.lineTo((bin / (bins - 1)) * width, height - clamp(Math.sqrt(n / most), 0, 1) * (height - 5));
    }
    pen.lineTo(width, height);
    pen.fill();
  }
  pen.globalCompositeOperation = 'source-over';
}

export function drawScope(pen: Pen, sample: Sample, scope: Scope, style: ScopeStyle): void {
  pen.fillStyle = GROUND;
  pen.fillRect(0, 0, pen.canvas.width, pen.canvas.height);
  pen.strokeStyle = GUIDE;
  pen.lineWidth = 1;
  pen.font = '11px "JetBrains Mono", monospace';
  if (scope === 'vector') vectors(pen, sample, style);
  else if (scope === 'hist') histogram(pen, sample, style);
  else levels(pen, sample, style, scope === 'parade');
}
