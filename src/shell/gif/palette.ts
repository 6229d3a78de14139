/** The few colours that show a picture best. */

export interface Palette {
  /** Red, green and blue of each entry; those past the colours found are black. */
  pal: Uint8Array;
  /** How many colours were found. */
  n: number;
}

/** Some of the colours, next to each other in the list of all. */
interface Box {
  from: number;
  to: number;
  /** Bits to the right of the channel in which they differ most. */
  shift: number;
  /** The box with the highest score is split next. */
  score: number;
}

/** Red before green before blue where they differ equally. */
const SHIFTS = [16, 8, 0] as const;

function boxOf(colours: Uint32Array, from: number, to: number): Box {
  let widest = -1;
  let shift = 0;
  for (const channel of SHIFTS) {
    let [least, most] = [255, 0];
    for (let i = from; i < to; i++) {
      const value = (colours[i]! >> channel) & 255;
      if (value < least) least = value;
      if (value > most) most = value;
    }
    if (most - least > widest) [widest, shift] = [most - least, channel];
  }
  return { from, to, shift, score: Math.max(0, widest) * Math.sqrt(to - from) };
}

/** Sorts a box's colours by its channel; `spare` is as long as the list. */
function sortBox(colours: Uint32Array, spare: Uint32Array, { from, to, shift }: Box): void {
  const starts = new Uint32Array(257);
  for (let i = from; i < to; i++) starts[((colours[i]! >> shift) & 255) + 1]!++;
  for (let value = 1; value < 257; value++) starts[value]! += starts[value - 1]!;
  for (let i = from; i < to; i++) spare[from + starts[(colours[i]! >> shift) & 255]!++] = colours[i]!;
  colours.set(spare.subarray(from, to), from);
}

/** By median cut, from `count` samples: their red, green and blue in one list. */
export function medianCutPalette(samples: ArrayLike<number>, count: number, colours = 256): Palette {
  const pal = new Uint8Array(3 * colours);
  if (count === 0) return { pal, n: 0 };
  const all = new Uint32Array(count);
  for (let i = 0; i < count; i++) {
    all[i] = (samples[3 * i]! << 16) | (samples[3 * i + 1]! << 8) | samples[3 * i + 2]!;
  }
  const spare = new Uint32Array(count);
  const boxes = [boxOf(all, 0, count)];
  while (boxes.length < colours) {
    boxes.sort((a, b) => b.score - a.score);
    const [box] = boxes;
    if (!box || box.score === 0) break;
    sortBox(all, spare, box);
    const middle = box.from + ((box.to - box.from) >> 1);
    boxes.splice(0, 1, boxOf(all, box.from, middle), boxOf(all, middle, box.to));
  }
  for (const [i, { from, to }] of boxes.entries()) {
    for (const [c, shift] of SHIFTS.entries()) {
      let sum = 0;
      for (let k = from; k < to; k++) sum += (all[k]! >> shift) & 255;
      pal[3 * i + c] = Math.round(sum / (to - from));
    }
  }
  return { pal, n: boxes.length };
}
