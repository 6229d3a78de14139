/** Colour tables, transcripts and chapter titles as projects keep them. */
import * as v from 'valibot';
import type { TimedWord } from '../../../audio/dsp';
import { timedWord } from '../tables/saved';
import type { CubeLut } from '../types';

/**
 * At this edge a table has 256³ × 4 = 67,108,864 numbers, the most that is read.
 */
const LARGEST_EDGE = 256;

/** Lists of numbers as JSON has them: typed arrays were once written as records. */
function listOf(value: unknown): readonly number[] | null {
  if (ArrayBuffer.isView(value)) return value as unknown as readonly number[];
  if (Array.isArray(value)) return value as number[];
  // Index keys come out in ascending order, so {"0":5,"1":9} gives [5, 9].
  return typeof value === 'object' && value !== null ? (Object.values(value) as number[]) : null;
}

/**
 * An entry that fails the checks is left out by itself; the other tables are still read.
 */
export function readLuts(raw: unknown): Record<string, CubeLut> {
  if (typeof raw !== 'object' || raw === null) return {};
  const luts: [string, CubeLut][] = [];
  for (const [key, value] of Object.entries(raw as Record<string, Partial<CubeLut> | null>)) {
    const n = Number(value?.n);
    const data = listOf(value?.data);
    // An edge of 2 needs exactly 2³ × 4 = 32 numbers. Without data the length is undefined, which
    // equals no count, so that entry goes, too.
    if (!value || !Number.isInteger(n) || n < 2 || n > LARGEST_EDGE || data?.length !== n ** 3 * 4) continue;
    const half = listOf(value.h);
    const lut: CubeLut = {
      name: String(value.name ?? 'LUT'),
      n,
      data: data instanceof Uint8Array ? data : Uint8Array.from(data),
      h: half?.length === data.length ? (half instanceof Uint16Array ? half : Uint16Array.from(half)) : null,
    };
    luts.push([key, lut]);
  }
  return Object.fromEntries(luts);
}

/** The same for a file, which is JSON. */
export function writeLuts(luts: Readonly<Record<string, CubeLut>>): object {
  // JSON would write a typed array as a record of its indexes, so each is spread into a plain
  // list. A null `h` stays null.
  const plain = Object.entries(luts).map(([key, { name, n, data, h }]) => [
    key,
    { name, n, data: [...data], h: h && [...h] },
  ]);
  return Object.fromEntries(plain);
}

/**
 * The fallback works per entry: one damaged transcript becomes an empty list, and the others stay.
 */
const Words = v.record(v.string(), v.fallback(v.array(timedWord), []));
const Titles = v.record(v.string(), v.fallback(v.string(), ''));

export function readTranscripts(raw: unknown): Record<string, TimedWord[]> {
  const read = v.safeParse(Words, raw);
  return read.success ? read.output : {};
}

export function readChapters(raw: unknown): Record<string, string> {
  const read = v.safeParse(Titles, raw);
  return read.success ? read.output : {};
}
