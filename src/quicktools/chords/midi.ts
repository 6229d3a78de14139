/** Chords as a MIDI file, for other music programs. */
import { DIVISION, type MidiEvent, midiFile, tempoEvents, trackName } from '../../music';
import type { SpelledChord } from './spelling';

const BAR = 4 * DIVISION;
/** Chords end a little before the next one, or notes that both have would be cut off. */
const GAP = 24;
const VOLUMES = { chord: 78, bass: 92 } as const;

/** One bar for each chord. */
export function qtMidi(chords: readonly SpelledChord[], bpm: number, name: string): Blob {
  const events: MidiEvent[] = [
    trackName(name),
    ...tempoEvents(bpm),
    // A piano.
    { tick: 0, bytes: [0xc0, 0] },
  ];
  for (const [i, { notes, bass }] of chords.entries()) {
    const sounding = [...notes.map((note) => [note, VOLUMES.chord]), [bass, VOLUMES.bass]] as const;
    for (const [note, volume] of sounding) events.push({ tick: i * BAR, bytes: [0x90, note!, volume!] });
    for (const [note] of sounding) events.push({ tick: (i + 1) * BAR - GAP, bytes: [0x80, note!, 0] });
  }
  return new Blob([midiFile([events])], { type: 'audio/midi' });
}
