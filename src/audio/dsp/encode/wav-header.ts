/** How WAV files begin. */

/** 16 and 24 are whole numbers, 32 floating point. */
export type WavBits = 16 | 24 | 32;

export interface WavFormat {
  channels: number;
  rate: number;
  bits: WavBits;
  /** In the whole file. */
  frames: number;
  /** Which speakers the channels are for, in the format's own bits. Needed where there are more than two. */
  speakers?: number | undefined;
}

/** Front left and right, centre, bass, and both sides. */
export const SURROUND_51 = 0x60f;

/** Where sound with so many channels is played, in the order in which browsers decode it. */
export const SPEAKERS: Readonly<Record<number, number>> = { 4: 0x33, 6: SURROUND_51, 8: 0x63f };

const WHOLE = 1;
const FLOAT = 3;
const EXTENSIBLE = 0xfffe;
/** What follows the kind of number in the name that the extended form gives it. */
const NAME_TAIL = [0, 0, 0, 0, 0x10, 0, 0x80, 0, 0, 0xaa, 0, 0x38, 0x9b, 0x71];
/** Sizes are 32-bit numbers. The highest one says: see the chunk for large files. */
const MOST_BYTES = 0xffffffff;

/** The bytes of all samples. */
export const wavDataBytes = ({ channels, bits, frames }: WavFormat) => (frames * channels * bits) / 8;

/** Whether its sizes need the form for large files, which not every program reads. */
export const isLargeWav = (format: WavFormat) => wavDataBytes(format) + 44 > MOST_BYTES;

/** The file up to its first sample. Chunks are padded to whole words, so that one byte may be due behind the last. */
export function wavHeader(format: WavFormat): Uint8Array<ArrayBuffer> {
  const { channels, rate, bits, frames, speakers } = format;
  const data = wavDataBytes(format);
  const large = isLargeWav(format);
  const kind = bits === 32 ? FLOAT : WHOLE;
  const view = new DataView(new ArrayBuffer(44 + (large ? 36 : 0) + (speakers ? 24 : 0)));
  let at = 0;
  const text = (value: string) => {
    for (const letter of value) view.setUint8(at++, letter.charCodeAt(0));
  };
  const short = (...values: number[]) => {
    for (const value of values) view.setUint16((at += 2) - 2, value, true);
  };
  const long = (...values: number[]) => {
    for (const value of values) view.setUint32((at += 4) - 4, value, true);
  };
  const whole = view.byteLength - 8 + data + (data % 2);
  text(large ? 'RF64' : 'RIFF');
  long(large ? MOST_BYTES : whole);
  text('WAVE');
  if (large) {
    text('ds64');
    long(28);
    for (const value of [whole, data, frames]) view.setBigUint64((at += 8) - 8, BigInt(value), true);
    long(0);
  }
  text('fmt ');
  long(speakers ? 40 : 16);
  const frame = (channels * bits) / 8;
  short(speakers ? EXTENSIBLE : kind, channels);
  long(rate, rate * frame);
  short(frame, bits);
  if (speakers) {
    short(22, bits);
    long(speakers);
    short(kind);
    for (const byte of NAME_TAIL) view.setUint8(at++, byte);
  }
  text('data');
  long(large ? MOST_BYTES : data);
  return new Uint8Array(view.buffer);
}
