/** The song as a MIDI file. */
import { DEFAULT_VELOCITY, type PianoRollPart, type PianoRollSong } from '../state';
import { DIVISION, type MidiEvent, midiFile, tempoEvents, trackName } from './standard-file';

const TICKS_PER_STEP = DIVISION / 4;
const DRUM_CHANNEL = 9;

function partEvents({ name, notes }: PianoRollPart, index: number): MidiEvent[] {
  const channel = index < DRUM_CHANNEL ? index : (index + 1) % 16;
  // A note ends a tick early, and ends come first: so the next one of the same pitch isn't cut off.
  const ends = notes.map(({ p, s, l }) => ({
    tick: (s + l) * TICKS_PER_STEP - 1,
    bytes: [0x80 | channel, p, 0],
  }));
  const begins = notes.map(({ p, s, v = DEFAULT_VELOCITY }) => ({
    tick: s * TICKS_PER_STEP,
    // 0 would mean that the note ends.
    bytes: [0x90 | channel, p, Math.max(1, Math.round(v * 127))],
  }));
  return [trackName(name), ...[...ends, ...begins].sort((a, b) => a.tick - b.tick)];
}

export function songToMidi({ bpm, parts }: Pick<PianoRollSong, 'bpm' | 'parts'>): Uint8Array<ArrayBuffer> {
  return midiFile([tempoEvents(bpm), ...parts.map(partEvents)]);
}
