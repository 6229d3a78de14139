/** Takes the place out of what songs and recordings tell in words. All lengths stay, so that nothing else has to move. */

type Bytes = Uint8Array<ArrayBuffer>;

/** In seven bits each, so that no sound is taken to begin there. */
const sevenBits = (file: Buffer, at: number) =>
  [0, 1, 2, 3].reduce((sum, i) => sum * 128 + (file[at + i]! & 127), 0);

/** What programs write under names of their own, in each form of the tag. */
const OWN_FIELDS = /^(?:TXXX?|GEOB?|PRIV)$/;
/** Where the fields may be written in another way. */
const IS_UNUSUAL = 0xc0;

/** MP3: fields with a place aren't told from others of their kind, so that all of these go. */
export function withoutPlaceInMp3(bytes: Bytes): Bytes {
  const file = Buffer.from(bytes);
  if (file.toString('latin1', 0, 3) !== 'ID3') return bytes;
  const version = file[3]!;
  const end = Math.min(file.length, 10 + sevenBits(file, 6));
  const [letters, head] = version === 2 ? [3, 6] : [4, 10];
  const sizeAt = (at: number) => {
    if (version === 2) return file.readUIntBE(at + 3, 3);
    return version === 3 ? file.readUInt32BE(at + 4) : sevenBits(file, at + 4);
  };
  const kept: Buffer[] = [];
  if ((file[5]! & IS_UNUSUAL) === 0) {
    for (let at = 10; at + head <= end && file[at] !== 0; ) {
      const next = at + head + sizeAt(at);
      if (next > end) break;
      const field = Buffer.from(file.subarray(at, next));
      if (!OWN_FIELDS.test(field.toString('latin1', 0, letters))) kept.push(field);
      at = next;
    }
  }
  file[5] = 0;
  // What follows the last field is nothing but zeros.
  file.fill(0, 10, end);
  Buffer.concat(kept).copy(file, 10);
  return new Uint8Array(file);
}

/** Whole names, such as "com.apple.quicktime.location.ISO6709": each stands behind a length, which ends with a zero. */
const PLACES = /(?<=\0)[^\0=]{0,99}?(?:location|geo|gps|latitude|longitude|coordinates)[^\0=]{0,99}=/gi;

/** FLAC, Vorbis and Opus write "name=value", with the length of both before it. */
function blankPlaces(notes: Buffer): void {
  for (const { 0: name, index } of notes.toString('latin1').matchAll(PLACES)) {
    if (index < 4) continue;
    const end = index + notes.readUInt32LE(index - 4);
    if (end <= notes.length) notes.fill(' ', Math.min(end, index + name.length), end);
  }
}

export function withoutPlaceInFlac(bytes: Bytes): Bytes {
  const file = Buffer.from(bytes);
  for (let at = 4, isLast = false; !isLast && at + 4 <= file.length; ) {
    const end = at + 4 + file.readUIntBE(at + 1, 3);
    isLast = file[at]! > 127;
    if ((file[at]! & 127) === 4) blankPlaces(file.subarray(at + 4, end));
    at = end;
  }
  return new Uint8Array(file);
}

const CHECKSUMS = Array.from({ length: 256 }, (_, i) => {
  let sum = i << 24;
  for (let bit = 0; bit < 8; bit++) sum = (sum << 1) ^ (sum < 0 ? 0x04c11db7 : 0);
  return sum;
});
const checksum = (page: Buffer) =>
  page.reduce((sum, byte) => (sum << 8) ^ CHECKSUMS[(sum >>> 24) ^ byte]!, 0) >>> 0;

/** Ogg: the notes may go on from page to page, and each page has a checksum. */
export function withoutPlaceInOgg(bytes: Bytes): Bytes {
  const file = Buffer.from(bytes);
  const pages: { page: Buffer; content: Buffer }[] = [];
  for (let at = 0; at + 27 <= file.length && file.toString('latin1', at, at + 4) === 'OggS'; ) {
    // Sound has a time.
    const time = file.readBigInt64LE(at + 6);
    if (time > 0n) break;
    const start = at + 27 + file[at + 26]!;
    const end = start + file.subarray(at + 27, start).reduce((sum, size) => sum + size, 0);
    pages.push({ page: file.subarray(at, end), content: file.subarray(start, end) });
    at = end;
  }
  const notes = Buffer.concat(pages.map(({ content }) => content));
  blankPlaces(notes);
  let at = 0;
  for (const { page, content } of pages) {
    notes.copy(content, 0, at, at + content.length);
    at += content.length;
    page.writeUInt32LE(0, 22);
    page.writeUInt32LE(checksum(page), 22);
  }
  return new Uint8Array(file);
}
