/** Songs as MIDI files, for other music programs. */
import { clamp, counted, operation, pickFiles, saveBlob, showToast } from '../../../shell';
import { INSTR, type InstrumentKey } from '../instruments/bank';
import { ksSyncUi } from '../operations';
import { ksStop } from '../playback';
import { ksAddPart, ksPushSong, ksSave } from '../song';
import {
  KS,
  MAX_BPM,
  MAX_PARTS,
  MIN_BPM,
  type PianoRollNote,
  SONG_BARS,
  STEPS_PER_BAR,
  songSteps,
} from '../state';
import { keepForUndo } from '../view/song-actions';
import { type MidiSong, readMidi } from './read';
import { songToMidi } from './write';

/** What the song is called wherever it goes. */
export function songTitle(): string {
  return `Song ${KS.bpm} BPM`;
}

export async function ksWriteMidi(): Promise<void> {
  await saveBlob(`${songTitle()}.mid`, new Blob([songToMidi(KS)], { type: 'audio/midi' }));
}

/** Reads a file whose song is about to take the place of the open one. */
export const ksReadMidi = operation(
  'ksReadMidi',
  async (bytes: Uint8Array): Promise<MidiSong> => readMidi(bytes),
);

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

/** Puts the file's song in the place of the open one and answers what didn't fit. */
function takeSong({ bpm, parts, hasDrums }: MidiSong): string[] {
  const taken = parts.slice(0, MAX_PARTS);
  const end = taken.flatMap(({ notes }) => notes).reduce((latest, { s, l }) => Math.max(latest, s + l), 0);
  const longest = Math.max(...SONG_BARS);
  KS.bpm = clamp(bpm, MIN_BPM, MAX_BPM);
  KS.bars = SONG_BARS.find((bars) => bars * STEPS_PER_BAR >= end) ?? longest;
  KS.parts = [];
  let outside = 0;
  for (const [i, { name, notes }] of taken.entries()) {
    const inst = instrumentFor(notes, i);
    const part = ksAddPart(inst, name || INSTR[inst].name);
    const playable = notes.filter(({ p }) => p >= KS.lo && p <= KS.hi);
    outside += notes.length - playable.length;
    part.notes = playable
      .filter(({ s }) => s < songSteps())
      .map((note) => ({ ...note, l: Math.min(note.l, songSteps() - note.s) }));
  }
  KS.start = 0;
  KS.cur = 0;
  KS.sel.clear();
  return [
    hasDrums ? 'the drums' : '',
    parts.length > MAX_PARTS ? counted(parts.length - MAX_PARTS, 'more part') : '',
    end > songSteps() ? `what comes after bar ${longest}` : '',
    outside > 0 ? `${counted(outside, 'note')} that ${outside === 1 ? 'is' : 'are'} too high or too low` : '',
  ].filter(Boolean);
}

export async function openMidiFile(file: File): Promise<void> {
  try {
    const song = await ksReadMidi(new Uint8Array(await file.arrayBuffer()));
    if (song.parts.length === 0) {
      showToast('No notes found in that file.', 'warn');
      return;
    }
    ksStop();
    const bringBack = keepForUndo();
    ksPushSong();
    const missing = takeSong(song);
    ksSyncUi();
    ksSave();
    const opened = `Opened ${counted(KS.parts.length, 'part')} from ${file.name}`;
    showToast(missing.length > 0 ? `${opened}. Left out: ${missing.join(', ')}.` : opened, '', {
      label: 'Undo',
      fn: bringBack,
    });
  } catch {
    showToast("Couldn't read that MIDI file.", 'warn');
  }
}

export async function ksImportMidi(): Promise<void> {
  const [file] = await pickFiles({ accept: '.mid,.midi,audio/midi', multiple: false });
  if (file) await openMidiFile(file);
}
