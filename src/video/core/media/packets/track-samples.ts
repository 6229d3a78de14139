/** The packets of MP4 files, whose tables say where each sample lies and when it shows. */
import { firstPlace } from '../../../../shell';
import type { Mp4TrackTable } from '../../types';
import { FileWindowReader } from './file-window';
import type { SoundPacket, VideoPacket } from './packets';

/** When a sample shows, in seconds as the media element counts them. */
export function sampleTime(track: Mp4TrackTable, sample: number): number {
  return (track.cts[sample] - track.mediaStart + (track.delay ?? 0)) / track.timescale;
}

const keyLists = new WeakMap<Uint8Array, Uint32Array>();

function keySamples({ key }: Mp4TrackTable): Uint32Array {
  let keys = keyLists.get(key);
  if (!keys) {
    keys = new Uint32Array(key.reduce((sum, one) => sum + one, 0));
    let n = 0;
    for (let i = 0; i < key.length; i++) if (key[i]) keys[n++] = i;
    keyLists.set(key, keys);
  }
  return keys;
}

/** The last sample up to this time that can be decoded by itself; the track's first one before all of them. */
export function keySampleBefore(track: Mp4TrackTable, seconds: number): number {
  const keys = keySamples(track);
  const later = firstPlace(keys.length, (i) => sampleTime(track, keys[i]) > seconds);
  return keys[Math.max(0, later - 1)] ?? 0;
}

/** The kind of a slice that needs nothing from before it, in H.264. */
const WHOLE_PICTURE = 5;

/** The same, among those that surely need no others. Ones that do aren't called keys any more. */
export async function sureKeyBefore(file: Blob, track: Mp4TrackTable, seconds: number): Promise<number> {
  for (;;) {
    const sample = keySampleBefore(track, seconds);
    if (sample === keySamples(track)[0] || track.cfg?.type !== 'avcC') return sample;
    const { off, size, cfg } = track;
    const data = new Uint8Array(await file.slice(off[sample], off[sample] + size[sample]).arrayBuffer());
    if (holdsUnit(data, ((cfg.data[4] ?? 3) & 3) + 1, WHOLE_PICTURE)) return sample;
    track.key[sample] = 0;
    keyLists.delete(track.key);
  }
}

/** Whether one of a sample's units, each of which follows its length, is of this kind. */
function holdsUnit(data: Uint8Array, lengthBytes: number, kind: number): boolean {
  for (let at = 0; at + lengthBytes < data.length; ) {
    let length = 0;
    for (let i = 0; i < lengthBytes; i++) length = length * 256 + data[at + i];
    at += lengthBytes;
    if ((data[at] & 31) === kind) return true;
    at += length;
  }
  return false;
}

/** The first sample that begins at or after a time, in a track whose samples show in the order of the file. */
function firstSampleFrom(track: Mp4TrackTable, seconds: number): number {
  return firstPlace(track.n, (i) => sampleTime(track, i) >= seconds);
}

/** Pictures in the order of decoding, from a key sample on. A file that breaks off gives what it has. */
export async function* pictureSamples(
  file: Blob,
  track: Mp4TrackTable,
  first: number,
): AsyncGenerator<VideoPacket, void, undefined> {
  const { dts, key, n, timescale } = track;
  for await (const [i, data] of readSamples(file, track, first)) {
    const duration = i + 1 < n ? Math.max(0, dts[i + 1] - dts[i]) / timescale : 0;
    yield { time: sampleTime(track, i), duration, key: key[i] === 1, data };
  }
}

/** The table of those samples alone that begin between two times. */
export function tableBetween(track: Mp4TrackTable, from: number, to: number): Mp4TrackTable {
  const [first, end] = [firstSampleFrom(track, from), firstSampleFrom(track, to)];
  const { off, size, dts, cts, key } = track;
  return {
    ...track,
    n: end - first,
    off: off.slice(first, end),
    size: size.slice(first, end),
    dts: dts.slice(first, end),
    cts: cts.slice(first, end),
    key: key.slice(first, end),
  };
}

export async function* soundSamples(
  file: Blob,
  track: Mp4TrackTable,
  from: number,
  to: number,
): AsyncGenerator<SoundPacket, void, undefined> {
  for await (const [i, data] of readSamples(file, track, firstSampleFrom(track, from))) {
    const time = sampleTime(track, i);
    if (time > to) return;
    yield { time, data };
  }
}

/** Samples this close together are read in one go, with what lies between them. */
const SMALL_GAP = 64 * 1024;
/** Who wants a single picture needs little; who goes on gets more each time. */
const FIRST_READ = 512 * 1024;
const LARGEST_READ = 8 * FIRST_READ;

/** Reads samples in order, and little else: sound lies in thin slices between the pictures of a video. */
async function* readSamples(
  file: Blob,
  { off, size, n }: Mp4TrackTable,
  first: number,
): AsyncGenerator<[sample: number, data: Uint8Array], void, undefined> {
  const reader = new FileWindowReader(file);
  let most = FIRST_READ;
  for (let i = first; i < n; i++) {
    const stretch = () => {
      let end = off[i] + size[i];
      for (let next = i + 1; next < n; next++) {
        if (off[next] < end || off[next] > end + SMALL_GAP) break;
        if (off[next] + size[next] > off[i] + most) break;
        end = off[next] + size[next];
      }
      most = Math.min(2 * most, LARGEST_READ);
      return end - off[i];
    };
    const data = await reader.get(off[i], size[i], stretch);
    if (data.length < size[i]) return;
    yield [i, data];
  }
}
