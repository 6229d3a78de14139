/** The tracks that a "moov" box describes. */
import type { Mp4TrackTable } from '../../types';
import type { Box, BoxBytes, Span } from './boxes';
import { readEsds, type StreamDescriptor, soundCodec, videoCodec } from './codec-text';
import { readSampleTables } from './sample-tables';

const CONFIGURATIONS = ['avcC', 'hvcC', 'vpcC', 'av1C'] as const;
type Configuration = NonNullable<Mp4TrackTable['cfg']>;

/**
 * The list is widened to plain strings because `includes` on the literal tuple accepts only its
 * four names; the predicate then lets `box.type` be stored in `cfg`.
 */
const isConfiguration = (type: string): type is Configuration['type'] =>
  (CONFIGURATIONS as readonly string[]).includes(type);

/** A track of a kind that can be read, with its tables. */
export function readTrack(
  data: BoxBytes,
  trak: Span,
  movieTimescale: number,
  fileSize: number,
): Mp4TrackTable | null {
  const tkhd = data.find(trak, 'tkhd');
  const mdhd = data.find(trak, 'mdia', 'mdhd');
  const hdlr = data.find(trak, 'mdia', 'hdlr');
  const stbl = data.find(trak, 'mdia', 'minf', 'stbl');
  const stsd = stbl && data.find(stbl, 'stsd');
  if (!tkhd || !mdhd || !hdlr || !stsd) return null;
  const handler = data.type(hdlr.start + 8);
  if (handler !== 'vide' && handler !== 'soun') return null;

  // Version 1 of this box holds its times in 8 bytes instead of 4, which moves the later fields
  // back; `tkhd` and `elst` are told apart the same way.
  const long = data.u8(mdhd.start) === 1;
  // A timescale of 0 becomes 1, since times are divided by it.
  const timescale = data.u32(mdhd.start + (long ? 20 : 12)) || 1;
  // With all 64 bits set this gives 2 ** 64, because a double can't hold 2 ** 64 - 1.
  const told = long ? data.u64(mdhd.start + 24) : data.u32(mdhd.start + 16);
  // Recorders that don't know it yet set all of its bits.
  const duration = told === (long ? 2 ** 64 : 2 ** 32 - 1) ? 0 : told;

  // Only the first sample entry is read. Its span begins at its own size field, unlike that of a
  // found box, so its type is at 4; the end is held within `stsd` if that size is too large.
  const entry: Span = {
    start: stsd.start + 8,
    end: Math.min(stsd.start + 8 + data.u32(stsd.start + 8), stsd.end),
  };
  const format = handler === 'vide' ? readVideoEntry(data, entry) : readSoundEntry(data, entry);
  const tables = readSampleTables(data, stbl, fileSize, format.codec === undefined);
  if (!tables) return null;
  const edits = readEdits(data, trak, movieTimescale, timescale);
  // Only pictures are moved on; sound keeps the exact start of its edit.
  if (edits && handler === 'vide') edits.mediaStart = firstShown(tables.cts, edits.mediaStart);
  // `duration` is in seconds, but `mediaStart` and `delay` stay in units of `timescale`, as `cts`
  // is: `sampleTime` adds them up before it divides.
  return {
    handler,
    timescale,
    duration: duration / timescale,
    id: data.u32(tkhd.start + (data.u8(tkhd.start) === 1 ? 20 : 12)),
    ...readTurn(data, tkhd),
    ...(edits ?? { mediaStart: 0 }),
    ...format,
    ...tables,
  };
}

/** An edit may begin in the midst of a picture. Players leave that one out and begin with the next. */
function firstShown(cts: Float64Array, mediaStart: number): number {
  // All times are looked at, since pictures stored in decoding order needn't show in that order.
  // With times 0, 3000, 1000, 2000 and a start of 500 it gives 1000; with none at or after the
  // start, that stays.
  const first = cts.reduce((least, time) => (time >= mediaStart && time < least ? time : least), Infinity);
  return first < Infinity ? first : mediaStart;
}

