/** Chords that follow each other well, and how a part plays them. */
import { showToast } from '../../shell';
import { ksSyncUi } from './operations';
import { ksPushUndo, ksSave, ksUndo } from './song';
import {
  currentPart,
  KS,
  type PianoRollNote,
  type PianoRollSong,
  SCALES,
  type SongScale,
  STEPS_PER_BAR,
  songKeyName,
} from './state';

export interface ChordProgression {
  label: string;
  /** A chord for each bar, by the degree of its root; 0 is the first. They come again until the song ends. */
  degrees: readonly number[];
  scale: SongScale;
  /** Its chords have a seventh. */
  sevenths?: boolean;
}

export const CHORD_PROGRESSIONS = {
  pop: { label: 'Pop (I V vi IV)', degrees: [0, 4, 5, 3], scale: 'major' },
  sad: { label: 'Emotional (vi IV I V)', degrees: [5, 3, 0, 4], scale: 'major' },
  fifties: { label: 'Classic (I vi IV V)', degrees: [0, 5, 3, 4], scale: 'major' },
  jazz: { label: 'Jazz (ii V I I)', degrees: [1, 4, 0, 0], scale: 'major', sevenths: true },
  minor: { label: 'Dark (i VI III VII)', degrees: [0, 5, 2, 6], scale: 'minor' },
  epic: { label: 'Epic (i VII VI VII)', degrees: [0, 6, 5, 6], scale: 'minor' },
  lofi: { label: 'Lo-fi (IV iii ii I)', degrees: [3, 2, 1, 0], scale: 'major', sevenths: true },
} as const satisfies Record<string, ChordProgression>;

export type ProgressionKey = keyof typeof CHORD_PROGRESSIONS;

/** What chords and melodies are written for. */
export type SongFrame = Pick<PianoRollSong, 'bars' | 'key' | 'scale'>;

/** The song's scale where chords can be built on it; else major. */
export function sevenSteps({ scale }: Pick<SongFrame, 'scale'>): readonly number[] {
  const steps = SCALES[scale];
  return steps.length === 7 ? steps : SCALES.major;
}

/** The chord on a degree of the song's scale, as pitches from its root up. */
export function chordNotes(
  degree: number,
  octave = 4,
  seventh = false,
  song: Pick<SongFrame, 'key' | 'scale'> = KS,
): number[] {
  const steps = sevenSteps(song);
  const base = 12 * (octave + 1) + song.key;
  const degrees = [0, 2, 4, ...(seventh ? [6] : [])].map((third) => degree + third);
  return degrees.map((d) => base + (steps[d % 7] as number) + 12 * Math.floor(d / 7));
}

/** The notes of one bar; their steps count from its start. */
type PlayChord = (chord: readonly number[]) => PianoRollNote[];

const BASS_RHYTHM = [
  [0, 3],
  [3, 3],
  [6, 2],
  [10, 3],
  [14, 2],
] as const;

const PATTERNS = {
  block: (chord) => chord.map((p) => ({ p, s: 0, l: 16, v: 0.75 })),
  pulse: (chord) => [0, 4, 8, 12].flatMap((s) => chord.map((p) => ({ p, s, l: 3, v: s === 0 ? 0.8 : 0.6 }))),
  arp: (chord) => {
    const [, second = 0, third = 0] = chord;
    const sequence = [...chord, second + 12, third, second];
    return Array.from({ length: 8 }, (_, i) => ({
      p: sequence[i % sequence.length] as number,
      s: 2 * i,
      l: 2,
      v: i % 4 === 0 ? 0.8 : 0.6,
    }));
  },
  bass: ([root = 0]) => {
    const p = root >= 48 ? root - 12 : root;
    return BASS_RHYTHM.map(([s, l]) => ({ p, s, l, v: s === 0 ? 0.9 : 0.7 }));
  },
} as const satisfies Record<string, PlayChord>;

export type ChordPattern = keyof typeof PATTERNS;

const PLAYS_LOW = /bass|808|sub|upright|tuba|cello/i;

/** A progression over the whole song, as that instrument plays it. */
export function progressionNotes(
  { degrees, sevenths }: Pick<ChordProgression, 'degrees' | 'sevenths'>,
  pattern: ChordPattern,
  inst: string,
  song: SongFrame = KS,
): PianoRollNote[] {
  const octave = PLAYS_LOW.test(inst) ? 2 : 4;
  return Array.from({ length: song.bars }, (_, bar) => {
    const chord = chordNotes(degrees[bar % degrees.length] as number, octave, sevenths, song);
    return PATTERNS[pattern](chord).map((note) => ({
      ...note,
      // Arpeggios in high keys would leave the grid.
      p: note.p > KS.hi ? note.p - 12 : note.p,
      s: note.s + bar * STEPS_PER_BAR,
    }));
  }).flat();
}

/** Puts chords in the place of the current part's notes. */
export function ksChordFill(key: ProgressionKey, pattern: ChordPattern): void {
  const part = currentPart();
  if (!part) return;
  const progression: ChordProgression = CHORD_PROGRESSIONS[key];
  if (SCALES[KS.scale].length !== 7) KS.scale = progression.scale;
  ksPushUndo();
  part.notes = progressionNotes(progression, pattern, part.inst);
  KS.sel.clear();
  ksSyncUi();
  ksSave();
  showToast(`${progression.label} in ${songKeyName()}`, '', { label: 'Undo', fn: ksUndo });
}
