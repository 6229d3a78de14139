/**
 * Files that people share with everybody. Each is read to its end, and put together anew from what it may hold: whoever
 * opens it gets nothing else.
 */
import { imageSize } from 'image-size';
import { ALL_FORMATS, BufferSource, Input } from 'mediabunny';
import * as v from 'valibot';
import { isTooMuch } from '../src/image/core/amount';
import { aboutKind, CLIPS, type FileKind, fileKind, PICTURES, plainText, SOUNDS } from './file-kinds';
import { MOST_PIXELS, withoutPrivateParts } from './private-parts';
import { parseJson } from './service';

type Bytes = Uint8Array<ArrayBuffer>;

/**
 * The type and the form's choice of kinds both come from this list. A new kind doesn't compile
 * until LARGEST and READERS have an entry for it.
 */
export const SHARED = ['design', 'image', 'sound', 'beat', 'melody', 'look'] as const;
export type Shared = (typeof SHARED)[number];

/** Bytes of the main file. */
export const LARGEST: Readonly<Record<Shared, number>> = {
  design: 40_000_000,
  image: 8_000_000,
  // A quarter of an hour, as the editors encode it.
  sound: 15_000_000,
  beat: 100_000,
  melody: 2_000_000,
  look: 8_000_000,
};

/**
 * Which fields are there depends on the kind: seconds for a sound, width and height for a picture
 * or design, tempo for a beat or melody, the number of parts for a melody, and the form of a look.
 */
export interface Meta {
  dur?: number;
  bpm?: number;
  w?: number;
  h?: number;
  parts?: number;
  look?: 'cube' | 'grade';
}

export interface ReadWork {
  bytes: Bytes;
  type: string;
  /** Of the name under which it is saved. */
  ending: string;
  meta: Meta;
}

/** Its message is the code that the page knows. */
export class Refused extends Error {
  constructor(code: 'type' | 'content' | 'thumb' | 'preview') {
    super(code);
  }
}

const asBytes = (text: string): Bytes => new TextEncoder().encode(text);
const size = v.pipe(v.number(), v.minValue(1), v.maxValue(100_000));

/**
 * The kind is told from the bytes, not from a name or a type that was sent along. The size is
 * measured after the private parts are gone, so that it fits what is handed out. A picture of 4000
 * by 3000 with orientation 6 is told as 3000 by 4000.
 */
async function readPicture(bytes: Bytes): Promise<ReadWork> {
  const kind = fileKind(bytes);
  if (!kind || !PICTURES.has(kind)) throw new Refused('type');
  const plain = await withoutPrivateParts(bytes, kind);
  const { width, height, orientation = 1 } = imageSize(plain);
  // From 5 on, the camera was held upright.
  const [w, h] = orientation < 5 ? [width, height] : [height, width];
  return { bytes: plain, ...aboutKind(kind), meta: { w: v.parse(size, w), h: v.parse(size, h) } };
}

/**
 * A quarter of an hour is 900 seconds; the one more lets a recording pass that runs over by a
 * fraction.
 */
const LONGEST_S = 901;

async function readSound(bytes: Bytes): Promise<ReadWork> {
  const kind = fileKind(bytes);
  if (!kind || !SOUNDS.has(kind)) throw new Refused('type');
  const plain = await withoutPrivateParts(bytes, kind);
  // Released at the end of the function, also when one of the checks below throws.
  using input = new Input({ source: new BufferSource(plain), formats: ALL_FORMATS });
  if (await input.getPrimaryVideoTrack()) throw new Refused('type');
  if (!(await input.getPrimaryAudioTrack())) throw new Refused('content');
  const dur = await input.computeDuration();
  // Written as a negation so that NaN is refused too.
  if (!(dur > 0 && dur <= LONGEST_S)) throw new Refused('content');
  // An MP4 that gets here has no video track, so it goes out under the type and ending for sound
  // alone.
  const about = kind === 'mp4' ? { type: 'audio/mp4', ending: 'm4a' } : aboutKind(kind);
  return { bytes: plain, ...about, meta: { dur: Math.round(dur * 100) / 100 } };
}

const PackedDesign = v.object({
  v: v.literal(1),
  doc: v.looseObject({ w: size, h: size, layers: v.optional(v.array(v.looseObject({}))) }),
  blobs: v.pipe(
    v.array(
      v.object({
        id: v.pipe(v.string(), v.regex(/^[\w-]{1,80}$/)),
        len: v.pipe(v.number(), v.integer(), v.minValue(1)),
      }),
    ),
    v.maxLength(2000),
  ),
});
const MAGIC = 'WZDS';

