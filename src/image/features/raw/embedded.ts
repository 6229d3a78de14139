/** The finished pictures that cameras put into their RAW files. */

const LEAST_BYTES = 20_000;

/** Begins a frame without loss: that is how many cameras pack what their sensor has measured. */
const LOSSLESS = 0xc3;

/** Where the JPEG that begins there ends, and whether it can be shown; none when it never ends. */
function readJpeg(bytes: Uint8Array, start: number): { end: number; isPicture: boolean } | null {
  let isPicture = true;
  let at = start + 2;
  while (at + 1 < bytes.length) {
    const marker = bytes[at + 1]!;
    if (bytes[at] !== 0xff) at++;
    else if (marker === 0xd9) return { end: at + 2, isPicture };
    else if (marker === 0xff) at++;
    else if (marker === 0x01 || (marker >= 0xd0 && marker <= 0xd7)) at += 2;
    else {
      if (marker === LOSSLESS) isPicture = false;
      at += 2 + ((bytes[at + 2]! << 8) | bytes[at + 3]!);
      if (marker !== 0xda) continue;
      // What is coded after it has zeros behind its own 0xff, and restart marks.
      while (at + 1 < bytes.length) {
        const next = bytes[at + 1]!;
        if (bytes[at] === 0xff && next !== 0 && !(next >= 0xd0 && next <= 0xd7)) break;
        at++;
      }
    }
  }
  return null;
}

/** The largest one; none when there is only a thumbnail. */
export function findJpeg(bytes: Uint8Array): readonly [start: number, end: number] | null {
  let best: readonly [number, number] = [0, 0];
  for (let at = bytes.indexOf(0xff); at >= 0; at = bytes.indexOf(0xff, at)) {
    const found = bytes[at + 1] === 0xd8 && bytes[at + 2] === 0xff ? readJpeg(bytes, at) : null;
    if (found === null) {
      at++;
      continue;
    }
    const { end, isPicture } = found;
    if (isPicture && end - at > best[1] - best[0]) best = [at, end];
    at = end;
  }
  return best[1] - best[0] < LEAST_BYTES ? null : best;
}
