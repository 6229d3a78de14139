/*
 * Feeds hand-built bytes to plainFile and checks what comes back. The first test makes a whole
 * JPEG, reads the result as one string and looks for what must stay and what must be gone. The
 * second gives files that plainFile answers with null, each for a different reason.
 */
import { expect, test } from 'vitest';
import { plainFile } from './plain-file';

const ascii = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));
/**
 * Latin1 turns each byte into one character, so that patterns can be matched against raw bytes.
 */
const bytesOf = async (file: Blob | null) => Buffer.from(await file!.arrayBuffer()).toString('latin1');

/**
 * The length counts its own two bytes but not the marker: 'tables' has 6 letters, so 0, 8 is
 * written.
 */
function segment(marker: number, ...content: (string | number[])[]): number[] {
  const body = content.flatMap((part) => (typeof part === 'string' ? [...ascii(part)] : part));
  const length = body.length + 2;
  return [0xff, marker, length >> 8, length & 255, ...body];
}

/** Intel's order of bytes, orientation 6, and a note that tells too much. */
const TIFF = [
  ...[0x49, 0x49, 42, 0, 8, 0, 0, 0, 1, 0],
  ...[0x12, 0x01, 3, 0, 1, 0, 0, 0, 6, 0, 0, 0],
  ...[0, 0, 0, 0],
  ...ascii('48.2 N 16.4 E'),
];

test('a photo keeps its pixels, colours and orientation, and tells no place', async () => {
  // Neither 0xff 0 nor 0xff 0xd0 ends a scan: afterScan has to pass over both.
  const scan = [...segment(0xda, [1, 1, 0, 0, 63, 0]), 1, 0xff, 0, 2, 0xff, 0xd0, 3];
  const photo = [
    ...[0xff, 0xd8],
    ...segment(0xe1, 'Exif\0\0', TIFF),
    ...segment(0xe1, 'http://ns.adobe.com/xap/1.0/\0 by Ann'),
    ...segment(0xe2, 'ICC_PROFILE\0 colours'),
    ...segment(0xfe, 'my comment'),
    ...[0xff, 0xff],
    ...segment(0xdb, 'tables'),
    ...scan,
    ...segment(0xc4, 'more tables'),
    ...scan,
    ...[0xff, 0xd9],
    ...ascii('a second picture of Ann'),
  ];
  const plain = await bytesOf(await plainFile(new Blob([new Uint8Array(photo)], { type: 'image/jpeg' })));
  expect(plain).not.toMatch(/48\.2|Ann|comment/);
  expect(plain).toMatch(/ICC_PROFILE.*tables.*more tables/s);
  // Two untouched scans cut the text into three pieces.
  expect(plain.split(Buffer.from(scan).toString('latin1'))).toHaveLength(3);
  expect(plain.endsWith('\xff\xd9')).toBe(true);
  // The orientation was read in Intel's order and is written anew with the high byte first: tag
  // 0x0112, type 3, one value, 6.
  expect(plain).toContain('Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06');
});

test('files that are damaged or can tell more than their pixels get new ones', async () => {
  // The length reads as 200 * 256 = 51200, far beyond these 7 bytes.
  const cut = new Uint8Array([0xff, 0xd8, 0xff, 0xe1, 200, 0, 1]);
  expect(await plainFile(new Blob([cut], { type: 'image/jpeg' }))).toBeNull();
  // After the tables come two zeros where a marker has to begin with 0xff.
  const odd = new Uint8Array([0xff, 0xd8, ...segment(0xdb, 'tables'), 0, 0, ...segment(0xda, 'scan'), 1, 2]);
  expect(await plainFile(new Blob([odd], { type: 'image/jpeg' }))).toBeNull();
  expect(await plainFile(new Blob([cut], { type: 'image/png' }))).toBeNull();
  // The beginning fits, but the size can't be written into a head of 4 bytes: that throws, and
  // plainFile turns it into null.
  expect(await plainFile(new Blob(['RIFF'], { type: 'image/webp' }))).toBeNull();
});
