/** Phone tones, by their titles: a few bars that go round, and short signals. */
import * as voices from '../../src/library/made/voices/tones';
import { colouredSweep, inRoom, type Played, type Recipe, toneSweep } from './kit';

/**
 * What `ring` can play: it gives a start in seconds and a note counted in semitones, so 12 more is
 * an octave up. The function itself settles everything else about the sound.
 */
type Note = (c: BaseAudioContext, out: AudioNode, at: number, note: number) => void;

/**
 * Both the length handed on with each long tone and the bound of the loops that fill it, so the
 * two stay in step.
 */
const SECONDS = 25;

/**
 * Four chords, and which of their notes (0 is the lowest, 3 its octave) is played when: a digit for each eighth note of two
 * bars, "." for none.
 */
const ring = (
  bpm: number,
  chords: readonly (readonly [number, number, number])[],
  pattern: string,
  play: Note,
  low?: Note,
  room = 1.2,
): Played => [
  SECONDS,
  (c, out) => {
    const into = inRoom(c, out, room, 0.4, 0.25);
    // A beat lasts 60 / bpm seconds and an eighth note half of that: 0.25 s at 120.
    const eighth = 30 / bpm;
    // No step begins in the last stretch, which leaves the notes already begun some time to fade.
    for (let step = 0; step * eighth < SECONDS - 1.2; step++) {
      // Eight steps make a bar and each bar takes the next chord, so a pattern of 16 marks spreads
      // over two of them.
      const chord = chords[Math.floor(step / 8) % chords.length]!;
      const at = 0.02 + step * eighth;
      const mark = pattern[step % pattern.length]!;
      // The remainder of the division by 3 picks the note of the chord, the quotient the octave.
      // On [72, 76, 79], mark 3 gives 72 + 12 = 84 and mark 4 gives 76 + 12 = 88.
      if (mark !== '.') play(c, into, at, chord[Number(mark) % 3]! + 12 * Math.floor(Number(mark) / 3));
      // Each bar opens with the chord's first note an octave down, also where the pattern has a
      // dot. Chords must therefore be written from low to high.
      if (step % 8 === 0) low?.(c, into, at, chord[0] - 12);
    }
  },
];

const MAJOR = [
  [60, 64, 67],
  [57, 60, 64],
  [53, 57, 60],
  [55, 59, 62],
] as const;
const WARM = [
  [57, 60, 64],
  [53, 57, 60],
  [48, 52, 55],
  [55, 59, 62],
] as const;
const SOFT = [
  [53, 57, 60],
  [52, 55, 59],
  [50, 53, 57],
  [48, 52, 55],
] as const;
const up = (chords: readonly (readonly [number, number, number])[], by: number) =>
  chords.map(([a, b, c]) => [a + by, b + by, c + by] as const);

const marimba: Note = (c, out, at, note) => voices.marimbaNote(c, out, at, note, 0.4, 0.6);
const chime: Note = (c, out, at, note) => voices.chimeNote(c, out, at, note, 0.25, 1.4);
const bell: Note = (c, out, at, note) => voices.fmBell(c, out, at, note, 0.2, 1.6);
const pluck: Note = (c, out, at, note) => voices.pluckNote(c, out, at, note, 0.25, 0.6, 'triangle');
const chip: Note = (c, out, at, note) => voices.chipNote(c, out, at, 0.11, note, 0.16);
const keys: Note = (c, out, at, note) => voices.keysChord(c, out, at, 0.6, [note], 0.25);
const bass: Note = (c, out, at, note) => voices.bassNote(c, out, at, 0.5, note, 0.35);

const signal = (play: Recipe): Played => [1.5, (c, out) => play(c, inRoom(c, out, 0.5, 0.4, 0.2) as AudioNode)];

/**
 * `stage.ts` looks for each title's slug among the files of the phone tones, "Note - Pop Up" as
 * note-pop-up.mp3, and uses the result unchecked. A title without an entry there would stop the
 * page's script.
 */
