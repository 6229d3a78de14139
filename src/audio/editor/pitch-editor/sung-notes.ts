/** What the pitch editor changes: the notes that were sung, and where each moment of them is to go. */
import { clamp } from '../../../shell';
import { inScale, type NoteSegment, SCALE_STEPS, type SungNotes } from '../../dsp';

export type PitchScale = 'major' | 'minor' | 'chromatic';

/** How far a note may be moved to reach the key, in semitones. */
const FARTHEST = 6;

export class NoteSheet {
  key = 0;
  scale: PitchScale = 'major';
  /** How much of the wobble around each note goes, 0 to 1. */
  steadiness = 0.3;
  /** The lowest and the highest MIDI note that show. */
  readonly bottom: number;
  readonly top: number;
  readonly notes: readonly NoteSegment[];
  readonly m: Float64Array;

  constructor({ m, notes }: SungNotes) {
    this.m = m;
    this.notes = notes;
    const pitches = notes.map(({ c }) => c);
    this.bottom = Math.floor(Math.min(...pitches)) - 3;
    this.top = Math.ceil(Math.max(...pitches)) + 3;
  }

  inKey(note: number): boolean {
    return inScale(note, this.key, SCALE_STEPS[this.scale]);
  }

  move(note: NoteSegment, to: number): void {
    note.t = clamp(to, this.bottom + 1, this.top - 1);
  }

  putBack(note: NoteSegment): void {
    note.t = Math.round(note.c);
  }

  /** Every note to the nearest one of the key, upwards when two are as near. */
  snapToKey(): void {
    for (const note of this.notes) {
      const sung = Math.round(note.c);
      note.t = sung;
      for (let far = 0; far <= FARTHEST; far++) {
        const found = [sung + far, sung - far].find((other) => this.inKey(other));
        if (found === undefined) continue;
        note.t = found;
        break;
      }
    }
  }

  /** The MIDI pitch that each frame is to have; not a number outside notes. */
  target(): Float64Array {
    const target = new Float64Array(this.m.length).fill(Number.NaN);
    for (const { k0, k1, c, t } of this.notes) {
      for (let k = k0; k < k1; k++) target[k] = t + (this.m[k]! - c) * (1 - this.steadiness);
    }
    return target;
  }

  /** Semitones to move each frame, without jumps from one to the next. */
  shift(): Float32Array {
    const shift = Float32Array.from(this.target(), (aim, k) => (Number.isNaN(aim) ? 0 : aim - this.m[k]!));
    for (let k = 1; k < shift.length; k++) {
      const before = shift[k - 1]!;
      if (before !== 0 && shift[k] !== 0) shift[k] = before + (shift[k]! - before) * 0.6;
    }
    return shift;
  }
}
