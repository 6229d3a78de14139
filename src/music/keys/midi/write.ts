/** The song as a MIDI file. */
import { INSTR } from '../instruments/bank';
import { DEFAULT_VELOCITY, type PianoRollPart, type PianoRollSong } from '../state';
import { DIVISION, DRUM_CHANNEL, type MidiEvent, midiFile, tempoEvents, trackName } from './standard-file';

const TICKS_PER_STEP = DIVISION / 4;

function channelOf({ inst }: PianoRollPart, index: number): number {
  if (INSTR[inst].drums) return DRUM_CHANNEL;
  return index < DRUM_CHANNEL ? index : (index + 1) % 16;
}

function partEvents(part: PianoRollPart, index: number): MidiEvent[] {
  const { name, notes } = part;
  const channel = channelOf(part, index);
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