export const TONES: Readonly<Record<string, Played>> = {
  'Marimba Morning': ring(112, up(MAJOR, 12), '0.2.3.2.4.3.2..1', marimba, marimba),
  'Glass Bells': ring(84, up(SOFT, 24), '0..2..4...3..1..', bell, undefined, 2.4),
  'Kalimba Walk': ring(100, up(WARM, 12), '0.1.2.3.2.1.2.4.', (c, out, at, note) =>
    voices.marimbaNote(c, out, at, note, 0.35, 0.9),
  ),
  'Music Box': ring(92, up(MAJOR, 24), '0123210.0124321.', chime, chime, 1.8),
  'Acoustic Pluck': ring(104, MAJOR, '0.21.3210.2143.2', pluck, bass),
  'Retro Game': ring(140, up(MAJOR, 12), '0022331.0022441.', chip, (c, out, at, note) =>
    voices.chipNote(c, out, at, 0.3, note - 12, 0.2, 'triangle'),
  ),
  'Synth Arp': ring(
    124,
    up(WARM, 12),
    '0123432101234321',
    (c, out, at, note) => voices.pluckNote(c, out, at, note, 0.22, 0.3),
    bass,
  ),
  'Electric Piano': ring(88, up(SOFT, 12), '0.12..3...21..4.', keys, keys),
  'Calm Waves': [
    SECONDS,
    (c, out) => {
      for (let at = 0; at < SECONDS - 5; at += 5) {
        colouredSweep(c, out, at, 5.5, 400, 1500, 0.5, 0.12, { colour: 'pink', peakAt: 0.45 });
      }
      // `[1]` takes just the recipe out of the pair, so that the bells play into the same output
      // as the sweeps, over the same length.
      ring(66, up(SOFT, 12), '0...2.......4...', bell, undefined, 2.6)[1](c, out);
    },
  ],
  'Upbeat Marimba': ring(132, up(MAJOR, 12), '3.32.3.14.42.3.1', marimba, bass),
  'Classic Ring': [
    SECONDS,
    (c, out) => {
      // Eight rings, at 0, 3 and so on up to 21 s. The 36 beats of each start within 1.575 s; the
      // rest of the three seconds is the pause.
      for (let at = 0; at < SECONDS - 2; at += 3) {
        for (let beat = 0; beat < 36; beat++) {
          const hz = beat % 2 ? 1350 : 1080;
          toneSweep(c, out, at + 0.045 * beat, 'triangle', hz, hz, 0.07, 0.3, 0.001);
        }
      }
    },
  ],
  'Lo-fi Keys': ring(76, WARM, '0.1..2..3..2.1..', keys, bass),
  'Note - Ding': signal((c, out) => voices.fmBell(c, out, 0, 86, 0.4, 1.2)),
  'Note - Pop Up': signal((c, out) => {
    toneSweep(c, out, 0, 'sine', 380, 900, 0.09, 0.6);
    toneSweep(c, out, 0.11, 'sine', 560, 1300, 0.1, 0.5);
  }),
  'Note - Chime': signal((c, out) => {
    for (const [i, note] of [79, 84, 91].entries()) voices.chimeNote(c, out, 0.1 * i, note, 0.3, 1);
  }),
  'Note - Pluck': signal((c, out) => {
    voices.pluckNote(c, out, 0, 72, 0.4, 0.5, 'triangle');
    voices.pluckNote(c, out, 0.13, 79, 0.4, 0.8, 'triangle');
  }),
  'Note - Coin': signal((c, out) => {
    voices.chipNote(c, out, 0, 0.07, 83, 0.3);
    voices.chipNote(c, out, 0.075, 0.4, 88, 0.3);
  }),
  'Note - Soft Knock': signal((c, out) => {
    for (const at of [0, 0.16]) voices.logDrum(c, out, at, 55, 0.6);
  }),
  'Note - Rise': signal((c, out) => {
    for (const [i, note] of [67, 71, 74, 79].entries()) voices.marimbaNote(c, out, 0.075 * i, note, 0.4, 0.6);
  }),
  'Note - Bubble': signal((c, out) => {
    for (const [at, hz] of [
      [0, 420],
      [0.09, 620],
      [0.2, 500],
    ] as const) {
      // Each bubble rises to 2.4 times its start, the first from 420 to 1008 Hz.
      toneSweep(c, out, at, 'sine', hz, 2.4 * hz, 0.08, 0.5);
    }
  }),
};
