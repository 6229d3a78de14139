/** What an MP3 stream consists of, as far as it must be known to join streams and to note their length. */

/** kbit/s by the header's index, for rates from 32 kHz up and for those below. */
const BITRATES = [
  [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
] as const;
const RATES = [44_100, 48_000, 32_000] as const;

export interface Mp3Format {
  /** The format's first version, for rates from 32 kHz up. */
  full: boolean;
  channels: 1 | 2;
  samplesPerFrame: 1152 | 576;
  /** Bytes of the header and of the facts behind it; the sound's data follow. */
  head: number;
}

export interface Mp3Stream extends Mp3Format {
  frames: readonly Uint8Array<ArrayBuffer>[];
}

export function formatOf(header: Uint8Array): Mp3Format {
  const full = ((header[1]! >> 3) & 3) === 3;
  const channels = header[3]! >> 6 === 3 ? 1 : 2;
  const facts = full ? (channels === 1 ? 17 : 32) : channels === 1 ? 9 : 17;
  return { full, channels, samplesPerFrame: full ? 1152 : 576, head: 4 + facts };
}

function frameSize(bytes: Uint8Array, at: number): number {
  const version = (bytes[at + 1]! >> 3) & 3;
  const kbps = BITRATES[version === 3 ? 0 : 1][bytes[at + 2]! >> 4]!;
  const rate = RATES[(bytes[at + 2]! >> 2) & 3]! / (version === 3 ? 1 : version === 2 ? 2 : 4);
  const padding = (bytes[at + 2]! >> 1) & 1;
  return Math.floor(((version === 3 ? 144 : 72) * 1000 * kbps) / rate) + padding;
}

/** The stream's frames, without a copy. */
export function splitFrames(stream: Uint8Array<ArrayBuffer>): Mp3Stream {
  const frames: Uint8Array<ArrayBuffer>[] = [];
  for (let at = 0; at + 4 <= stream.length; ) {
    const size = frameSize(stream, at);
    frames.push(stream.subarray(at, at + size));
    at += size;
  }
  return { frames, ...formatOf(stream) };
}

export function bitsAt(bytes: Uint8Array, offset: number, count: number): number {
  let value = 0;
  for (let bit = offset; bit < offset + count; bit++)
    value = 2 * value + ((bytes[bit >> 3]! >> (7 - (bit & 7))) & 1);
  return value;
}
