/** Where each sample of a track lies in the file and when it shows, laid out flat for the decoders. */
import type { Mp4TrackTable } from '../../types';
import type { Box, BoxBytes, Span } from './boxes';

export type SampleTables = Pick<Mp4TrackTable, 'n' | 'off' | 'size' | 'dts' | 'cts' | 'key' | 'breaksOff'>;

export function emptyTables(n = 0): SampleTables {
  return {
    n,
    off: new Float64Array(),
    size: new Uint32Array(),
    dts: new Float64Array(),
    cts: new Float64Array(),
    key: new Uint8Array(),
  };
}

/**
 * The tables of a "stbl" box; none when one that must be there is missing. With `countOnly` just their number:
 * uncompressed sound has a sample for every moment, millions a minute.
 */
export function readSampleTables(
  data: BoxBytes,
  stbl: Span,
  fileSize: number,
  countOnly: boolean,
): SampleTables | null {
  const stsz = data.find(stbl, 'stsz');
  const stsc = data.find(stbl, 'stsc');
  const stts = data.find(stbl, 'stts');
  const chunks = data.find(stbl, 'stco') ?? data.find(stbl, 'co64');
  if (!stsz || !stsc || !stts || !chunks) return null;

  const oneSize = data.u32(stsz.start + 4);
  const told = data.u32(stsz.start + 8);
  if (countOnly) return emptyTables(told);
  // A damaged count must not ask for more memory than the file could fill.
  const most = Math.floor(oneSize > 0 ? fileSize / oneSize : (stsz.end - stsz.start - 12) / 4);
  const count = Math.min(told, most);

  const size = new Uint32Array(count).fill(oneSize);
  if (oneSize === 0) for (let i = 0; i < count; i++) size[i] = data.u32(stsz.start + 12 + 4 * i);
  const off = new Float64Array(count);
  const placed = placeSamples(data, stsc, chunks, size, off);
  let n = 0;
  while (n < placed && off[n] + size[n] <= fileSize) n++;

  const dts = new Float64Array(n);
  let time = 0;
  eachOfRuns(data, stts, n, (i, delta) => {
    dts[i] = time;
    time += delta;
  });
  const cts = dts.slice();
  const ctts = data.find(stbl, 'ctts');
  if (ctts) eachOfRuns(data, ctts, n, (i, offset) => (cts[i] += offset | 0));

  const key = readKeys(data, stbl, n);
  const tables = { n, off: off.subarray(0, n), size: size.subarray(0, n), dts, cts, key };
  return n < placed ? { ...tables, breaksOff: true } : tables;
}

/** Samples lie back to back in chunks. Fills in their places and answers how many have one. */
function placeSamples(data: BoxBytes, stsc: Box, chunks: Box, size: Uint32Array, off: Float64Array): number {
  const runs = data.u32(stsc.start + 4);
  const chunkCount = data.u32(chunks.start + 4);
  const wide = chunks.type === 'co64';
  let sample = 0;
  let run = 0;
  for (let chunk = 0; chunk < chunkCount && sample < size.length && runs > 0; chunk++) {
    while (run + 1 < runs && data.u32(stsc.start + 8 + 12 * (run + 1)) <= chunk + 1) run++;
    let at = wide ? data.u64(chunks.start + 8 + 8 * chunk) : data.u32(chunks.start + 8 + 4 * chunk);
    const end = Math.min(size.length, sample + data.u32(stsc.start + 12 + 12 * run));
    for (; sample < end; sample++) {
      off[sample] = at;
      at += size[sample];
    }
  }
  return sample;
}

/** Goes through a table of (count, value) pairs, sample by sample. The last value holds for samples left over. */
function eachOfRuns(data: BoxBytes, box: Box, n: number, take: (sample: number, value: number) => void): void {
  const runs = data.u32(box.start + 4);
  let sample = 0;
  let value = 0;
  for (let run = 0; run < runs && sample < n; run++) {
    const end = Math.min(n, sample + data.u32(box.start + 8 + 8 * run));
    value = data.u32(box.start + 12 + 8 * run);
    while (sample < end) take(sample++, value);
  }
  while (sample < n) take(sample++, value);
}

/** Which samples can be decoded without those before them: all, where the file doesn't say. */
function readKeys(data: BoxBytes, stbl: Span, n: number): Uint8Array {
  const key = new Uint8Array(n);
  const stss = data.find(stbl, 'stss');
  if (!stss) return key.fill(1);
  const keys = data.u32(stss.start + 4);
  for (let i = 0; i < keys; i++) {
    const sample = data.u32(stss.start + 8 + 4 * i);
    if (sample >= 1 && sample <= n) key[sample - 1] = 1;
  }
  return key;
}
