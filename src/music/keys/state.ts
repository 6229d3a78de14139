/** The song of the piano roll. Other rooms write into `KS`, too: read it anew at each drawing. */
import { inScale, NOTE_NAMES, SCALE_STEPS, sharedAudioContext } from '../../audio/dsp';
import { clamp } from '../../shell';
import type { InstrumentKey } from './instruments/bank';
import type { BeatHit } from './operations';

/** `p` is the MIDI pitch, `s` the first step and `l` how many it lasts; `v` the velocity, 0.8 when it is missing. */
export interface PianoRollNote {
  p: number;
  s: number;
  l: number;
  v?: number;
}

export interface PianoRollPart {
  id: number;
  name: string;
  inst: InstrumentKey;
  notes: PianoRollNote[];
  mute: boolean;
  /** 0 to 1.2. */
  vol: number;
  solo?: boolean;
  /** -1 (left) to 1. */
  pan?: number;
  /** How much goes to the reverb and to the echo, 0 to 1. */
  rev?: number;
  dly?: number;
}

/** What is kept of a song. */
export interface PianoRollSong {
  bpm: number;
  bars: number;
  /** The keynote's pitch class; C is 0. */
  key: number;
  scale: SongScale;
  /** How many steps a new note gets. */
  len: number;
  parts: PianoRollPart[];
  cur: number;
  nextId: number;
  /** Whether the beat maker's pattern plays along. */
  withBeat: boolean;
  /** What that plays in a bar. Older songs don't tell. */
  beat?: readonly BeatHit[] | undefined;
}

export interface PianoRollState extends PianoRollSong {
  playing: boolean;
  /** The next step to be scheduled, counted on over all rounds. */
  step: number;
  /** When that is due, and when step 0 of this round was, on the audio clock. */
  next: number;
  t0: number;
  rec: boolean;
  /** The octave that the computer's keys play. */
  oct: number;
  cellW: number;
  rowH: number;
  /** The lowest and highest pitch of the grid. */
  readonly lo: number;
  readonly hi: number;
  /** The parts and the song's length before each change, as JSON. */
  undo: string[];
  /** The same of what was taken back. */
  redo: string[];
  sel: Set<PianoRollNote>;
  /** The step where playback begins. */
  start: number;
  /** What was last set in the velocity lane; new notes take it. */
  lastVel: number | null;
}

export const SONG_BARS: readonly number[] = [1, 2, 4, 8, 16, 32, 64];
export const MAX_PARTS = 8;
export const MIN_BPM = 50;
export const MAX_BPM = 220;
export const STEPS_PER_BAR = 16;
export const DEFAULT_VELOCITY = 0.8;

export const SCALES = {
  major: SCALE_STEPS.major,
  minor: SCALE_STEPS.minor,
  dorian: [0, 2, 3, 5, 7, 9, 10],
  mixolydian: [0, 2, 4, 5, 7, 9, 10],
  pentatonic: SCALE_STEPS.pentatonic,
  minpent: SCALE_STEPS.minpent,
  blues: SCALE_STEPS.blues,
  harmonic: SCALE_STEPS.harmonic,
  chromatic: SCALE_STEPS.chromatic,
} as const satisfies Record<string, readonly number[]>;

export type SongScale = keyof typeof SCALES;

export const SCALE_LABELS: Readonly<Record<SongScale, string>> = {
  major: 'Major',
  minor: 'Minor',
  dorian: 'Dorian',
  mixolydian: 'Mixolydian',
  pentatonic: 'Major pentatonic',
  minpent: 'Minor pentatonic',
  blues: 'Blues',
  harmonic: 'Harmonic minor',
  chromatic: 'All notes',
};

/** Of the parts, in their order; from the ninth on they come again. */
export const PART_COLOURS = [
  '#f2b84b',
  '#5ec8ff',
  '#ff7aa8',
  '#8be07a',
  '#c29bff',
  '#ff9d5c',
  '#5ee0c4',
  '#e6e66a',
] as const;

export const KS: PianoRollState = {
  bpm: 100,
  bars: 4,
  key: 0,
  scale: 'major',
  len: 2,
  parts: [],
  cur: 0,
  nextId: 1,
  withBeat: false,
  playing: false,
  step: 0,
  next: 0,
  t0: 0,
  rec: false,
  oct: 4,
  cellW: 24,
  rowH: 14,
  lo: 36,
  hi: 96,
  undo: [],
  redo: [],
  sel: new Set(),
  start: 0,
  lastVel: null,
};

export function songSteps(): number {
  return KS.bars * STEPS_PER_BAR;
}

/** A sixteenth, in seconds. */
export function ksStepSeconds(): number {
  return 60 / clamp(KS.bpm, MIN_BPM, MAX_BPM) / 4;
}

/** Where the song plays, in steps and parts of them; -1 when it doesn't. */
export function ksPlayhead(): number {
  const context = sharedAudioContext();
  if (!KS.playing || !context) return -1;
  const steps = songSteps();
  const position = (context.currentTime - KS.t0) / ksStepSeconds();
  return ((position % steps) + steps) % steps;
}

export function currentPart(): PianoRollPart | undefined {
  return KS.parts[KS.cur];
}

export function partColour(index: number): string {
  return PART_COLOURS[index % PART_COLOURS.length] as string;
}

export function isPartAudible(part: PianoRollPart): boolean {
  return KS.parts.some(({ solo }) => solo) ? part.solo === true : !part.mute;
}

export function isInSongScale(pitch: number): boolean {
  return inScale(pitch, KS.key, SCALES[KS.scale]);
}

/** "C major", for messages. */
export function songKeyName(): string {
  return `${NOTE_NAMES[KS.key]} ${SCALE_LABELS[KS.scale].toLowerCase()}`;
}
