/** Pixels in little room: equal ones in a row are said once. Much faster than a file, and enough for what is painted. */

/** Of a stretch whose pixels all differ; else it is the length of a row of equal ones. */
const EACH = 2 ** 31;
/** Fewer equal ones need no less room. */
const SHORTEST = 3;

let scratch = new Uint32Array(0);

export function toRuns(pixels: Uint32Array): Uint32Array<ArrayBuffer> {
  const { length } = pixels;
  // Nothing takes more than one number more than it has pixels.
  if (scratch.length <= length) scratch = new Uint32Array(length + 1);
  let at = 0;
  /** Where the length of the open stretch of different pixels stands. */
  let open = -1;
  for (let i = 0; i < length; ) {
    const value = pixels[i]!;
    const from = i;
    while (i < length && pixels[i] === value) i++;
    const count = i - from;
    if (count >= SHORTEST) {
      scratch[at++] = count;
      scratch[at++] = value;
      open = -1;
      continue;
    }
    if (open < 0) {
      open = at++;
      scratch[open] = EACH;
    }
    scratch[open]! += count;
    for (let k = 0; k < count; k++) scratch[at++] = value;
  }
  return scratch.slice(0, at);
}

export function fromRuns(runs: Uint32Array, pixels: Uint32Array): void {
  let to = 0;
  for (let at = 0; at < runs.length; ) {
    const count = runs[at++]!;
    if (count < EACH) {
      pixels.fill(runs[at++]!, to, to + count);
      to += count;
    } else {
      const each = runs.subarray(at, at + count - EACH);
      pixels.set(each, to);
      at += each.length;
      to += each.length;
    }
  }
}
