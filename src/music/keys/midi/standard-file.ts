/** The Standard MIDI File as a form: chunks, tracks and times. */

export interface MidiEvent {
  tick: number;
  bytes: readonly number[];
}

/** Its notes are the drums of a kit. */
export const DRUM_CHANNEL = 9;

/** Ticks in a quarter note. */
export const DIVISION = 480;

const textBytes = (text: string) => [...text].map((letter) => letter.charCodeAt(0));

/** A number in that many bytes. */
export const bigEndian = (value: number, bytes: number) =>
  Array.from({ length: bytes }, (_, i) => (value >>> (8 * (bytes - 1 - i))) & 0xff);

/** In groups of seven bits, of which all but the last are marked. */
function variableLength(value: number): number[] {
  const bytes = [value & 0x7f];
  for (let rest = value >>> 7; rest > 0; rest >>>= 7) bytes.unshift((rest & 0x7f) | 0x80);
  return bytes;
}

function chunk(type: string, content: readonly number[]): number[] {
  return [...textBytes(type), ...bigEndian(content.length, 4), ...content];
}

function track(events: readonly MidiEvent[]): number[] {
  let now = 0;
  const bytes: number[] = [];
  for (const event of events) {
    bytes.push(...variableLength(event.tick - now), ...event.bytes);
    now = event.tick;
  }
  return [...bytes, 0, 0xff, 0x2f, 0];
}

const MAX_NAME_BYTES = 60;

export function trackName(name: string): MidiEvent {
  const bytes = new Uint8Array(MAX_NAME_BYTES);
  // It never cuts through a letter.
  const { written } = new TextEncoder().encodeInto(name, bytes);
  return { tick: 0, bytes: [0xff, 0x03, written, ...bytes.subarray(0, written)] };
}

/** Tempo and four quarters to a bar. */
export const tempoEvents = (bpm: number): readonly MidiEvent[] => [
  { tick: 0, bytes: [0xff, 0x51, 3, ...bigEndian(Math.round(60_000_000 / bpm), 3)] },
  { tick: 0, bytes: [0xff, 0x58, 4, 4, 2, 24, 8] },
];

/** Writes tracks whose events are in order. One alone makes a file of the simple form, which every program opens. */
export function midiFile(tracks: readonly (readonly MidiEvent[])[]): Uint8Array<ArrayBuffer> {
  const form = tracks.length > 1 ? 1 : 0;
  const header = chunk('MThd', [
    ...bigEndian(form, 2),
    ...bigEndian(tracks.length, 2),
    ...bigEndian(DIVISION, 2),
  ]);
  return new Uint8Array([header, ...tracks.map((events) => chunk('MTrk', track(events)))].flat());
}
