/** Going through a track's samples: which one shows when, and its bytes. */
import type { Mp4TrackTable } from '../types';
import { FileWindowReader } from './file-window';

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
  let low = 0;
  let high = keys.length;
  while (high - low > 1) {
    const middle = (low + high) >> 1;
    if (sampleTime(track, keys[middle]) <= seconds) low = middle;
    else high = middle;
  }
  return keys[low] ?? 0;
}

/** Samples this close together are read in one go, with what lies between them. */
const SMALL_GAP = 64 * 1024;
const MOST_AT_ONCE = 4 * 1024 * 1024;

/** Reads samples in order, and little else: sound lies in thin slices between the pictures of a video. */
export class SampleReader {
  private readonly reader: FileWindowReader;

  constructor(
    file: Blob,
    private readonly track: Mp4TrackTable,
  ) {
    this.reader = new FileWindowReader(file);
  }

  /** None when the file ends before the sample does. */
  async read(sample: number): Promise<Uint8Array | null> {
    const { off, size } = this.track;
    const bytes = await this.reader.get(off[sample], size[sample], () => this.stretch(sample));
    return bytes.length < size[sample] ? null : bytes;
  }

  /** How many bytes from this sample on are worth reading with it. */
  private stretch(first: number): number {
    const { off, size, n } = this.track;
    const start = off[first];
    let end = start + size[first];
    for (let i = first + 1; i < n && off[i] >= end && off[i] - end <= SMALL_GAP; i++) {
      if (off[i] + size[i] - start > MOST_AT_ONCE) break;
      end = off[i] + size[i];
    }
    return end - start;
  }
}
