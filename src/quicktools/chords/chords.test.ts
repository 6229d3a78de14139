/*
 * Checks the chord generator from the spelling of chords to the exported file. A table compares
 * the names and notes that qtChordList makes. Progressions are drawn with a fixed function in
 * place of chance, so the results can be repeated. The MIDI bytes are read back by a separate
 * parser, and their notes are compared with the chords they were made from.
 */
import { type MidiData, parseMidi } from 'midi-file';
import { expect, test } from 'vitest';
import { qtMidi } from './midi';
import { CHORD_MOODS, CHORD_PROGRESSIONS, type ChordMode, newProgression } from './progressions';
import { type ChordLevel, qtChordList } from './spelling';

// The key counts semitones above C, so 2 is D and 9 is A. The notes are those of all chords in a
// row, without the bass; rows that leave them out check only the names.
test.each<[string, number, ChordMode, string, ChordLevel, string, (number[] | null)?]>([
  [
    'smooth triads',
    0,
    'major',
    'I V vi IV',
    'triad',
    'C G Am F',
    [60, 64, 67, 59, 62, 67, 57, 60, 64, 57, 60, 65],
  ],
  [
    'sevenths',
    0,
    'major',
    'ii7 V7 Imaj7',
    'seventh',
    'Dm7 G7 Cmaj7',
    [57, 60, 62, 65, 59, 62, 65, 67, 59, 60, 64, 67],
  ],
  [
    'ninths',
    0,
    'major',
    'ii7 V7 Imaj7',
    'rich',
    'Dm9 G9 Cmaj9',
    [53, 57, 60, 64, 74, 53, 57, 67, 71, 74, 60, 64, 67, 71, 74],
  ],
  ['a minor key with its own dominant', 2, 'minor', 'i ii° V i', 'seventh', 'Dm7 Em7b5 A7 Dm7'],
  ['diminished without a seventh', 2, 'minor', 'ii°7', 'triad', 'Edim'],
  ['no ninth above a diminished chord', 2, 'minor', 'ii°', 'rich', 'Em7b5'],
  ['suspended', 0, 'major', 'Vsus4', 'rich', 'Gsus4'],
  ['minor: only the fifth is dominant', 9, 'minor', 'VI VII', 'seventh', 'Fmaj7 Gmaj7'],
  ['flats in F', 5, 'major', 'IV bVII', 'triad', 'Bb Eb'],
  ['sharps in C', 0, 'major', 'bVII', 'triad', 'A#'],
  ['what is no chord', 0, 'major', 'I H vX V', 'triad', 'C G'],
])('chords: %s', (_, key, mode, progression, level, names, notes) => {
  const chords = qtChordList(key, mode, progression, level);
  expect(chords.map(({ name }) => name).join(' ')).toBe(names);
  if (notes) expect(chords.flatMap((chord) => chord.notes)).toEqual(notes);
});

test('every progression can be played, and the next one is another', () => {
  for (const mode of ['major', 'minor'] as const) {
    for (const [mood] of CHORD_MOODS) {
      for (const progression of CHORD_PROGRESSIONS[mode][mood]) {
        // Symbols that can't be read are dropped, as the table's last row shows, so an equal
        // length means that each one was understood.
        expect(qtChordList(0, mode, progression, 'rich')).toHaveLength(progression.split(' ').length);
        for (const chance of [0, 0.5, 0.999])
          expect(newProgression(mode, mood, progression, new Set(), () => chance)).not.toBe(progression);
      }
    }
  }
});

test('locked chords stay, and a short progression comes again beside them', () => {
  const long = 'I V vi iii IV I IV V';
  const drawn = newProgression('major', 'dark', long, new Set([1]), () => 0);
  // The four chords vi IV V iii come twice to fill eight places. Place 1 is locked and keeps its
  // V, where IV would have stood.
  expect(drawn).toBe('vi V V iii vi IV V iii');
});

test('another program reads the MIDI file', async () => {
  const chords = qtChordList(0, 'major', 'I V vi IV', 'triad');
  const file = new Uint8Array(await qtMidi(chords, 90, 'C major pop').arrayBuffer());
  const { header, tracks }: MidiData = parseMidi(file);
  // A minute has 60,000,000 microseconds; divided by 90 beats that is 666,667 for each.
  expect(header).toMatchObject({ format: 0, numTracks: 1, ticksPerBeat: 480 });
  const [track = []] = tracks;
  expect(track[0]).toMatchObject({ type: 'trackName', text: 'C major pop' });
  expect(track.find(({ type }) => type === 'setTempo')).toMatchObject({ microsecondsPerBeat: 666_667 });
  let tick = 0;
  const begins: [number, number][] = [];
  for (const event of track) {
    // The file holds the distance from event to event, so they are added up to get the time of
    // each. A bar is 4 * 480 = 1920 ticks, and the chords begin at 0, 1920, 3840 and 5760.
    tick += event.deltaTime;
    if (event.type === 'noteOn') begins.push([tick, event.noteNumber]);
  }
  expect(begins).toEqual(
    chords.flatMap(({ notes, bass }, i) => [...notes, bass].map((note) => [1920 * i, note])),
  );
  // The last event comes 24 ticks before the end of the fourth bar, at 7656.
  expect(tick).toBe(4 * 1920 - 24);
});
