/** Songs as MIDI files, for other music programs. */
import { clamp, counted, pickFiles, saveBlob, showToast } from '../../../shell';
import { givenName } from '../../projects/kinds';
import { replaceSong } from '../../projects/songs';
import { beatNotes } from '../beat-notes';
import type { InstrumentKey } from '../instruments/bank';
import { DRUM_PITCHES, kitPitch } from '../instruments/drum-kit';
import { ksUndoSong, songOf, type WrittenPart } from '../song';
import {
  KS,
  MAX_BPM,
  MAX_PARTS,
  MIN_BPM,
  type PianoRollNote,
  type PianoRollSong,
  SONG_BARS,
  STEPS_PER_BAR,
} from '../state';
import { type MidiSong, readMidi } from './read';
import { songToMidi } from './write';

/** What the song is called wherever it goes. */
export function songTitle(): string {
  // An empty name falls through to the tempo as well.
  return givenName('keys') || `Song ${KS.bpm} BPM`;
}

/**
 * The beat is not one of the song's parts, so it is added as a last one for the file alone.
 * `KS.parts` is copied into a new list and stays as it is; without any beat notes `KS` is written
 * directly.
 */
export async function ksWriteMidi(): Promise<void> {
  const beat: WrittenPart = { inst: 'drums', name: 'Beat', notes: KS.withBeat ? beatNotes() : [] };
  const song = beat.notes.length > 0 ? songOf([...KS.parts, beat]) : KS;
  await saveBlob(`${songTitle()}.mid`, new Blob([songToMidi(song)], { type: 'audio/midi' }));
}

/** For parts of which nothing else is known, one after the other. */
const INSTRUMENTS: readonly InstrumentKey[] = [
  'piano',
  'bass',
  'strings',
  'lead',
  'pad',
  'pluck',
  'epiano',
  'bell',
];
/**
 * C3. A part whose mean pitch is exactly this is no bass.
 */
const LOWEST_MELODY = 48;

/**
 * Pitches 40 and 50 have a mean of 45 and give a bass, whatever the index. Other parts take turns
 * through the list, the ninth starting again with the piano.
 */
function instrumentFor(notes: readonly PianoRollNote[], index: number): InstrumentKey {
  const mean = notes.reduce((sum, { p }) => sum + p, 0) / notes.length;
  return mean < LOWEST_MELODY ? 'bass' : (INSTRUMENTS[index % INSTRUMENTS.length] as InstrumentKey);
}

const isInRoll = ({ p }: PianoRollNote) => p >= KS.lo && p <= KS.hi;

/** A bass that goes below the roll is heard whole an octave higher, where that is enough. */
function raisedBass(notes: readonly PianoRollNote[]): readonly PianoRollNote[] {
  // Index 0 stands for the piano, so "bass" can come only from the low mean here. The part's real
  // index could give "bass" to a high part too.
  if (notes.every(isInRoll) || instrumentFor(notes, 0) !== 'bass') return notes;
  // It is all or nothing: if one note would still lie outside, the part keeps its pitches and
  // loses those notes later.
  const raised = notes.map((note) => ({ ...note, p: note.p + 12 }));
  return raised.every(isInRoll) ? raised : notes;
}

/** Drums that this program's kit doesn't have, and what comes nearest: cymbals, bongos and congas, bells, shakers, blocks. */
const NEAREST_DRUMS: readonly (readonly [drums: readonly number[], pitch: number])[] = [
  [[52, 53, 55, 59], DRUM_PITCHES.ohat],
  [[60, 62, 63, 65], DRUM_PITCHES.htom],
  [[61, 64, 66], DRUM_PITCHES.ltom],
  [[67, 68, 80, 81], DRUM_PITCHES.cow],
  [[69, 82], DRUM_PITCHES.hat],
  [[76, 77], DRUM_PITCHES.rim],
];

