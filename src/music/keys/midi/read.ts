/** Reading the notes of MIDI files. */
import { readText } from '../../../shell';
import type { PianoRollNote } from '../state';
import { DRUM_CHANNEL } from './standard-file';

export interface MidiPart {
  name: string;
  notes: PianoRollNote[];
}

export interface MidiSong {
  bpm: number;
  parts: MidiPart[];
  /** Their notes mean the drums of a General MIDI kit, and belong to no part. */
  drums: PianoRollNote[];
  /** What the piano roll can't hold: it has one tempo, and four steps to a beat. */
  changesTempo: boolean;
  hasTriplets: boolean;
}

const DEFAULT_BPM = 120;

interface ReadNote {
  pitch: number;
  velocity: number;
  start: number;
  end: number;
}

interface ReadTrack {
  name: string;
  /** By channel, in the order in which they are first heard. */
  channels: Map<number, ReadNote[]>;
  /** The first one is the song's; others may follow. */
  tempos: number[];
}

/** Reads on and on; past the end it throws an error. */
class Reader {
  at = 0;

  constructor(private readonly view: DataView) {}

  get left(): number {
    return this.view.byteLength - this.at;
  }

  number(bytes: number): number {
    let value = 0;
    for (let i = 0; i < bytes; i++) value = value * 256 + this.view.getUint8(this.at++);
    return value;
  }

  variableLength(): number {
    let value = 0;
    for (let i = 0; i < 4; i++) {
      const byte = this.number(1);
      value = value * 128 + (byte & 0x7f);
      if (byte < 0x80) return value;
    }
    throw new Error('not midi');
  }

  /** A piece of its own, which is passed over here. */
  part(length: number): DataView {
    const piece = new DataView(this.view.buffer, this.view.byteOffset + this.at, length);
    this.at += length;
    return piece;
  }

  text(length: number): string {
    const { buffer, byteOffset } = this.part(length);
    return readText(new Uint8Array(buffer, byteOffset, length));
  }
}

function readTrack(reader: Reader): ReadTrack {
  const track: ReadTrack = { name: '', channels: new Map(), tempos: [] };
  /** Several of one pitch may sound at once, where the next begins before the last has ended. */
  const open = new Map<number, ReadNote[]>();
  let tick = 0;
  let status = 0;
  while (reader.left > 0) {
    tick += reader.variableLength();
    const byte = reader.number(1);
    if (byte === 0xff) readMeta(reader, track);
    else if (byte === 0xf0 || byte === 0xf7) reader.part(reader.variableLength());
    else {
      // Without the mark it is data, and the status is that of the last note or control.
      if (byte >= 0x80) status = byte;
      else reader.at--;
      if (status === 0) throw new Error('not midi');
      const kind = status & 0xf0;
      const pitch = reader.number(1);
      if (kind === 0xc0 || kind === 0xd0) continue;
      const velocity = reader.number(1);
      if (kind !== 0x80 && kind !== 0x90) continue;
      const channel = status & 0x0f;
      const key = channel * 256 + pitch;
      if (kind === 0x90 && velocity > 0) {
        const note = { pitch, velocity, start: tick, end: tick };
        if (!open.get(key)?.push(note)) open.set(key, [note]);
        if (!track.channels.has(channel)) track.channels.set(channel, []);
        continue;
      }
      const note = open.get(key)?.shift();
      if (!note) continue;
      track.channels.get(channel)?.push({ ...note, end: tick });
    }
  }
  return track;
}

function readMeta(reader: Reader, track: ReadTrack): void {
  const type = reader.number(1);
  const length = reader.variableLength();
  if (type === 0x03) track.name = reader.text(length);
  else if (type === 0x51 && length === 3) {
    track.tempos.push(Math.round(60_000_000 / Math.max(1, reader.number(3))));
  } else reader.part(length);
}

/** Notes that somebody has played lie anywhere: these are written ones, which begin after a third of a beat or half of that. */
function areTriplets(notes: readonly ReadNote[], beat: number): boolean {
  const isNear = (start: number, parts: number) => {
    const off = (start * parts) / beat;
    return Math.abs(off - Math.round(off)) * (beat / parts) <= beat / 96;
  };
  const between = notes.filter(({ start }) => !isNear(start, 4));
  return between.filter(({ start }) => isNear(start, 6)).length > between.length / 2;
}

/** The melodic parts of a file, one for each track and channel. It fails with "not midi" or "smpte". */
export function readMidi(bytes: Uint8Array): MidiSong {
  const file = new Reader(new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength));
  if (file.left < 14 || file.text(4) !== 'MThd') throw new Error('not midi');
  const header = new Reader(file.part(file.number(4)));
  header.number(2);
  const count = header.number(2);
  const division = header.number(2);
  if (division >= 0x8000) throw new Error('smpte');
  if (division === 0) throw new Error('not midi');

  const tracks: ReadTrack[] = [];
  while (tracks.length < count && file.left >= 8 && file.text(4) === 'MTrk') {
    tracks.push(readTrack(new Reader(file.part(file.number(4)))));
  }

  const step = division / 4;
  const noteOf = ({ pitch, velocity, start, end }: ReadNote): PianoRollNote => ({
    p: pitch,
    s: Math.round(start / step),
    l: Math.max(1, Math.round((end - start) / step)),
    v: Math.round((velocity / 127) * 100) / 100,
  });
  const parts = tracks.flatMap(({ name, channels }) =>
    [...channels]
      .filter(([channel, notes]) => channel !== DRUM_CHANNEL && notes.length > 0)
      .map(([channel, notes]) => ({
        name: channels.size > 1 ? `${name || 'Part'} ${channel + 1}` : name,
        notes: notes.map(noteOf),
      })),
  );
  const tempos = tracks.flatMap((track) => track.tempos);
  const notes = tracks.flatMap(({ channels }) => [...channels.values()].flat());
  return {
    bpm: tempos[0] ?? DEFAULT_BPM,
    changesTempo: new Set(tempos).size > 1,
    hasTriplets: areTriplets(notes, division),
    parts,
    drums: tracks.flatMap(({ channels }) => (channels.get(DRUM_CHANNEL) ?? []).map(noteOf)),
  };
}
