/** Blocks of sound as FLAC frames. Each stands for itself, so long recordings are encoded in parts, side by side. */
import { BitWriter, crc8, crc16 } from './bit-writer';
import { fitWeights, likeness, likenessOfMean, type Weights } from './prediction';
import { SubframeWriter } from './subframe';

export const FLAC_BLOCK_SIZE = 4096;
/** Some decoders refuse frames without these. Other rates stand only at the start of the file. */
const FLAC_RATE_CODES: Readonly<Record<number, number>> = {
  88200: 1,
  176400: 2,
  192000: 3,
  8000: 4,
  16000: 5,
  22050: 6,
  24000: 7,
  32000: 8,
  44100: 9,
  48000: 10,
  96000: 11,
};

export type FlacBits = 16 | 24;

export interface FlacFrames {
  bytes: Uint8Array<ArrayBuffer>;
  /** Sizes in bytes of the smallest and the largest frame. */
  smallest: number;
  largest: number;
}

/** Two channels may be stored as they are, or one of them or their mean beside their difference. */
const APART = 1;
const LEFT_SIDE = 8;
const SIDE_RIGHT = 9;
const MID_SIDE = 10;

/** `first` is the number of the first frame in its file. */
export function encodeFrames(
  ch: readonly Float32Array[],
  sr: number,
  bps: FlacBits,
  first: number,
): FlacFrames {
  const total = ch[0]?.length ?? 0;
  const out = new BitWriter(Math.ceil((total * ch.length * bps * 0.7) / 8) + 4096);
  const writer = new SubframeWriter(FLAC_BLOCK_SIZE);
  const blocks = ch.map(() => new Int32Array(FLAC_BLOCK_SIZE));
  const mid = new Int32Array(FLAC_BLOCK_SIZE);
  const side = new Int32Array(FLAC_BLOCK_SIZE);
  let smallest = Number.POSITIVE_INFINITY;
  let largest = 0;

  for (let from = 0, frame = first; from < total; from += FLAC_BLOCK_SIZE, frame++) {
    const length = Math.min(FLAC_BLOCK_SIZE, total - from);
    for (const [c, channel] of ch.entries()) toWhole(channel, from, length, bps, blocks[c]!);

    const unused = takeUnusedBits(blocks, length);
    const bits = bps - unused;
    const apart = blocks.map((x) => {
      const like = likeness(x, length);
      return { x, bits, like, weights: fitWeights(like, length, bits) };
    });
    const { assignment, parts } =
      apart.length === 2
        ? pair(apart as [Heard, Heard], mid, side, length, unused === 0)
        : { assignment: apart.length - 1, parts: apart };

    // A frame never takes more than its samples as they are.
    out.reserve(Math.ceil((length * ch.length * (bps + 1)) / 8) + 64);
    const start = out.length;
    writeHeader(out, frame, length, sr, bps, assignment);
    for (const part of parts) writer.write(out, part.x, length, part.bits, unused, part.weights);
    out.align();
    out.bits(crc16(out.bytes(), start, out.length), 16);
    out.align();
    smallest = Math.min(smallest, out.length - start);
    largest = Math.max(largest, out.length - start);
  }
  return { bytes: out.bytes(), smallest, largest };
}

function toWhole(channel: Float32Array, from: number, length: number, bps: number, block: Int32Array): void {
  const full = 2 ** (bps - 1);
  for (let i = 0; i < length; i++) {
    const value = Math.floor(channel[from + i]! * full + 0.5);
    block[i] = Math.max(-full, Math.min(full - 1, value));
  }
}

/** Sound of 16 bits in a file of 24 has zeros at the end of each sample: they are taken off and counted. */
function takeUnusedBits(blocks: readonly Int32Array[], length: number): number {
  let used = 0;
  for (const x of blocks) for (let i = 0; i < length; i++) used |= x[i]!;
  if (used === 0 || used & 1) return 0;
  const unused = 31 - Math.clz32(used & -used);
  for (const x of blocks) for (let i = 0; i < length; i++) x[i] = x[i]! >> unused;
  return unused;
}

/** A channel, or what stands for one, on its way into a frame. */
interface Part {
  x: Int32Array;
  bits: number;
  weights: Weights | null;
}

interface Heard extends Part {
  like: Float64Array;
}

/** Two channels in whichever way takes the fewest bits. */
function pair(
  [left, right]: [Heard, Heard],
  mid: Int32Array,
  side: Int32Array,
  length: number,
  halves: boolean,
) {
  for (let i = 0; i < length; i++) {
    mid[i] = (left.x[i]! + right.x[i]!) >> 1;
    side[i] = left.x[i]! - right.x[i]!;
  }
  const like = likeness(side, length);
  const apart: Part = { x: side, bits: left.bits + 1, weights: fitWeights(like, length, left.bits + 1) };
  const meanLike = likenessOfMean(left.like, right.like, like);
  const between: Part = { x: mid, bits: left.bits, weights: fitWeights(meanLike, length, left.bits) };
  const ways: [assignment: number, parts: [Part, Part]][] = [
    [APART, [left, right]],
    [LEFT_SIDE, [left, apart]],
    [SIDE_RIGHT, [apart, right]],
  ];
  // The mean may end in a half, for which zeros that were taken off leave no room.
  if (halves) ways.push([MID_SIDE, [between, apart]]);
  const cost = ([, parts]: (typeof ways)[0]) =>
    parts.reduce((sum, { weights }) => sum + (weights?.bits ?? 0), 0);
  const [assignment, parts] = ways.reduce((best, way) => (cost(way) < cost(best) ? way : best));
  return { assignment, parts };
}

function writeHeader(
  out: BitWriter,
  frame: number,
  length: number,
  sr: number,
  bps: FlacBits,
  assignment: number,
) {
  const start = out.length;
  const full = length === FLAC_BLOCK_SIZE;
  out.bits(0xfff8, 16);
  out.bits(full ? 12 : 7, 4);
  out.bits(FLAC_RATE_CODES[sr] ?? 0, 4);
  out.bits(assignment, 4);
  out.bits(bps === 24 ? 6 : 4, 3);
  out.bits(0, 1);
  writeNumber(out, frame);
  if (!full) out.bits(length - 1, 16);
  out.align();
  out.bits(crc8(out.bytes(), start, out.length), 8);
}

/** As UTF-8 writes characters. */
function writeNumber(out: BitWriter, value: number): void {
  if (value < 0x80) {
    out.bits(value, 8);
    return;
  }
  const more = value < 0x800 ? 1 : value < 0x10000 ? 2 : 3;
  out.bits([0, 0xc0, 0xe0, 0xf0][more]! | (value >> (6 * more)), 8);
  for (let k = more - 1; k >= 0; k--) out.bits(0x80 | ((value >> (6 * k)) & 0x3f), 8);
}
