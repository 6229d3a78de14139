/** Chords become a song of two parts in the piano roll. */
import { ksUndoSong, replaceSong, songOf } from '../../music';
import { arrive, clamp, showToast } from '../../shell';
import type { ChordMode } from './progressions';
import type { SpelledChord } from './spelling';

const BAR = 16;
const BASS: readonly (readonly [step: number, length: number])[] = [
  [0, 6],
  [6, 2],
  [8, 6],
  [14, 2],
];
/** The roll plays no slower. */
const SLOWEST = 50;

export interface ChordSong {
  chords: readonly SpelledChord[];
  key: number;
  mode: ChordMode;
  bpm: number;
}

export async function chordsToPianoRoll({ chords, key, mode, bpm }: ChordSong): Promise<void> {
  await arrive('keys');
  const bars = Math.max(4, chords.length);
  const inBars = Array.from({ length: bars }, (_, bar) => ({
    from: BAR * bar,
    ...chords[bar % chords.length]!,
  }));
  const song = songOf(
    [
      {
        inst: 'epiano',
        name: 'Chords',
        vol: 0.75,
        notes: inBars.flatMap(({ from, notes }) => notes.map((p) => ({ p, s: from, l: BAR, v: 0.72 }))),
      },
      {
        inst: 'synbass',
        name: 'Bass',
        vol: 0.8,
        notes: inBars.flatMap(({ from, bass }) =>
          BASS.map(([step, l]) => ({ p: bass, s: from + step, l, v: step === 0 ? 0.9 : 0.7 })),
        ),
      },
    ],
    { key, scale: mode, bpm: clamp(bpm, SLOWEST, 200), bars },
  );
  if (!(await replaceSong(song))) return;
  const names = chords.map(({ name }) => name).join(' – ');
  showToast(`${names} is in the piano roll. Press play, or change the instrument.`, '', {
    label: 'Undo',
    fn: ksUndoSong,
  });
}
