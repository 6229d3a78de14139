/** M4A files: AAC frames with the index in front, as phones and streams need it. */

/** One AAC frame holds this many samples. */
const AAC_FRAME = 1024;

export interface M4aTrim {
  /** Samples that the encoder put in front. */
  prime: number;
  /** Samples to play. */
  len: number;
}

export interface M4aOptions {
  /** Leaves out the note on what to play, although a trim is given. */
  noEdit?: boolean;
  /** Puts the index behind the sound. */
  moovLast?: boolean;
}

type Bytes = Uint8Array<ArrayBuffer>;
/** Numbers are single bytes. */
type Part = Bytes | number | string;

function join(parts: readonly Part[]): Bytes {
  const sizes = parts.map((part) => (typeof part === 'number' ? 1 : part.length));
  const out = new Uint8Array(sizes.reduce((sum, size) => sum + size, 0));
  let at = 0;
  for (const [i, part] of parts.entries()) {
    if (typeof part === 'number') out[at] = part;
    else if (typeof part === 'string') for (let c = 0; c < part.length; c++) out[at + c] = part.charCodeAt(c);
    else out.set(part, at);
    at += sizes[i]!;
  }
  return out;
}

const u32 = (...values: number[]) => u32List(values);

/** An hour has more frames than a call may have arguments. */
function u32List(values: readonly number[]): Bytes {
  const view = new DataView(new ArrayBuffer(4 * values.length));
  for (const [i, value] of values.entries()) view.setUint32(4 * i, value);
  return new Uint8Array(view.buffer);
}

const u16 = (...values: number[]) => join(values.flatMap((value) => [value >> 8, value & 255]));
const box = (type: string, ...parts: Part[]) => {
  const body = join(parts);
  return join([u32(body.length + 8), type, body]);
};
const fullBox = (type: string, flags: number, ...parts: Part[]) => box(type, u32(flags), ...parts);
/** The length is written in four bytes, of which all but the last only say that more follows. */
const descriptor = (tag: number, ...parts: Part[]) => {
  const body = join(parts);
  return join([tag, 0x80, 0x80, 0x80, body.length, body]);
};
const zeros = (count: number) => new Uint8Array(count);

const UNTURNED = u32(0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000);
const FULL_VOLUME = 0x0100;
/** "und", undetermined, five bits to a letter. */
const NO_LANGUAGE = 0x55c4;
const MPEG4_AUDIO = 0x40;
const AUDIO_STREAM = 0x15;

function sampleEntry(asc: Uint8Array, sampleRate: number, channels: number, bitrate: number): Bytes {
  const decoder = descriptor(
    4,
    MPEG4_AUDIO,
    AUDIO_STREAM,
    zeros(3),
    u32(bitrate, bitrate),
    descriptor(5, new Uint8Array(asc)),
  );
  return box(
    'mp4a',
    zeros(6),
    u16(1),
    zeros(8),
    u16(channels, 16, 0, 0),
    u32(((sampleRate & 0xffff) << 16) >>> 0),
    fullBox('esds', 0, descriptor(3, u16(1), 0, decoder, descriptor(6, 2))),
  );
}

/** `asc` is the two-byte AudioSpecificConfig, `bitrate` in bits per second, `brand` has four characters. */
export function muxM4A(
  frames: readonly Uint8Array[],
  asc: Uint8Array,
  sampleRate: number,
  channels: number,
  bitrate: number,
  brand: string,
  trim?: M4aTrim | null,
  options: M4aOptions = {},
): Blob {
  const total = frames.length * AAC_FRAME;
  const prime = trim?.prime ?? 0;
  const len = trim?.len ? Math.min(trim.len, total - prime) : total;

  const index = (offset: number) => {
    const table = box(
      'stbl',
      fullBox('stsd', 0, u32(1), sampleEntry(asc, sampleRate, channels, bitrate)),
      fullBox('stts', 0, u32(1, frames.length, AAC_FRAME)),
      fullBox('stsc', 0, u32(1, 1, frames.length, 1)),
      fullBox('stsz', 0, u32(0, frames.length), u32List(frames.map((frame) => frame.length))),
      fullBox('stco', 0, u32(1, offset)),
    );
    const media = box(
      'mdia',
      fullBox('mdhd', 0, u32(0, 0, sampleRate, total), u16(NO_LANGUAGE, 0)),
      fullBox('hdlr', 0, u32(0), 'soun', zeros(12), 'SoundHandler\0'),
      box(
        'minf',
        fullBox('smhd', 0, u32(0)),
        box('dinf', fullBox('dref', 0, u32(1), fullBox('url ', 1))),
        table,
      ),
    );
    const edit = trim && !options.noEdit ? [box('edts', fullBox('elst', 0, u32(1, len, prime, 0x10000)))] : [];
    return box(
      'moov',
      fullBox(
        'mvhd',
        0,
        u32(0, 0, sampleRate, len, 0x10000),
        u16(FULL_VOLUME, 0),
        zeros(8),
        UNTURNED,
        zeros(24),
        u32(2),
      ),
      box(
        'trak',
        fullBox('tkhd', 7, u32(0, 0, 1, 0, len), zeros(8), u16(0, 0, FULL_VOLUME, 0), UNTURNED, u32(0, 0)),
        ...edit,
        media,
      ),
    );
  };

  const type = box('ftyp', brand, u32(0), brand, 'isom', 'mp42');
  const size = frames.reduce((sum, frame) => sum + frame.length, 0);
  const sound = [u32(size + 8), join(['mdat'])];
  // Thousands together: a blob of single frames would take long to put together.
  for (let i = 0; i < frames.length; i += 4096) sound.push(join(frames.slice(i, i + 4096) as Bytes[]));
  const parts = options.moovLast
    ? [type, ...sound, index(type.length + 8)]
    : [type, index(type.length + index(0).length + 8), ...sound];
  return new Blob(parts, { type: 'audio/mp4' });
}
