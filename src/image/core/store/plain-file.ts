/**
 * Picture files are kept as they came, but for what they tell of people: where and when a photo was taken, with which
 * camera, who has worked on it. What its pixels need stays: colour profile and orientation.
 */

type Bytes = Uint8Array<ArrayBuffer>;

const text = (bytes: Bytes, at: number, length: number) =>
  String.fromCharCode(...bytes.subarray(at, at + length));
const view = ({ buffer, byteOffset, byteLength }: Bytes) => new DataView(buffer, byteOffset, byteLength);

const ORIENTATION = 0x0112;

/** 1 to 8, from a TIFF header and its first directory; 1 when there is none. */
export function orientationIn(tiff: Bytes): number {
  const data = view(tiff);
  if (tiff.length < 14) return 1;
  const little = text(tiff, 0, 2) === 'II';
  const first = data.getUint32(4, little);
  if (first + 2 > tiff.length) return 1;
  const count = data.getUint16(first, little);
  for (let i = 0; i < count; i++) {
    const at = first + 2 + 12 * i;
    if (at + 12 > tiff.length) break;
    if (data.getUint16(at, little) !== ORIENTATION) continue;
    const value = data.getUint16(at + 8, little);
    return value >= 1 && value <= 8 ? value : 1;
  }
  return 1;
}

/** A TIFF header with nothing but the orientation. */
function tiffWith(orientation: number): Bytes {
  const tiff = new Uint8Array(26);
  const data = view(tiff);
  tiff.set([0x4d, 0x4d, 0, 42]);
  data.setUint32(4, 8);
  data.setUint16(8, 1);
  data.setUint16(10, ORIENTATION);
  data.setUint16(12, 3);
  data.setUint32(14, 1);
  data.setUint16(18, orientation);
  return tiff;
}

const EXIF = Uint8Array.from('Exif\0\0', (letter) => letter.charCodeAt(0));

/** The part of a JPEG file that tells nothing but the orientation. */
export function exifWith(orientation: number): Bytes[] {
  const tiff = tiffWith(orientation);
  const length = 2 + EXIF.length + tiff.length;
  return [Uint8Array.of(0xff, 0xe1, length >> 8, length & 255), EXIF, tiff];
}

/** Where the scan that begins there ends: at the next marker that is no part of it. */
function afterScan(bytes: Bytes, from: number): number {
  for (let at = from; at + 1 < bytes.length; at++) {
    if (bytes[at] !== 0xff) continue;
    const next = bytes[at + 1]!;
    if (next !== 0 && next !== 0xff && (next < 0xd0 || next > 0xd7)) return at;
  }
  return bytes.length;
}

function plainJpeg(bytes: Bytes): Bytes[] | null {
  const data = view(bytes);
  const kept: Bytes[] = [];
  let orientation = 1;
  let at = 2;
  while (at + 4 <= bytes.length) {
    // Only a picture that is understood from part to part can be kept without loss.
    if (bytes[at] !== 0xff) return null;
    const marker = bytes[at + 1]!;
    // Before each marker there may be more of its first byte.
    if (marker === 0xff) {
      at++;
      continue;
    }
    // Whatever follows the end is another picture, with its own story.
    if (marker === 0xd9) break;
    const end = at + 2 + data.getUint16(at + 2);
    if (end > bytes.length) return null;
    const segment = bytes.subarray(at, end);
    const isExif = marker === 0xe1 && text(bytes, at + 4, 4) === 'Exif';
    if (isExif) orientation = orientationIn(segment.subarray(10));
    // Of the application's segments: JFIF, colour profile, Adobe's colour transform.
    const isNeeded =
      marker < 0xe0 ||
      marker === 0xe0 ||
      (marker === 0xe2 && text(bytes, at + 4, 11) === 'ICC_PROFILE') ||
      marker === 0xee ||
      (marker > 0xef && marker !== 0xfe);
    if (isNeeded) kept.push(segment);
    at = end;
    if (marker === 0xda) {
      const next = afterScan(bytes, end);
      kept.push(bytes.subarray(end, next));
      at = next;
    }
  }
  const exif: Bytes[] = [];
  if (orientation !== 1) {
    exif.push(...exifWith(orientation));
  }
  return [bytes.subarray(0, 2), ...exif, ...kept, Uint8Array.of(0xff, 0xd9)];
}

const TOLD_IN_PNG = ['tEXt', 'zTXt', 'iTXt', 'eXIf', 'tIME'];

function plainPng(bytes: Bytes): Bytes[] | null {
  const data = view(bytes);
  const kept: Bytes[] = [bytes.subarray(0, 8)];
  for (let at = 8; at + 12 <= bytes.length; ) {
    const end = at + 12 + data.getUint32(at);
    if (end > bytes.length) return null;
    const type = text(bytes, at + 4, 4);
    // Without its orientation the picture would lie on its side: such a file is made anew.
    if (type === 'eXIf' && orientationIn(bytes.subarray(at + 8, end - 4)) !== 1) return null;
    if (!TOLD_IN_PNG.includes(type)) kept.push(bytes.subarray(at, end));
    at = end;
    if (type === 'IEND') break;
  }
  return kept;
}

/** Says which of its parts a WebP file has; the fourth and third bit stand for what goes. */
const NOTES_IN_WEBP = 0b1100;

function plainWebp(bytes: Bytes): Bytes[] | null {
  const data = view(bytes);
  const kept: Bytes[] = [];
  for (let at = 12; at + 8 <= bytes.length; ) {
    const size = data.getUint32(at + 4, true);
    const end = at + 8 + size + (size % 2);
    if (end > bytes.length) return null;
    const type = text(bytes, at, 4);
    const part = bytes.slice(at, end);
    if (type === 'EXIF' && orientationIn(part.subarray(text(part, 8, 4) === 'Exif' ? 14 : 8)) !== 1)
      return null;
    if (type === 'VP8X') part[8]! &= ~NOTES_IN_WEBP;
    if (type !== 'EXIF' && type !== 'XMP ') kept.push(part);
    at = end;
  }
  const head = bytes.slice(0, 12);
  view(head).setUint32(
    4,
    kept.reduce((sum, part) => sum + part.length, 4),
    true,
  );
  return [head, ...kept];
}

const KINDS: Readonly<Record<string, { begins: string; plain(bytes: Bytes): Bytes[] | null } | undefined>> = {
  'image/jpeg': { begins: '\xff\xd8', plain: plainJpeg },
  'image/png': { begins: '\x89PNG', plain: plainPng },
  'image/webp': { begins: 'RIFF', plain: plainWebp },
};

/** `null` for a file that tells more than its pixels and can't be cleaned: its pixels get a new one. */
export async function plainFile(file: Blob): Promise<Blob | null> {
  const clean = KINDS[file.type];
  if (!clean) return null;
  const bytes = new Uint8Array(await file.arrayBuffer());
  if (text(bytes, 0, clean.begins.length) !== clean.begins) return null;
  try {
    const parts = clean.plain(bytes);
    return parts && new Blob(parts, { type: file.type });
  } catch {
    // It is cut off in the middle of a part.
    return null;
  }
}
