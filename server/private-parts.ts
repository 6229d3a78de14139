/** Takes out of files where they were made: phones write that into photos and recordings. */
import { plainFile } from '../src/image/core/store/plain-file';
import { aboutKind, type FileKind } from './file-kinds';
import { withoutPlaceInFlac, withoutPlaceInMp3, withoutPlaceInOgg } from './sound-tags';

/** As ISO 6709 has it: "+52.3702+004.8952+012.0/". */
const PLACE = /[+-]\d{2,6}(?:\.\d+)?[+-]\d{3,7}(?:\.\d+)?(?:[+-]\d+(?:\.\d+)?)?(?:CRS\w+)?\//g;

/** All lengths stay. */
function blankPlaces(part: Buffer): void {
  const zeros = (place: string) => place.replace(/\d/g, '0');
  part.write(part.toString('latin1').replace(PLACE, zeros), 'latin1');
}

/** An older form holds the place as numbers, behind a name. */
function blankOldPlaces(moov: Buffer): void {
  for (let at = moov.indexOf('loci'); at >= 4; at = moov.indexOf('loci', at + 4)) {
    const size = moov.readUInt32BE(at - 4);
    if (size < 20 || size > 2000 || at - 4 + size > moov.length) continue;
    moov.fill(0, at + 8, at - 4 + size);
  }
}

/** MP4, MOV and M4A: what isn't sound or picture itself lies in a box of its own. */
function withoutPlace(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const file = Buffer.from(bytes);
  for (let at = 0; at + 8 <= file.length; ) {
    let size = file.readUInt32BE(at);
    if (size === 1 && at + 16 <= file.length) size = Number(file.readBigUInt64BE(at + 8));
    if (size === 0) size = file.length - at;
    if (size < 8) break;
    const box = file.subarray(at, Math.min(file.length, at + size));
    if (box.toString('latin1', 4, 8) !== 'mdat') {
      blankPlaces(box);
      blankOldPlaces(box);
    }
    at += size;
  }
  return new Uint8Array(file);
}

/** Its sound and pictures hold nothing by chance that reads like a place. */
function withoutPlaceInWebm(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const file = Buffer.from(bytes);
  blankPlaces(file);
  return new Uint8Array(file);
}

const PLACES: Partial<Record<FileKind, typeof withoutPlace>> = {
  mp4: withoutPlace,
  webm: withoutPlaceInWebm,
  mp3: withoutPlaceInMp3,
  flac: withoutPlaceInFlac,
  ogg: withoutPlaceInOgg,
};

/** Of pictures that are made anew, in one upload: a small file can hold so many that it takes half an hour. */
export const MOST_PIXELS = 60_000_000;

/** The same picture or recording without what it tells of people; fails for one that can't be read. */
export async function withoutPrivateParts(
  bytes: Uint8Array<ArrayBuffer>,
  kind: FileKind,
  pixels = { left: MOST_PIXELS },
): Promise<Uint8Array<ArrayBuffer>> {
  const read = PLACES[kind];
  if (read) return read(bytes);
  if (kind !== 'png' && kind !== 'jpeg' && kind !== 'webp') return bytes;
  const plain = await plainFile(new Blob([bytes], { type: aboutKind(kind).type }));
  if (plain) return new Uint8Array(await plain.arrayBuffer());
  // Its pixels get a new file, turned as the old one says.
  const { default: sharp } = await import('sharp');
  const { width, height } = await sharp(bytes, { limitInputPixels: MOST_PIXELS }).metadata();
  pixels.left -= width * height;
  if (pixels.left < 0) throw new Error('There is too much to make anew.');
  const picture = sharp(bytes, { limitInputPixels: MOST_PIXELS }).rotate();
  // For a PNG, any quality would mean 256 colours, and a long search for them.
  return new Uint8Array(await picture.toFormat(kind, kind === 'png' ? {} : { quality: 92 }).toBuffer());
}