/** Drums of any kit as notes for this program's own. */
function forKit(drums: readonly PianoRollNote[]): PianoRollNote[] {
  // The kit's own notes and aliases go first, then the wider table. Pitch 52 becomes the open hat,
  // while 58 is in none of them and is dropped. Each note gives one or none, so comparing lengths
  // later tells whether drums were lost.
  return drums.flatMap((note) => {
    const p = kitPitch(note.p) ?? NEAREST_DRUMS.find(([drums]) => drums.includes(note.p))?.[1];
    return p === undefined ? [] : [{ ...note, p }];
  });
}

/** What the piano roll can hold of a file, and the names of what it can't. */
function songFrom({ bpm, parts, drums, changesTempo, hasTriplets }: MidiSong): {
  song: PianoRollSong;
  missing: string[];
} {
  const taken = parts.slice(0, MAX_PARTS);
  // The drums need a part of their own, so they are left out whole when melodic parts fill every
  // place.
  const kit = taken.length < MAX_PARTS ? forKit(drums) : [];
  // The step at which the last note ends, 0 if there are none. It is measured before notes outside
  // the roll are dropped.
  const end = [...taken.flatMap(({ notes }) => notes), ...kit].reduce(
    (latest, { s, l }) => Math.max(latest, s + l),
    0,
  );
  const longest = Math.max(...SONG_BARS);
  const bars = SONG_BARS.find((count) => count * STEPS_PER_BAR >= end) ?? longest;
  const steps = bars * STEPS_PER_BAR;
  let outside = 0;
  // A note that starts past the end goes; one that crosses it is shortened. With a length of 4 and
  // a start 2 steps before the end, 2 remain.
  const inSong = (notes: readonly PianoRollNote[]) =>
    notes.filter(({ s }) => s < steps).map((note) => ({ ...note, l: Math.min(note.l, steps - note.s) }));
  const written = taken.map(({ name, notes }, i): WrittenPart => {
    const playable = raisedBass(notes).filter(isInRoll);
    // Counts pitches alone. Notes lost past the last bar are reported separately, by `end >
    // steps`.
    outside += notes.length - playable.length;
    // The instrument is chosen from the notes as they were in the file: a bass with a mean of 40
    // would be at 52 once raised, and no longer count as one.
    return { inst: instrumentFor(notes, i), ...(name && { name }), notes: inSong(playable) };
  });
  if (kit.length > 0) written.push({ inst: 'drums', notes: inSong(kit) });
  // What doesn't apply gives an empty string, which the filter removes.
  const missing = [
    drums.length > kit.length ? `${kit.length > 0 ? 'some' : 'the'} drums` : '',
    parts.length > MAX_PARTS ? counted(parts.length - MAX_PARTS, 'more part') : '',
    end > steps ? `what comes after bar ${longest}` : '',
    outside > 0 ? `${counted(outside, 'note')} that ${outside === 1 ? 'is' : 'are'} too high or too low` : '',
    changesTempo ? 'tempo changes' : '',
    hasTriplets ? 'triplets' : '',
  ].filter(Boolean);
  return { song: songOf(written, { bpm: clamp(bpm, MIN_BPM, MAX_BPM), bars }), missing };
}

export async function openMidiFile(file: File): Promise<void> {
  try {
    const read = readMidi(new Uint8Array(await file.arrayBuffer()));
    if (read.parts.length === 0) {
      showToast('No notes found in that file.', 'warn');
      return;
    }
    const { song, missing } = songFrom(read);
    // Only the last extension is cut, so "my.song.mid" becomes "my.song". If the song wasn't
    // replaced, nothing is announced.
    if (!(await replaceSong(song, file.name.replace(/\.[^.]*$/, '')))) return;
    const opened = `Opened ${counted(song.parts.length, 'part')} from ${file.name}`;
    showToast(missing.length > 0 ? `${opened}. Left out: ${missing.join(', ')}.` : opened, '', {
      label: 'Undo',
      fn: ksUndoSong,
    });
  } catch {
    showToast("Couldn't read that MIDI file.", 'warn');
  }
}

export async function ksImportMidi(): Promise<void> {
  const [file] = await pickFiles({ accept: '.mid,.midi,audio/midi', multiple: false });
  // `file` is undefined when the list of picked files is empty.
  if (file) await openMidiFile(file);
}
