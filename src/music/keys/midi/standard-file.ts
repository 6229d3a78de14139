/** The Standard MIDI File as a form: chunks, tracks and times. */

export interface MidiEvent {
  tick: number;
  bytes: readonly number[];
}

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

/** Writes tracks whose events are in order. */
export function midiFile(tracks: readonly (readonly MidiEvent[])[]): Uint8Array<ArrayBuffer> {
  const header = chunk('MThd', [...bigEndian(1, 2), ...bigEndian(tracks.length, 2), ...bigEndian(DIVISION, 2)]);
  return new Uint8Array([header, ...tracks.map((events) => chunk('MTrk', track(events)))].flat());
}
