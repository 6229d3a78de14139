/**
 * Shared designs: "WZDS", the length of a header, the header as JSON, then the files that the design shows, one after
 * another. Numbers are little-endian.
 */
import * as v from 'valibot';

const MAGIC = 'WZDS';
const START = 8;
/** A design of a thousand layers has some hundred kilobytes. */
const LONGEST_HEADER = 20_000_000;

export interface DesignFile {
  readonly id: string;
  readonly blob: Blob;
}

/** Whose place these fields tell of is the maker's alone; music has a file of its own, which isn't shared. */
const PRIVATE = ['music', 'room', 'smartOf'] as const;

function ownDocument(doc: object): object {
  const copy: Record<string, unknown> = structuredClone({ ...doc });
  for (const field of PRIVATE) delete copy[field];
  return copy;
}

export function packDesign(doc: object, files: readonly DesignFile[]): Blob {
  const blobs = files.map(({ id, blob }) => ({ id, type: blob.type || 'image/png', len: blob.size }));
  const header = new TextEncoder().encode(JSON.stringify({ v: 1, doc: ownDocument(doc), blobs }));
  const start = new Uint8Array(START);
  start.set(new TextEncoder().encode(MAGIC));
  new DataView(start.buffer).setUint32(4, header.length, true);
  return new Blob([start, header, ...files.map(({ blob }) => blob)], { type: 'application/x-velmoran-design' });
}

const Header = v.object({
  doc: v.record(v.string(), v.unknown()),
  blobs: v.array(v.object({ id: v.string(), len: v.pipe(v.number(), v.safeInteger(), v.minValue(0)) })),
});

/** Known by their first bytes, whatever the package calls them: pictures and clips, and nothing that could run. */
const TYPES: readonly (readonly [RegExp, string])[] = [
  [/^\x89PNG/, 'image/png'],
  [/^\xff\xd8\xff/, 'image/jpeg'],
  [/^GIF8/, 'image/gif'],
  [/^RIFF.{4}WEBP/s, 'image/webp'],
  [/^.{4}ftyp/s, 'video/mp4'],
  [/^.E\xdf\xa3/s, 'video/webm'],
];
const NEEDED_TO_KNOW = 12;

/** The file under its true type; none for what can't be a part of a shared design. */
export async function typed(file: Blob): Promise<Blob | null> {
  const bytes = new Uint8Array(await file.slice(0, NEEDED_TO_KNOW).arrayBuffer());
  const text = String.fromCharCode(...bytes);
  // Phones' photos begin like clips do.
  const type = /^.{4}ftyp(?:hei|hev|mif|msf|avi)/s.test(text)
    ? undefined
    : TYPES.find(([start]) => start.test(text))?.[1];
  return type ? file.slice(0, file.size, type) : null;
}

/** The record of a saved design. Fails for whatever is no whole package. */
export async function unpackDesign(file: Blob): Promise<{ doc: object; bm: Record<string, Blob> }> {
  const start = await file.slice(0, START).arrayBuffer();
  const isOurs = new TextDecoder().decode(start.slice(0, 4)) === MAGIC;
  const length = start.byteLength === START ? new DataView(start).getUint32(4, true) : 0;
  if (!isOurs || length > LONGEST_HEADER || START + length > file.size) throw new Error('not a design');
  const { blobs, doc } = v.parse(Header, JSON.parse(await file.slice(START, START + length).text()));
  const whole = blobs.reduce((sum, { len }) => sum + len, START + length);
  if (whole !== file.size) throw new Error('not a design');
  let at = START + length;
  const files: [string, Blob][] = [];
  for (const { id, len } of blobs) {
    const part = await typed(file.slice(at, at + len));
    if (!part) throw new Error('not a design');
    files.push([id, part]);
    at += len;
  }
  return { doc: ownDocument(doc), bm: Object.fromEntries(files) };
}
