/** What the retouch brushes do to the pixels below them. */
import type { Pixels } from '../photo/adjust-pixels';
import { lumaAt } from '../pixels/luma';

export type RetouchKind = 'blur' | 'sharpen' | 'smudge' | 'dodge' | 'burn' | 'sat' | 'desat' | 'whiten';

export const RETOUCH_KINDS: readonly (readonly [kind: RetouchKind, label: string])[] = [
  ['blur', 'Blur'],
  ['sharpen', 'Sharpen'],
  ['smudge', 'Smooth skin'],
  ['dodge', 'Lighten'],
  ['burn', 'Darken'],
  ['sat', 'More colour'],
  ['desat', 'Less colour'],
  ['whiten', 'Whiten teeth'],
];

/** Changes the pixel that begins at this place. `v` is 0 at the brush's edge and at most 0.5. */
type Tone = (data: Uint8ClampedArray, at: number, v: number) => void;

const eachColour =
  (change: (colour: number, v: number, luma: number) => number): Tone =>
  (data, at, v) => {
    const bright = lumaAt(data, at);
    for (let i = at; i < at + 3; i++) data[i] = change(data[i]!, v, bright);
  };

const TONES: Partial<Record<string, Tone>> = {
  dodge: eachColour((colour, v) => colour + (255 - colour) * v * 0.6),
  burn: eachColour((colour, v) => colour * (1 - v * 0.6)),
  sat: eachColour((colour, v, bright) => bright + (colour - bright) * (1 + v)),
  desat: eachColour((colour, v, bright) => colour + (bright - colour) * v * 1.5),
  whiten(data, at, v) {
    const amount = v * 0.8;
    // Yellow lacks blue, so blue goes all the way.
    for (const [i, share] of [0.7, 0.7, 1].entries()) {
      const most = Math.max(data[at]!, data[at + 1]!, data[at + 2]!);
      const colour = data[at + i]!;
      data[at + i] = colour + (most - colour) * amount * share + 10 * amount;
    }
  },
};

/** A brush this large looks at the next pixel only; larger ones look farther, or nobody would see what they do. */
const NEAR_RADIUS = 30;

function reduced({ data, width, height }: Pixels, by: number): Pixels {
  const [w, h] = [Math.ceil(width / by), Math.ceil(height / by)];
  const small = new Uint8ClampedArray(4 * w * h);
  for (let y = 0, to = 0; y < h; y++) {
    const bottom = Math.min(height, (y + 1) * by);
    for (let x = 0; x < w; x++, to += 4) {
      const right = Math.min(width, (x + 1) * by);
      let r = 0;
      let g = 0;
      let b = 0;
      let a = 0;
      for (let v = y * by; v < bottom; v++) {
        for (let at = 4 * (v * width + x * by); at < 4 * (v * width + right); at += 4) {
          r += data[at]!;
          g += data[at + 1]!;
          b += data[at + 2]!;
          a += data[at + 3]!;
        }
      }
      const count = (right - x * by) * (bottom - y * by);
      small[to] = r / count;
      small[to + 1] = g / count;
      small[to + 2] = b / count;
      small[to + 3] = a / count;
    }
  }
  return { data: small, width: w, height: h };
}

/** Each pixel as the mean of itself and its four neighbours. */
function softened({ data, width, height }: Pixels): Pixels {
  const soft = new Uint8ClampedArray(data.length);
  for (let y = 0; y < height; y++) {
    const [up, down] = [y > 0 ? -4 * width : 0, y < height - 1 ? 4 * width : 0];
    for (let x = 0; x < width; x++) {
      const [left, right] = [x > 0 ? -4 : 0, x < width - 1 ? 4 : 0];
      const at = 4 * (y * width + x);
      for (let i = at; i < at + 4; i++) {
        soft[i] = (data[i + left]! + data[i + right]! + data[i + up]! + data[i + down]! + data[i]!) / 5;
      }
    }
  }
  return { data: soft, width, height };
}

/** Puts the colours of a picture that was made smaller by that factor, at a pixel of the large one, into `colour`. */
function reader({ data, width, height }: Pixels, by: number, colour: Float64Array) {
  if (by === 1) {
    return (x: number, y: number): void => {
      const at = 4 * (y * width + x);
      for (let i = 0; i < 4; i++) colour[i] = data[at + i]!;
    };
  }
  return (x: number, y: number): void => {
    const u = Math.min(width - 1, Math.max(0, (x + 0.5) / by - 0.5));
    const v = Math.min(height - 1, Math.max(0, (y + 0.5) / by - 0.5));
    const [left, top] = [Math.trunc(u), Math.trunc(v)];
    const at = 4 * (top * width + left);
    const right = left < width - 1 ? at + 4 : at;
    const down = top < height - 1 ? 4 * width : 0;
    for (let i = 0; i < 4; i++) {
      const upper = data[at + i]! + (data[right + i]! - data[at + i]!) * (u - left);
      const lower = data[at + down + i]! + (data[right + down + i]! - data[at + down + i]!) * (u - left);
      colour[i] = upper + (lower - upper) * (v - top);
    }
  };
}

export interface RetouchDab {
  /** Its middle, and how far it reaches, in pixels of the picture. */
  readonly x: number;
  readonly y: number;
  readonly radius: number;
  readonly kind: string;
  /** 0 to 1. */
  readonly strength: number;
}

/** One dab of the brush, strongest in the middle. Works on the data itself. */
export function retouchDab(picture: Pixels, { x: cx, y: cy, radius, kind, strength }: RetouchDab): void {
  const { data, width, height } = picture;
  const eachPixel = (change: (x: number, y: number, at: number, v: number) => void): void => {
    for (let y = Math.max(0, Math.ceil(cy - radius)); y <= Math.min(height - 1, cy + radius); y++) {
      const half = Math.sqrt(radius * radius - (y - cy) ** 2);
      for (let x = Math.max(0, Math.ceil(cx - half)); x <= Math.min(width - 1, cx + half); x++) {
        const away = ((x - cx) ** 2 + (y - cy) ** 2) / (radius * radius);
        change(x, y, 4 * (y * width + x), strength * (1 - away) * 0.5);
      }
    }
  };
  const tone = TONES[kind];
  if (tone) {
    eachPixel((_x, _y, at, v) => tone(data, at, v));
    return;
  }
  const by = Math.max(1, Math.round(radius / NEAR_RADIUS));
  const soft = new Float64Array(4);
  const readSoft = reader(softened(by > 1 ? reduced(picture, by) : picture), by, soft);
  const way = kind === 'sharpen' ? -2 : 2;
  eachPixel((x, y, at, v) => {
    readSoft(x, y);
    for (let i = 0; i < 4; i++) {
      const old = data[at + i]!;
      // Sharper colours still get a softer edge.
      data[at + i] = old + (soft[i]! - old) * v * (i < 3 ? way : 2);
    }
  });
}
