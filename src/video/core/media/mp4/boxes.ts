/** MP4 and MOV files are boxes inside boxes: a size, a type of four characters, then what it holds. */

/** What a box holds, as positions in the bytes that were read. */
export interface Box {
  readonly type: string;
  readonly start: number;
  readonly end: number;
}

export type Span = Pick<Box, 'start' | 'end'>;

/** Bytes of the file, all numbers big-endian. Reading past the end throws, so that a damaged file is refused. */
export class BoxBytes {
  private readonly view: DataView;

  constructor(private readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  get all(): Span {
    return { start: 0, end: this.bytes.length };
  }

  u8(at: number): number {
    return this.view.getUint8(at);
  }

  u16(at: number): number {
    return this.view.getUint16(at);
  }

  u32(at: number): number {
    return this.view.getUint32(at);
  }

  i32(at: number): number {
    return this.view.getInt32(at);
  }

  u64(at: number): number {
    return Number(this.view.getBigUint64(at));
  }

  i64(at: number): number {
    return Number(this.view.getBigInt64(at));
  }

  /** The low 24 bits of a box's first word, which follow its version. */
  flags(at: number): number {
    return this.u32(at) & 0xff_ffff;
  }

  type(at: number): string {
    return String.fromCharCode(this.u8(at), this.u8(at + 1), this.u8(at + 2), this.u8(at + 3));
  }

  slice({ start, end }: Span): Uint8Array {
    return this.bytes.slice(start, end);
  }

  /** The boxes that follow one another in a range; one that can't hold its own header ends them. */
  *boxes({ start, end }: Span): Generator<Box> {
    for (let at = start; at + 8 <= end; ) {
      const header = readHeader(this, at, end);
      if (!header) return;
      yield { type: header.type, start: at + header.length, end: Math.min(at + header.size, end) };
      at += header.size;
    }
  }

  /** The box at the end of a path of types, taking the first of each type. */
  find(within: Span, ...path: string[]): Box | undefined {
    const [type, ...deeper] = path;
    for (const box of this.boxes(within)) {
      if (box.type === type) return deeper.length > 0 ? this.find(box, ...deeper) : box;
    }
    return undefined;
  }
}

export interface BoxHeader {
  readonly type: string;
  /** Of the whole box. */
  readonly size: number;
  /** Of the header itself. */
  readonly length: number;
}

/** The header at this place; `end` is where the range around it ends. None when it makes no sense. */
export function readHeader(data: BoxBytes, at: number, end: number): BoxHeader | null {
  const short = data.u32(at);
  const length = short === 1 ? 16 : 8;
  if (at + length > end) return null;
  const size = short === 1 ? data.u64(at + 8) : short === 0 ? end - at : short;
  return size < length ? null : { type: data.type(at + 4), size, length };
}
