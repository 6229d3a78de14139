/** Bits in a row, the most significant first, and the checksums over them. */

export class BitWriter {
  private view: DataView<ArrayBuffer>;
  private buf: Uint8Array<ArrayBuffer>;
  /** Whole bytes written. */
  private pos = 0;
  /** The bits that don't fill a word yet, at its low end. What stands above them is already written. */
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
    const room = 32 - this.n;
    if (count < room) {
      this.acc = (this.acc << count) | (count === 0 ? 0 : value & (0xffffffff >>> (32 - count)));
      this.n += count;
      return;
    }
    const rest = count - room;
    const high = rest === 0 ? value : value >>> rest;
    // A shift by 32 would be none.
    const word = room === 32 ? high : (this.acc << room) | (high & (0xffffffff >>> (32 - room)));
    this.view.setUint32(this.pos, word);
    this.pos += 4;
    this.acc = rest === 0 ? 0 : value & (0xffffffff >>> (32 - rest));
    this.n = rest;
  }

  /** That many zeros and a one. */
  unary(zeros: number): void {
    let left = zeros;
    for (; left >= 31; left -= 31) this.bits(0, 31);
    this.bits(1, left + 1);
  }

  /** Rice codes: the part above the low `k` bits as zeros with a one behind them, then those bits. */
  codes(values: Int32Array, from: number, to: number, k: number): void {
    const { view } = this;
    const low = (1 << k) - 1;
    const one = 1 << k;
    let { acc, n, pos } = this;
    for (let i = from; i < to; i++) {
      const value = values[i]!;
      const count = (value >>> k) + 1 + k;
      if (count > 31) {
        Object.assign(this, { acc, n, pos });
        this.unary(value >>> k);
        this.bits(value, k);
        ({ acc, n, pos } = this);
        continue;
      }
      const code = one | (value & low);
      n += count;
      if (n < 32) acc = (acc << count) | code;
      else {
        n -= 32;
        view.setUint32(pos, (acc << (count - n)) | (code >>> n));
        pos += 4;
        acc = code;
      }
    }
    Object.assign(this, { acc, n, pos });
  }

  /** Zeros up to the next whole byte. */
  align(): void {
    while (this.n % 8 !== 0) this.bits(0, 1);
    for (; this.n > 0; this.n -= 8) this.buf[this.pos++] = this.acc >>> (this.n - 8);
    this.acc = 0;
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
let table16: Uint16Array | null = null;

export function crc8(bytes: Uint8Array, start: number, end: number): number {
  table8 ??= crcTable(0x07, 8);
  let crc = 0;
  for (let i = start; i < end; i++) crc = table8[crc ^ bytes[i]!]!;
  return crc;
}

export function crc16(bytes: Uint8Array, start: number, end: number): number {
  table16 ??= crcTable(0x8005, 16);
  let crc = 0;
  for (let i = start; i < end; i++) crc = ((crc << 8) & 0xffff) ^ table16[(crc >> 8) ^ bytes[i]!]!;
  return crc;
}
