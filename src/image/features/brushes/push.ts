/** What a dragged disc does to the pixels below it. */

export interface PushedPixels {
  readonly data: Uint8ClampedArray;
  readonly width: number;
  readonly height: number;
}

/** All in pixels of the picture. */
export interface Push {
  /** Where the disc has arrived, and how far it came since the last push. */
  readonly x: number;
  readonly y: number;
  readonly dx: number;
  readonly dy: number;
  readonly radius: number;
  /** 0 to 1. */
  readonly strength: number;
}

/** Calls for the places of a grid inside the disc, with how near they are to its middle, 0 to 1. */
function eachInside(
  { x: cx, y: cy, radius }: Push,
  cell: number,
  [columns, rows]: readonly [number, number],
  call: (column: number, row: number, near: number) => void,
): void {
  const last = Math.min(rows - 1, Math.floor((cy + radius) / cell));
  for (let row = Math.max(0, Math.ceil((cy - radius) / cell)); row <= last; row++) {
    const down = row * cell - cy;
    const half = Math.sqrt(Math.max(0, radius * radius - down * down));
    const end = Math.min(columns - 1, Math.floor((cx + half) / cell));
    for (let column = Math.max(0, Math.ceil((cx - half) / cell)); column <= end; column++) {
      const near = 1 - Math.hypot(column * cell - cx, down) / radius;
      if (near > 0) call(column, row, near);
    }
  }
}

/**
 * Mixes in the colours from where the disc came; `dx` and `dy` are whole. Works on the data itself. Colours count as
 * much as they are opaque, or what is empty would darken them.
 */
export function smudge({ data, width, height }: PushedPixels, push: Push): void {
  const { dx, dy, radius, strength } = push;
  const top = Math.max(0, Math.floor(push.y - radius) - Math.max(0, dy));
  const bottom = Math.min(height, Math.ceil(push.y + radius) + 1 - Math.min(0, dy));
  // What is smudged already mustn't be smudged again.
  const source = data.slice(4 * top * width, 4 * bottom * width);
  eachInside(push, 1, [width, height], (x, y, near) => {
    const [fromX, fromY] = [x - dx, y - dy];
    if (fromX < 0 || fromY < 0 || fromX >= width || fromY >= height) return;
    const at = 4 * (y * width + x);
    const own = at - 4 * top * width;
    const other = 4 * ((fromY - top) * width + fromX);
    const theirs = near * strength * source[other + 3]!;
    const mine = (1 - near * strength) * source[own + 3]!;
    const opacity = mine + theirs;
    data[at + 3] = opacity;
    if (opacity <= 0) return;
    for (let i = 0; i < 3; i++) {
      data[at + i] = (source[own + i]! * mine + source[other + i]! * theirs) / opacity;
    }
  });
}

/** At most so many places know where their pixels come from; between them it is worked out. */
const MOST_PLACES = 2_000_000;

/**
 * Moves pixels as a whole, most in the middle of the disc. However often that is done, each pixel is worked out from
 * the first picture once, so it stays sharp.
 */
export class Liquid {
  private readonly cell: number;
  private readonly grid: readonly [columns: number, rows: number];
  /** How far away the pixel at each place comes from: x, y. */
  private readonly shifts: Float32Array;

  constructor(
    private readonly width: number,
    private readonly height: number,
    radius: number,
  ) {
    this.cell = Math.max(1, radius / 12, Math.sqrt((width * height) / MOST_PLACES));
    this.grid = [Math.ceil(width / this.cell) + 1, Math.ceil(height / this.cell) + 1];
    this.shifts = new Float32Array(2 * this.grid[0] * this.grid[1]);
  }

  private shiftAt(x: number, y: number, axis: 0 | 1): number {
    const { cell, shifts } = this;
    const [columns, rows] = this.grid;
    const u = Math.min(columns - 1, Math.max(0, x / cell));
    const v = Math.min(rows - 1, Math.max(0, y / cell));
    const [column, row] = [Math.min(columns - 2, Math.floor(u)), Math.min(rows - 2, Math.floor(v))];
    const at = 2 * (row * columns + column) + axis;
    const below = at + 2 * columns;
    const upper = shifts[at]! + (shifts[at + 2]! - shifts[at]!) * (u - column);
    const lower = shifts[below]! + (shifts[below + 2]! - shifts[below]!) * (u - column);
    return upper + (lower - upper) * (v - row);
  }

