/** Samples of files that were written piece by piece: recordings, streams. Their tables lie in "moof" boxes. */
import type { Mp4TrackTable } from '../../types';
import type { FileWindowReader } from '../packets/file-window';
import { type Box, BoxBytes, type Span } from './boxes';
import type { SampleTables } from './sample-tables';
import { topLevelBoxes } from './top-level';

interface Defaults {
  duration: number;
  size: number;
  flags: number;
}
const NO_DEFAULTS: Defaults = { duration: 0, size: 0, flags: 0 };
const NOT_A_KEY = 0x1_0000;
/** In one run, of samples that take no room in it: nothing else would stop a damaged count. */
const MOST_PLAIN_SAMPLES = 1_000_000;

/** A track whose samples are being gathered, after those that the file's own tables hold. */
class Gathered {
  private readonly off: number[];
  private readonly size: number[];
  private readonly dts: number[];
  private readonly cts: number[];
  private readonly key: number[];
  private n: number;
  /** Where the next fragment begins if it doesn't say so. */
  end: number;

  constructor(private readonly track: Mp4TrackTable) {
    this.off = [...track.off];
    this.size = [...track.size];
    this.dts = [...track.dts];
    this.cts = [...track.cts];
    this.key = [...track.key];
    this.n = track.n;
    this.end = track.n > 0 ? track.duration * track.timescale : 0;
  }

  add(off: number, size: number, dts: number, cts: number, key: boolean): void {
    this.n++;
    if (!this.track.codec) return;
    this.off.push(off);
    this.size.push(size);
    this.dts.push(dts);
    this.cts.push(cts);
    this.key.push(key ? 1 : 0);
  }

  /** Gives the track its tables, unless no fragment brought anything. */
  finish(): void {
    const { track } = this;
    if (this.n < 2 || this.n === track.n) return;
    const key = Uint8Array.from(this.key);
    if (key.length > 0 && !key.includes(1)) key[0] = 1;
    const tables: SampleTables = {
      n: this.n,
      off: Float64Array.from(this.off),
      size: Uint32Array.from(this.size),
      dts: Float64Array.from(this.dts),
      cts: Float64Array.from(this.cts),
      key,
    };
    Object.assign(track, tables, {
      fragmented: true,
      duration: Math.max(track.duration, this.end / track.timescale),
    });
  }
}

/** Reads every fragment of the file and completes the tables of these tracks. */
export async function readFragments(
  reader: FileWindowReader,
  movie: BoxBytes,
  mvex: Span | undefined,
  tracks: readonly Mp4TrackTable[],
): Promise<void> {
  const defaults = new Map<number, Defaults>();
  if (mvex) {
    for (const trex of movie.boxes(mvex)) {
      if (trex.type !== 'trex') continue;
      const [duration, size, flags] = [12, 16, 20].map((at) => movie.u32(trex.start + at));
      defaults.set(movie.u32(trex.start + 4), { duration, size, flags });
    }
  }
  const gathered = new Map(tracks.map((track) => [track.id, new Gathered(track)]));
  for await (const box of topLevelBoxes(reader)) {
    if (box.type !== 'moof') continue;
    const data = new BoxBytes(await reader.get(box.start, box.end - box.start));
    let dataEnd = box.offset;
    try {
      for (const traf of data.boxes(data.all)) {
        if (traf.type === 'traf')
          dataEnd = readTrackFragment(data, traf, box.offset, dataEnd, defaults, gathered);
      }
    } catch (error) {
      if (!(error instanceof RangeError)) throw error;
      // A recording that broke off ends in half a fragment: what came before it is fine.
      break;
    }
  }
  for (const track of gathered.values()) track.finish();
}

/** Answers where the fragment's data ends, which is where the next one's begins if it doesn't say so. */
function readTrackFragment(
  data: BoxBytes,
  traf: Box,
  moofOffset: number,
  previousEnd: number,
  defaults: ReadonlyMap<number, Defaults>,
  gathered: ReadonlyMap<number, Gathered>,
): number {
  const tfhd = data.find(traf, 'tfhd');
  if (!tfhd) return previousEnd;
  const flags = data.flags(tfhd.start);
  const id = data.u32(tfhd.start + 4);
  let at = tfhd.start + 8;
  let base = flags & 0x2_0000 ? moofOffset : previousEnd;
  if (flags & 0x1) {
    base = data.u64(at);
    at += 8;
  }
  if (flags & 0x2) at += 4;
  const own = { ...(defaults.get(id) ?? NO_DEFAULTS) };
  for (const [flag, name] of [
    [0x8, 'duration'],
    [0x10, 'size'],
    [0x20, 'flags'],
  ] as const) {
    if (!(flags & flag)) continue;
    own[name] = data.u32(at);
    at += 4;
  }

  const track = gathered.get(id);
  const tfdt = data.find(traf, 'tfdt');
  let time = track?.end ?? 0;
  if (tfdt) time = data.u8(tfdt.start) === 1 ? data.u64(tfdt.start + 4) : data.u32(tfdt.start + 4);

  let place = base;
  for (const trun of data.boxes(traf)) {
    if (trun.type !== 'trun') continue;
    const run = readRun(data, trun, base, place, time, own, track);
    place = run.place;
    time = run.time;
  }
  if (track) track.end = time;
  return place;
}

function readRun(
  data: BoxBytes,
  trun: Box,
  base: number,
  place: number,
  time: number,
  defaults: Defaults,
  track: Gathered | undefined,
): { place: number; time: number } {
  const flags = data.flags(trun.start);
  const count = data.u32(trun.start + 4);
  let at = trun.start + 8;
  const next = () => {
    at += 4;
    return data.u32(at - 4);
  };
  if (flags & 0x1) place = base + (next() | 0);
  const firstFlags = flags & 0x4 ? next() : undefined;
  if (!(flags & 0xf00) && count > MOST_PLAIN_SAMPLES)
    throw new RangeError('A fragment counts too many samples.');
  for (let i = 0; i < count; i++) {
    const duration = flags & 0x100 ? next() : defaults.duration;
    const size = flags & 0x200 ? next() : defaults.size;
    const ownFlags = flags & 0x400 ? next() : defaults.flags;
    // The first version has none below zero; some wrote them nevertheless, and none is as large as that would be.
    const offset = flags & 0x800 ? next() | 0 : 0;
    const key = !((i === 0 ? (firstFlags ?? ownFlags) : ownFlags) & NOT_A_KEY);
    track?.add(place, size, time, time + offset, key);
    place += size;
    time += duration;
  }
  return { place, time };
}
