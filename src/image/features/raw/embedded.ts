/** The finished pictures that cameras put into their RAW files. */

const LEAST_BYTES = 20_000;

/** Where the JPEG that begins there ends; none when it never does. */
function endOfJpeg(bytes: Uint8Array, start: number): number | null {
  let at = start + 2;
  while (at + 1 < bytes.length) {
    const marker = bytes[at + 1]!;
    if (bytes[at] !== 0xff) at++;
    else if (marker === 0xd9) return at + 2;
    else if (marker === 0xff) at++;
    else if (marker === 0x01 || (marker >= 0xd0 && marker <= 0xd7)) at += 2;
    else {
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
    const end = bytes[at + 1] === 0xd8 && bytes[at + 2] === 0xff ? endOfJpeg(bytes, at) : null;
    if (end === null) {
      at++;
      continue;
    }
    if (end - at > best[1] - best[0]) best = [at, end];
    at = end;
  }
  return best[1] - best[0] < LEAST_BYTES ? null : best;
}