/** How the picture must be turned and mirrored, from the header's matrix. */
function readTurn(data: BoxBytes, tkhd: Box): Pick<Mp4TrackTable, 'rotation' | 'mirrored'> {
  const matrix = tkhd.start + (data.u8(tkhd.start) === 1 ? 52 : 40);
  const [a, b, , c, d] = [0, 4, 8, 12, 16].map((at) => data.i32(matrix + at) / 0x1_0000);
  // A negative determinant means mirroring. The sign of `a` is then undone before the angle is
  // taken: a = -1, d = 1 gives 0 degrees and mirrored, while a = 0, b = -1, c = 1 gives -90,
  // stored as 270.
  const mirrored = a * d - b * c < 0;
  const degrees = Math.round((Math.atan2(b, mirrored ? -a : a) * 180) / Math.PI);
  return { rotation: (degrees + 360) % 360, ...(mirrored && { mirrored }) };
}

/** Where the track's first real edit begins, and how long an empty one before it holds the track back; none without edits. */
function readEdits(
  data: BoxBytes,
  trak: Span,
  movieTimescale: number,
  timescale: number,
): Pick<Mp4TrackTable, 'mediaStart' | 'delay'> | null {
  const elst = data.find(trak, 'edts', 'elst');
  if (!elst) return null;
  const long = data.u8(elst.start) === 1;
  let empty = 0;
  for (let i = 0, at = elst.start + 8; i < data.u32(elst.start + 4); i++, at += long ? 20 : 12) {
    const mediaTime = long ? data.i64(at + 8) : data.i32(at + 4);
    if (mediaTime >= 0) {
      // Empty edits are counted in the movie's timescale and converted to the track's: 500 at 1000
      // per second become 45000 at 90000. Edits after this one are ignored.
      return { mediaStart: mediaTime, ...(empty > 0 && { delay: (empty / movieTimescale) * timescale }) };
    }
    empty += long ? data.u64(at) : data.u32(at);
  }
  return null;
}

type Format = Pick<
  Mp4TrackTable,
  'fmt' | 'width' | 'height' | 'pixelAspect' | 'cfg' | 'codec' | 'description' | 'channels' | 'sampleRate'
>;

function readVideoEntry(data: BoxBytes, entry: Span): Format {
  const fmt = data.type(entry.start + 4);
  const format: Format = {
    fmt,
    width: data.u16(entry.start + 32),
    height: data.u16(entry.start + 34),
    channels: 0,
    sampleRate: 0,
  };
  for (const box of data.boxes({ start: entry.start + 86, end: entry.end })) {
    if (isConfiguration(box.type)) format.cfg = { type: box.type, data: data.slice(box) };
    if (box.type === 'pasp') {
      // A ratio of 0 / 0 or with a zero divisor fails the test below, and 1 is left out as it
      // changes nothing. 64:45 makes `configOf` show 720 pixels as 1024.
      const ratio = data.u32(box.start) / data.u32(box.start + 4);
      if (ratio > 0 && ratio < Infinity && ratio !== 1) format.pixelAspect = ratio;
    }
  }
  // Done after the loop, so the order of the boxes doesn't matter. Without a configuration `codec`
  // stays undefined, which `readTrack` passes on to `readSampleTables`.
  if (format.cfg) {
    const { type, data: bytes } = format.cfg;
    format.codec = videoCodec(fmt, type, bytes);
    if (type !== 'vpcC') format.description = bytes;
  }
  return format;
}

function readSoundEntry(data: BoxBytes, entry: Span): Format {
  const fmt = data.type(entry.start + 4);
  // QuickTime put more fields before the boxes, twice.
  const more = [0, 16, 36][data.u16(entry.start + 16)] ?? 0;
  // Version 0 has its boxes from 36 on, version 1 from 52, version 2 from 72; an unknown version
  // is read like 0.
  const boxes: Span = { start: entry.start + 36 + more, end: entry.end };
  return {
    fmt,
    width: 0,
    height: 0,
    channels: data.u16(entry.start + 24),
    sampleRate: data.u16(entry.start + 32),
    ...soundCodec(fmt, findEsds(data, boxes), data.find(boxes, 'dOps') !== undefined),
  };
}

/** QuickTime hides it in a "wave" box. */
function findEsds(data: BoxBytes, within: Span): StreamDescriptor | null {
  for (const box of data.boxes(within)) {
    if (box.type === 'esds') return readEsds(data, box);
    // A "wave" box without it doesn't end the search; the boxes after it are still tried.
    const inside = box.type === 'wave' ? findEsds(data, box) : null;
    if (inside) return inside;
  }
  return null;
}