/** A header, and behind it the pictures and clips, one after the other. */
async function readDesign(bytes: Bytes): Promise<ReadWork> {
  // The offset matters: the bytes may be a window into a larger buffer, whose beginning isn't
  // theirs.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (bytes.length < 8 || plainText(bytes.subarray(0, 4)) !== MAGIC) throw new Refused('type');
  // Four bytes of MAGIC, four with the header's length, lowest byte first, then the header. With a
  // header of 300 bytes, the first blob begins at 308.
  const start = 8 + view.getUint32(4, true);
  if (start > bytes.length) throw new Refused('content');
  const header = v.parse(PackedDesign, parseJson(plainText(bytes.subarray(8, start)) ?? ''));
  if (isTooMuch(header.doc)) throw new Refused('content');
  // Header and blobs must fill the file exactly: a start of 308 with blobs of 1000 and 500 needs
  // 1808 bytes. So no blob reaches past the end, and nothing hides behind the last one.
  if (header.blobs.reduce((sum, { len }) => sum + len, start) !== bytes.length) throw new Refused('content');

  const blobs: { id: string; type: string; len: number }[] = [];
  const parts: Bytes[] = [];
  // One object for the whole design, handed to each call below, instead of a fresh allowance for
  // each blob.
  const pixels = { left: MOST_PIXELS };
  let at = start;
  for (const { id, len } of header.blobs) {
    const blob = bytes.slice(at, at + len);
    at += len;
    const kind = fileKind(blob);
    if (!kind || !(PICTURES.has(kind) || CLIPS.has(kind))) throw new Refused('content');
    const plain = await withoutPrivateParts(blob, kind, pixels);
    // Type and length are taken from the new bytes, since the length may have changed. This list
    // and the parts must stay in the same order, because only the lengths tell where a blob
    // begins.
    blobs.push({ id, type: aboutKind(kind).type, len: plain.length });
    parts.push(plain);
  }
  // With the room's code, everybody could edit the maker's own design.
  const { room: _room, smartOf: _smartOf, music: _music, ...doc } = header.doc;
  const about = asBytes(JSON.stringify({ v: 1, doc, blobs }));
  const head = new Uint8Array(8);
  head.set(asBytes(MAGIC));
  // The length in bytes after encoding, not in characters: readers find the first blob by it.
  new DataView(head.buffer).setUint32(4, about.length, true);
  return {
    bytes: new Uint8Array(await new Blob([head, about, ...parts]).arrayBuffer()),
    type: 'application/x-velmoran-design',
    ending: 'velmoran',
    meta: { w: header.doc.w, h: header.doc.h },
  };
}

const amount = (most: number) => v.pipe(v.number(), v.minValue(0), v.maxValue(most));
const tempo = v.pipe(v.number(), v.minValue(20), v.maxValue(400));
const name = (most: number) => v.pipe(v.string(), v.maxLength(most));

/**
 * Keys that aren't named here are dropped by the parsing, and readBeat stores what comes out of
 * it. A new field must be added here, or it gets lost when a beat is shared.
 */
const Beat = v.object({
  bpm: tempo,
  swing: v.optional(amount(100)),
  steps: v.optional(amount(256)),
  grid: v.record(name(20), v.pipe(v.array(v.picklist([0, 1, 2])), v.maxLength(256))),
  mute: v.optional(v.record(name(20), v.boolean())),
});

/** As the piano roll keeps it. */
const LONGEST_PART_NAME = 200;

const Song = v.object({
  bpm: tempo,
  bars: v.optional(amount(1000)),
  key: v.optional(amount(11)),
  scale: v.optional(name(40)),
  len: v.optional(amount(1000)),
  parts: v.pipe(
    v.array(
      v.object({
        // Those in MIDI files are of any length.
        name: v.pipe(
          v.string(),
          v.transform((text) => text.slice(0, LONGEST_PART_NAME)),
        ),
        inst: name(40),
        notes: v.pipe(
          v.array(
            v.object({ p: amount(127), s: amount(100_000), l: amount(100_000), v: v.optional(amount(1)) }),
          ),
          v.maxLength(20_000),
        ),
        mute: v.optional(v.boolean()),
        vol: v.optional(amount(2)),
      }),
    ),
    v.minLength(1),
    v.maxLength(64),
  ),
});

/**
 * Only "fx" is kept of the file. Objects within it pass with all their keys.
 */
