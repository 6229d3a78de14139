/** Writes the drums and the melody of a new song. */
import type { DrumKey } from '../../../audio/dsp';
import { clamp } from '../../../shell';
import { type SongFrame, sevenSteps } from '../chords';
import { DRUM_PITCHES } from '../instruments/drum-kit';
import { type PianoRollNote, STEPS_PER_BAR } from '../state';
import type { SongStarterStyle } from './styles';

/** Numbers from 0 up to 1. */
export type Random = () => number;

/** The same seed gives the same numbers. */
export function xorshiftRandom(seed: number): Random {
  let state = seed >>> 0 || 1;
  return () => {
    state ^= state << 13;
    state ^= state >>> 17;
    state ^= state << 5;
    return ((state >>> 0) % 1_000_000) / 1_000_000;
  };
}

function hitVelocity(drum: DrumKey, step: number, bar: number): number {
  if (drum === 'hat' && step % 4 !== 0) return 0.45;
  if (drum === 'snare' && step > 11 && bar % 4 === 3) return 0.95;
  return 0.8;
}

/** The same in every bar; the last one leads back to the first. */
export function drumNotes(
  drums: NonNullable<SongStarterStyle['drums']>,
  bars: number,
  random: Random,
): PianoRollNote[] {
  const notes: PianoRollNote[] = [];
  for (let bar = 0; bar < bars; bar++) {
    for (const [drum, steps] of Object.entries(drums) as [DrumKey, readonly number[]][]) {
      for (const step of steps) {
        notes.push({
          p: DRUM_PITCHES[drum],
          s: bar * STEPS_PER_BAR + step,
          l: 1,
          v: hitVelocity(drum, step, bar),
        });
      }
    }
  }
  for (let step = 12; step < STEPS_PER_BAR; step++) {
    if (random() >= 0.5 || drums.snare?.includes(step)) continue;
    notes.push({ p: DRUM_PITCHES.snare, s: (bars - 1) * STEPS_PER_BAR + step, l: 1, v: 0.7 });
  }
  return notes;
}

const RHYTHMS = [
  [0, 4, 8, 12],
  [0, 3, 6, 8, 12],
  [0, 2, 4, 7, 8, 12, 14],
  [0, 6, 8, 10, 12],
  [2, 4, 8, 11, 12],
  [0, 4, 6, 10, 12, 14],
] as const;
/** Every fourth bar breathes. */
const PHRASE_END = [0, 4, 8];

const LOWEST = 55;
const HIGHEST = 88;

/** Further up or down by octaves, since any other pitch might be out of key. */
function intoRange(pitch: number): number {
  if (pitch > HIGHEST) return pitch - 12 * Math.ceil((pitch - HIGHEST) / 12);
  return pitch < LOWEST ? pitch + 12 * Math.ceil((LOWEST - pitch) / 12) : pitch;
}

/** A melody over the style's chords, in the song's key. */
export function ksMelody(
  { degrees, dens }: Pick<SongStarterStyle, 'degrees' | 'dens'>,
  song: SongFrame,
  random: Random,
): PianoRollNote[] {
  const { bars, key } = song;
  const steps = sevenSteps(song);
  const tonic = 72 + key;
  const pitchOf = (degree: number) => tonic + steps[((degree % 7) + 7) % 7]! + 12 * Math.floor(degree / 7) - 12;
  const rhythm = (most: number) =>
    RHYTHMS[Math.floor(random() * RHYTHMS.length)]!.slice(0, Math.max(2, Math.round(3 + most * dens)));
  const even = rhythm(5);
  const odd = rhythm(4);

  const notes: PianoRollNote[] = [];
  /** How many degrees above the chord's root the melody is. */
  let above = 2;
  for (let bar = 0; bar < bars; bar++) {
    const endsPhrase = bar % 4 === 3;
    const onsets = endsPhrase ? PHRASE_END : bar % 2 === 1 ? odd : even;
    onsets.forEach((onset, i) => {
      const isStrong = onset === 0 || onset === 8;
      above = isStrong ? 2 * Math.floor(random() * 3) : above + (random() < 0.5 ? 1 : -1);
      above = clamp(above, -2, 7);
      const isLast = i === onsets.length - 1;
      const pitch =
        isLast && bar === bars - 1 ? tonic : intoRange(pitchOf(degrees[bar % degrees.length]! + above));
      const room = (onsets[i + 1] ?? STEPS_PER_BAR) - onset;
      notes.push({
        p: pitch,
        s: bar * STEPS_PER_BAR + onset,
        l: Math.min(room, isLast && endsPhrase ? 8 : 4),
        v: isStrong ? 0.85 : 0.68,
      });
    });
  }
  return notes;
}