  push(push: Push): void {
    const { cell, grid, shifts } = this;
    const changed: [at: number, x: number, y: number][] = [];
    eachInside(push, cell, grid, (column, row, near) => {
      const weight = near * near * push.strength * 1.2;
      const [dx, dy] = [push.dx * weight, push.dy * weight];
      const [x, y] = [column * cell - dx, row * cell - dy];
      changed.push([2 * (row * grid[0] + column), this.shiftAt(x, y, 0) - dx, this.shiftAt(x, y, 1) - dy]);
    });
    for (const [at, x, y] of changed) {
      shifts[at] = x;
      shifts[at + 1] = y;
    }
  }

  /** The box that a part of the picture comes from. */
  private originOf(left: number, top: number, w: number, h: number) {
    const { cell, shifts, width, height } = this;
    const [columns, rows] = this.grid;
    let [west, north, east, south] = [0, 0, 0, 0];
    const last = Math.min(columns - 1, Math.ceil((left + w) / cell));
    for (let row = Math.floor(top / cell); row <= Math.min(rows - 1, Math.ceil((top + h) / cell)); row++) {
      for (let column = Math.floor(left / cell); column <= last; column++) {
        const at = 2 * (row * columns + column);
        west = Math.min(west, shifts[at]!);
        east = Math.max(east, shifts[at]!);
        north = Math.min(north, shifts[at + 1]!);
        south = Math.max(south, shifts[at + 1]!);
      }
    }
    const x = Math.min(width - 1, Math.max(0, Math.floor(left + west)));
    const y = Math.min(height - 1, Math.max(0, Math.floor(top + north)));
    const right = Math.min(width, Math.max(x + 1, Math.ceil(left + w + east) + 1));
    return { x, y, w: right - x, h: Math.min(height, Math.max(y + 1, Math.ceil(top + h + south) + 1)) - y };
  }

  /** Draws the part of the picture that begins there. `first` answers a part of the first picture. */
  draw(
    part: PushedPixels,
    [left, top]: readonly [number, number],
    first: (x: number, y: number, w: number, h: number) => PushedPixels,
  ): void {
    const { cell, shifts } = this;
    const [columns, rows] = this.grid;
    const { data, width, height } = part;
    const origin = this.originOf(left, top, width, height);
    const { data: colours } = first(origin.x, origin.y, origin.w, origin.h);
    const [mostX, mostY, stride] = [origin.w - 1, origin.h - 1, 4 * origin.w];
    // The shifts along one row of pixels.
    const line = new Float32Array(2 * columns);
    for (let y = 0, at = 0; y < height; y++) {
      const row = Math.min(rows - 2, Math.floor((top + y) / cell));
      const lower = (top + y) / cell - row;
      for (let i = 0, from = 2 * row * columns; i < line.length; i++, from++) {
        line[i] = shifts[from]! + (shifts[from + 2 * columns]! - shifts[from]!) * lower;
      }
      for (let x = 0; x < width; x++, at += 4) {
        const column = Math.min(columns - 2, Math.floor((left + x) / cell));
        const after = (left + x) / cell - column;
        const i = 2 * column;
        const u = left + x - origin.x + line[i]! + (line[i + 2]! - line[i]!) * after;
        const v = top + y - origin.y + line[i + 1]! + (line[i + 3]! - line[i + 1]!) * after;
        const [px, py] = [Math.max(0, Math.min(mostX, u)), Math.max(0, Math.min(mostY, v))];
        const [px0, py0] = [Math.floor(px), Math.floor(py)];
        const [right, down] = [px - px0, py - py0];
        const a = py0 * stride + 4 * px0;
        const b = px0 < mostX ? a + 4 : a;
        const below = py0 < mostY ? stride : 0;
        const [c, d] = [a + below, b + below];
        const sa = (1 - right) * (1 - down) * colours[a + 3]!;
        const sb = right * (1 - down) * colours[b + 3]!;
        const sc = (1 - right) * down * colours[c + 3]!;
        const sd = right * down * colours[d + 3]!;
        const opacity = sa + sb + sc + sd;
        data[at + 3] = opacity;
        if (opacity <= 0) continue;
        for (let j = 0; j < 3; j++) {
          data[at + j] =
            (colours[a + j]! * sa + colours[b + j]! * sb + colours[c + j]! * sc + colours[d + j]! * sd) /
            opacity;
        }
      }
    }
  }
}