const Grade = v.object({
  fx: v.record(name(40), v.union([v.number(), name(200), v.boolean(), v.looseObject({})])),
});

const JSON_FILE = { type: 'application/json', ending: 'json' };

/**
 * Throws on anything that doesn't fit. That is enough, since readWork turns each error into a
 * refusal.
 */
function readJsonFile<Read>(bytes: Bytes, schema: v.GenericSchema<unknown, Read>): Read {
  return v.parse(schema, parseJson(plainText(bytes) ?? ''));
}

function readBeat(bytes: Bytes): ReadWork {
  const beat = readJsonFile(bytes, Beat);
  // Only the tempo that is told is rounded: the file keeps 92.6 where the meta says 93.
  return { bytes: asBytes(JSON.stringify(beat)), ...JSON_FILE, meta: { bpm: Math.round(beat.bpm) } };
}

function readMelody(bytes: Bytes): ReadWork {
  const song = readJsonFile(bytes, Song);
  const meta = { bpm: Math.round(song.bpm), parts: song.parts.length };
  return { bytes: asBytes(JSON.stringify(song)), ...JSON_FILE, meta };
}

/** A colour table has as many points as it says, and an edge that editors take. */
function isCube(text: string): boolean {
  // Were a line's end a blank here, a file of empty lines would be read for hours.
  const edge = Number(/^[ \t]*LUT_3D_SIZE[ \t]+(\d+)[ \t]*\r?$/im.exec(text)?.[1]);
  // Without a LUT_3D_SIZE line the edge is NaN, which fails both comparisons.
  if (!(edge >= 2 && edge <= 256)) return false;
  // Counts the lines that hold three numbers and nothing else, so that titles and other lines with
  // words don't count. An edge of 33 needs 35937 of them.
  const points = text.match(/^[ \t]*-?[\d.]+(?:e[+-]?\d+)?(?:[ \t]+-?[\d.]+(?:e[+-]?\d+)?){2}[ \t]*\r?$/gim);
  return (points?.length ?? 0) >= edge ** 3;
}

/**
 * Text that isn't a whole colour table is tried as a grade. A table with too few points therefore
 * fails as JSON, and is refused with "content".
 */
function readLook(bytes: Bytes): ReadWork {
  const text = plainText(bytes);
  if (text === null) throw new Refused('type');
  if (isCube(text)) return { bytes, type: 'text/plain; charset=utf-8', ending: 'cube', meta: { look: 'cube' } };
  const grade = readJsonFile(bytes, Grade);
  return { bytes: asBytes(JSON.stringify(grade)), ...JSON_FILE, meta: { look: 'grade' } };
}

const READERS: Readonly<Record<Shared, (bytes: Bytes) => ReadWork | Promise<ReadWork>>> = {
  design: readDesign,
  image: readPicture,
  sound: readSound,
  beat: readBeat,
  melody: readMelody,
  look: readLook,
};

/** Fails with `Refused`, whatever is wrong with a file. */
async function refusing<Result>(
  otherwise: 'content' | 'thumb' | 'preview',
  read: () => Result,
): Promise<Awaited<Result>> {
  try {
    // The await has to stand inside the try: a promise returned as it is would fail outside, past
    // the catch.
    return await read();
  } catch (error) {
    // The main file keeps its finer code, "type" or "content". For a thumb or preview each fault
    // becomes that one word, so that the page knows which file was meant.
    throw error instanceof Refused && otherwise === 'content' ? error : new Refused(otherwise);
  }
}

export const readWork = (kind: Shared, bytes: Bytes) => refusing('content', () => READERS[kind](bytes));

const isKind = (bytes: Bytes, wanted: FileKind) => {
  if (fileKind(bytes) !== wanted) throw new Refused('type');
};

const LARGEST_THUMB = 1000;

/**
 * The kind is checked first, as readPicture alone would take other pictures than JPEG too.
 */
export const readThumb = (bytes: Bytes) =>
  refusing('thumb', async () => {
    isKind(bytes, 'jpeg');
    const { bytes: plain, meta } = await readPicture(bytes);
    // Lists show dozens: as large photos, they would fill the memory of whoever looks.
    if (Math.max(meta.w ?? 0, meta.h ?? 0) > LARGEST_THUMB) throw new Refused('thumb');
    return plain;
  });

export const readPreview = (bytes: Bytes) =>
  refusing('preview', async () => {
    isKind(bytes, 'mp3');
    // The limits for shared sounds hold here as well, such as the longest duration; what was
    // measured is dropped.
    return (await readSound(bytes)).bytes;
  });
