/** What is done to notes: kept in key, kept within the song, moved together. */
import { NOTE_NAMES } from '../../../audio/dsp';
import { clamp } from '../../../shell';
import { INSTR } from '../instruments/bank';
import { currentPart, isInSongScale, KS, type PianoRollNote, type PianoRollPart, songSteps } from '../state';

/** What the view holds beside the song. */
export const ROLL = {
  /** New notes, and those that are moved alone, go to pitches of the scale. */
  stayInKey: true,
  /** How many steps a new drum hit gets: they are short, however long the song's other notes are. */
  drumLength: 1,
};

/** "C4" for 60 */
export function midiNoteName(pitch: number): string {
  const name = NOTE_NAMES[((pitch % 12) + 12) % 12] as string;
  return `${name.replace('♯', '#').replace('♭', 'b')}${Math.floor(pitch / 12) - 1}`;
}

export function isDrumPart(part: PianoRollPart | undefined): boolean {
  return part !== undefined && INSTR[part.inst]?.drums === true;
}

/** How many steps a new note of the current part gets. */
export function noteLength(): number {
  return isDrumPart(currentPart()) ? ROLL.drumLength : KS.len;
}

export function setNoteLength(steps: number): void {
  if (isDrumPart(currentPart())) ROLL.drumLength = steps;
  else KS.len = steps;
}

/** The nearest pitch of the song's scale, the lower one of two. */
export function fixToKey(pitch: number): number {
  for (let distance = 0; distance <= 5; distance++) {
    const near = [pitch - distance, pitch + distance].find(isInSongScale);
    if (near !== undefined) return near;
  }
  return pitch;
}

/** The same, as long as notes are to stay in key. Drums have none. */
export function snapToKey(pitch: number): number {
  return ROLL.stayInKey && !isDrumPart(currentPart()) ? fixToKey(pitch) : pitch;
}

/** Without notes that begin after the song's end; those that cross it end there. */
export function cutToSong(notes: readonly PianoRollNote[]): PianoRollNote[] {
  const end = songSteps();
  return notes
    .filter(({ s }) => s < end)
    .map((note) => (note.s + note.l > end ? { ...note, l: end - note.s } : note));
}

/** Copies that begin so many steps later, as far as the song goes. */
export function copiesLater(notes: readonly PianoRollNote[], steps: number): PianoRollNote[] {
  return cutToSong(notes.map((note) => ({ ...note, s: note.s + steps })));
}

export function spanOf(notes: Iterable<PianoRollNote>): { start: number; end: number } {
  const all = [...notes];
  return {
    start: Math.min(...all.map(({ s }) => s)),
    end: Math.max(...all.map(({ s, l }) => s + l)),
  };
}

/** Notes as they were when something took hold of them: every step is counted from there, so nothing drifts. */
export class HeldNotes {
  private readonly before: readonly { note: PianoRollNote; was: PianoRollNote }[];

  constructor(notes: Iterable<PianoRollNote>) {
    this.before = [...notes].map((note) => ({ note, was: { ...note } }));
  }

  get count(): number {
    return this.before.length;
  }

  /** Moves them together, as far as all have room. */
  move(steps: number, semitones: number): void {
    const all = this.before.map(({ was }) => was);
    const { start, end } = spanOf(all);
    const pitches = all.map(({ p }) => p);
    const right = clamp(steps, -start, songSteps() - end);
    const up = clamp(semitones, KS.lo - Math.min(...pitches), KS.hi - Math.max(...pitches));
    for (const { note, was } of this.before) {
      note.s = was.s + right;
      note.p = was.p + up;
    }
  }

  stretch(steps: number): void {
    for (const { note, was } of this.before) note.l = clamp(was.l + steps, 1, songSteps() - was.s);
  }

  restore(): void {
    for (const { note, was } of this.before) Object.assign(note, was);
  }
}
