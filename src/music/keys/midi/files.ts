/** Songs as MIDI files, for other music programs. */
import { clamp, counted, pickFiles, saveBlob, showToast } from '../../../shell';
import { replaceSong } from '../../projects/songs';
import type { InstrumentKey } from '../instruments/bank';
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
  return `Song ${KS.bpm} BPM`;
}

export async function ksWriteMidi(): Promise<void> {
  await saveBlob(`${songTitle()}.mid`, new Blob([songToMidi(KS)], { type: 'audio/midi' }));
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
const LOWEST_MELODY = 48;

function instrumentFor(notes: readonly PianoRollNote[], index: number): InstrumentKey {
  const mean = notes.reduce((sum, { p }) => sum + p, 0) / notes.length;
  return mean < LOWEST_MELODY ? 'bass' : (INSTRUMENTS[index % INSTRUMENTS.length] as InstrumentKey);
}

/** What the piano roll can hold of a file, and the names of what it can't. */
function songFrom({ bpm, parts, hasDrums }: MidiSong): { song: PianoRollSong; missing: string[] } {
  const taken = parts.slice(0, MAX_PARTS);
  const end = taken.flatMap(({ notes }) => notes).reduce((latest, { s, l }) => Math.max(latest, s + l), 0);
  const longest = Math.max(...SONG_BARS);
  const bars = SONG_BARS.find((count) => count * STEPS_PER_BAR >= end) ?? longest;
  const steps = bars * STEPS_PER_BAR;
  let outside = 0;
  const written = taken.map(({ name, notes }, i): WrittenPart => {
    const playable = notes.filter(({ p }) => p >= KS.lo && p <= KS.hi);
    outside += notes.length - playable.length;
    return {
      inst: instrumentFor(notes, i),
      ...(name && { name }),
      notes: playable
        .filter(({ s }) => s < steps)
        .map((note) => ({ ...note, l: Math.min(note.l, steps - note.s) })),
    };
  });
  const missing = [
    hasDrums ? 'the drums' : '',
    parts.length > MAX_PARTS ? counted(parts.length - MAX_PARTS, 'more part') : '',
    end > steps ? `what comes after bar ${longest}` : '',
    outside > 0 ? `${counted(outside, 'note')} that ${outside === 1 ? 'is' : 'are'} too high or too low` : '',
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
    if (!(await replaceSong(song))) return;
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
  if (file) await openMidiFile(file);
}
