/**
 * Memory for samples on their way between the page and its threads, used again and again: the first touch of fresh
 * memory costs far more than copying into it. Each thread has a store of its own; what is sent leaves it, what
 * arrives may join it.
 */

/** All pieces have this size, so that each serves for any window; what a window leaves unused costs nothing. */
const UNIT = 2 << 20;
const MOST = 32;

const spare: ArrayBuffer[] = [];

/** Room for some samples; it may still hold others. */
export function borrow(length: number): Float32Array<ArrayBuffer> {
  const bytes = length * 4;
  const buffer = bytes > UNIT ? new ArrayBuffer(bytes) : (spare.pop() ?? new ArrayBuffer(UNIT));
  return new Float32Array(buffer, 0, length);
}

/** For arrays that nobody will read any more. */
export function giveBack(arrays: readonly ArrayBufferView[]): void {
  for (const { buffer } of arrays) {
    if (buffer instanceof ArrayBuffer && buffer.byteLength === UNIT && spare.length < MOST) spare.push(buffer);
  }
}

export function forgetSpare(): void {
  spare.length = 0;
}
