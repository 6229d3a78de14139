/** How the platform's decoders want a codec called, from what its configuration box holds. */
import type { BoxBytes, Span } from './boxes';

const hex = (byte: number) => byte.toString(16).padStart(2, '0');
const decimal = (number: number) => String(number).padStart(2, '0');

/** `fmt` is the type of the sample entry. None for configurations that aren't known. */
export function videoCodec(fmt: string, type: string, data: Uint8Array): string | undefined {
  const byte = (at: number) => data[at] ?? 0;
  switch (type) {
    case 'avcC':
      return `avc1.${hex(byte(1))}${hex(byte(2))}${hex(byte(3))}`;
    case 'hvcC':
      return hevcCodec(fmt, byte);
    case 'vpcC':
      if (fmt === 'vp08') return 'vp8';
      return `vp09.${decimal(byte(4))}.${decimal(byte(5))}.${decimal(byte(6) >> 4)}`;
    case 'av1C': {
      const tier = byte(2) & 0x80 ? 'H' : 'M';
      const depth = byte(2) & 0x40 ? (byte(2) & 0x20 ? '12' : '10') : '08';
      return `av01.${byte(1) >> 5}.${decimal(byte(1) & 31)}${tier}.${depth}`;
    }
    default:
      return undefined;
  }
}

function hevcCodec(fmt: string, byte: (at: number) => number): string {
  const profile = `${['', 'A', 'B', 'C'][byte(1) >> 6]}${byte(1) & 31}`;
  // The format wants the 32 flags the other way round.
  let flags = 0;
  for (let bit = 0; bit < 32; bit++) {
    if (byte(2 + (bit >> 3)) & (0x80 >> (bit & 7))) flags += 2 ** bit;
  }
  const level = `${byte(1) & 0x20 ? 'H' : 'L'}${byte(12)}`;
  const constraints = [6, 7, 8, 9, 10, 11].map(byte);
  while (constraints.at(-1) === 0) constraints.pop();
  const parts = [profile, flags.toString(16).toUpperCase(), level];
  return [fmt, ...parts, ...constraints.map((one) => one.toString(16).toUpperCase())].join('.');
}

/** What the descriptors of an "esds" box say of a sound track. */
export interface StreamDescriptor {
  /** 0 when there is none. */
  objectType: number;
  /** The decoder's own configuration. */
  info?: Uint8Array;
}

export function readEsds(data: BoxBytes, box: Span): StreamDescriptor {
  const found: StreamDescriptor = { objectType: 0 };
  let at = box.start + 4;
  while (at < box.end) {
    const tag = data.u8(at++);
    let length = 0;
    for (let i = 0; i < 4; i++) {
      const byte = data.u8(at++);
      length = length * 128 + (byte & 127);
      if (byte < 128) break;
    }
    if (tag === 3) {
      const flags = data.u8(at + 2);
      at += 3;
      if (flags & 0x80) at += 2;
      if (flags & 0x40) at += 1 + data.u8(at);
      if (flags & 0x20) at += 2;
    } else if (tag === 4) {
      found.objectType = data.u8(at);
      at += 13;
    } else if (tag === 5) {
      found.info = data.slice({ start: at, end: Math.min(at + length, box.end) });
      break;
    } else {
      at += length;
    }
  }
  return found;
}

/** Codec and description of a sound track whose samples are of this type. */
export function soundCodec(
  fmt: string,
  esds: StreamDescriptor | null,
  hasOpusBox: boolean,
): { codec?: string; description?: Uint8Array } {
  if (fmt === '.mp3') return { codec: 'mp3' };
  if (fmt === 'Opus' && hasOpusBox) return { codec: 'opus' };
  if (fmt !== 'mp4a' || !esds) return {};
  if (esds.objectType === 0x69 || esds.objectType === 0x6b) return { codec: 'mp3' };
  if (esds.objectType !== 0x40 || !esds.info?.length) return {};
  const [first, second = 0] = esds.info;
  const short = first >> 3;
  // 31 says that the type follows in six more bits.
  const type = short === 31 ? 32 + ((first & 7) << 3) + (second >> 5) : short;
  return { codec: `mp4a.40.${type}`, description: esds.info };
}
