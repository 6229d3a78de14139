/** Bits in a row, the most significant first, and the checksums over them. */

/** Beside up to 7 bits that wait, these fit a word. */
const MOST_AT_ONCE = 25;

export class BitWriter {
  private view: DataView<ArrayBuffer>;
  private buf: Uint8Array<ArrayBuffer>;
  /** Whole bytes written. */
  private pos = 0;
  /** The bits that don't fill a byte yet, at its low end. What stands above them is already written. */
  private acc = 0;
  private n = 0;

  constructor(capacity = 65_536) {
    this.buf = new Uint8Array(capacity);
    this.view = new DataView(this.buf.buffer);
  }

  /** Makes room, so that the calls that write need not look each time. */
  reserve(bytes: number): void {
    const need = this.pos + bytes + 8;
    if (need <= this.buf.length) return;
    const larger = new Uint8Array(Math.max(need, 2 * this.buf.length));
    larger.set(this.buf.subarray(0, this.pos));
    this.buf = larger;
    this.view = new DataView(larger.buffer);
  }

  /** The low `count` bits of the value, at most 32. */
  bits(value: number, count: number): void {
    if (count > MOST_AT_ONCE) {
      this.bits(value >>> 16, count - 16);
      this.bits(value, 16);
      return;
    }
    this.acc = (this.acc << count) | (value & ((1 << count) - 1));
    const n = this.n + count;
    this.view.setUint32(this.pos, this.acc << (32 - n));
    this.pos += n >> 3;
    this.n = n & 7;
  }

  /** That many zeros and a one. */
  unary(zeros: number): void {
    let left = zeros;
    for (; left >= MOST_AT_ONCE; left -= MOST_AT_ONCE) this.bits(0, MOST_AT_ONCE);
    this.bits(1, left + 1);
  }

  /** Rice codes: the part above the low `k` bits as zeros with a one behind them, then those bits. */
  codes(values: Int32Array, from: number, to: number, k: number): void {
    const { view } = this;
    const one = 1 << k;
    const low = one - 1;
    let { acc, n, pos } = this;
    for (let i = from; i < to; i++) {
      const value = values[i]!;
      const count = (value >>> k) + 1 + k;
      if (count > MOST_AT_ONCE) {
        Object.assign(this, { acc, n, pos });
        this.unary(value >>> k);
        this.bits(value, k);
        ({ acc, n, pos } = this);
        continue;
      }
      // Whole words each time, though half of a code is written again: asking whether one is full takes longer.
      acc = (acc << count) | one | (value & low);
      n += count;
      view.setUint32(pos, acc << (32 - n));
      pos += n >> 3;
      n &= 7;
    }
    Object.assign(this, { acc, n, pos });
  }

  /** Zeros up to the next whole byte. */
  align(): void {
    if (this.n > 0) this.bits(0, 8 - this.n);
  }

  /** Whole bytes so far; only after `align`. */
  get length(): number {
    return this.pos;
  }

  /** What was written, without a copy. */
  bytes(): Uint8Array<ArrayBuffer> {
    return this.buf.subarray(0, this.pos);
  }
}

/** Most significant bit first, beginning at 0. */
function crcTable(polynomial: number, width: number): Uint16Array {
  const top = 1 << (width - 1);
  const mask = 2 ** width - 1;
  return Uint16Array.from({ length: 256 }, (_, byte) => {
    let crc = byte << (width - 8);
    for (let bit = 0; bit < 8; bit++) crc = (crc & top ? (crc << 1) ^ polynomial : crc << 1) & mask;
    return crc;
  });
}

let table8: Uint16Array | null = null;
/** For the second of two bytes, and for the first. */
let tables16: readonly [Uint16Array, Uint16Array] | null = null;

export function crc8(bytes: Uint8Array, start: number, end: number): number {
  table8 ??= crcTable(0x07, 8);
  let crc = 0;
  for (let i = start; i < end; i++) crc = table8[crc ^ bytes[i]!]!;
  return crc;
}

function makeTables16(): [Uint16Array, Uint16Array] {
  const last = crcTable(0x8005, 16);
  return [last, last.map((crc) => (crc << 8) ^ last[crc >> 8]!)];
}

export function crc16(bytes: Uint8Array, start: number, end: number): number {
  tables16 ??= makeTables16();
  const [last, first] = tables16;
  let crc = 0;
  let i = start;
  for (; i + 1 < end; i += 2) crc = first[(crc >> 8) ^ bytes[i]!]! ^ last[(crc & 0xff) ^ bytes[i + 1]!]!;
  return i < end ? ((crc << 8) & 0xffff) ^ last[(crc >> 8) ^ bytes[i]!]! : crc;
}
