/** The compression of GIF files. */

const MOST_CODES = 4096;
const WIDEST = 12;
/** Of the table of known sequences: a power of two, several times as many as there are codes. */
const SLOTS = 16_384;

/** Packs indices below 2 to the power of `bits`. */
export function lzwEncode(indices: ArrayLike<number>, bits = 8): Uint8Array<ArrayBuffer> {
  const clear = 1 << bits;
  const end = clear + 1;
  // No code is wider than this, and there are fewer codes than indices but for those that clear the table.
  const bytes = new Uint8Array(Math.ceil(1.51 * indices.length) + 16);
  let size = 0;
  let pending = 0;
  let pendingBits = 0;
  let width = bits + 1;
  let next = end + 1;
  // Each slot holds what stands for a sequence, the code of all but its last index and that index, and its own code.
  const table = new Int32Array(SLOTS);

  const emit = (code: number) => {
    pending |= code << pendingBits;
    pendingBits += width;
    while (pendingBits >= 8) {
      bytes[size++] = pending & 255;
      pending >>>= 8;
      pendingBits -= 8;
    }
  };

  emit(clear);
  if (indices.length > 0) {
    let prefix = indices[0]!;
    for (let i = 1; i < indices.length; i++) {
      const index = indices[i]!;
      const key = (prefix << 8) | index;
      let slot = ((prefix << 4) ^ (index << 6) ^ index) & (SLOTS - 1);
      while (table[slot] !== 0 && table[slot]! >>> WIDEST !== key) slot = (slot + 1) & (SLOTS - 1);
      if (table[slot] !== 0) {
        prefix = table[slot]! & (MOST_CODES - 1);
        continue;
      }
      emit(prefix);
      if (next < MOST_CODES) {
        table[slot] = (key << WIDEST) | next++;
        if (next > 1 << width && width < WIDEST) width++;
      } else {
        emit(clear);
        table.fill(0);
        width = bits + 1;
        next = end + 1;
      }
      prefix = index;
    }
    emit(prefix);
    // Whoever reads it has entered one more sequence by now, and may expect wider codes.
    if (next === 1 << width && width < WIDEST) width++;
  }
  emit(end);
  if (pendingBits > 0) bytes[size++] = pending & 255;
  return bytes.subarray(0, size);
}
