/** One bar of a piece, as the players of a style see it. */
import type { DrumKey } from '../../../audio/dsp';
import { drumHit, stepPattern } from '../voices/parts';

/** MIDI notes; the first one is for the bass. */
export type Chord = readonly number[];

/** Where the instruments play to. */
export interface Buses {
  /** Drums. */
  dry: AudioNode;
  /** Basses. */
  low: AudioNode;
  /** With some room around it: chords and melodies. */
  wet: AudioNode;
  /** The same, but it ducks at every beat. */
  pump: AudioNode;
}

export interface Piece {
  context: BaseAudioContext;
  buses: Buses;
  chords: readonly Chord[];
  /** Seconds. */
  beat: number;
  bars: number;
}

export class Bar {
  readonly context: BaseAudioContext;
  readonly dry: AudioNode;
  readonly low: AudioNode;
  readonly wet: AudioNode;
  readonly pump: AudioNode;
  /** Seconds. */
  readonly beat: number;
  readonly length: number;
  readonly start: number;
  readonly chord: Chord;
  readonly bass: number;
  /** The chord without its bass. */
  readonly upper: readonly number[];
  /** The bass of the bar that follows. */
  readonly nextBass: number;
  /** Pieces grow every four bars. */
  readonly section: number;
  /** Most instruments leave the last bar to the chord that rings out. */
  readonly isLast: boolean;
  readonly isIntro: boolean;
  /** Neither the intro nor the last one: the drums play. */
  readonly isMain: boolean;

  constructor(
    { context, buses, chords, beat, bars }: Piece,
    readonly index: number,
  ) {
    this.context = context;
    this.dry = buses.dry;
    this.low = buses.low;
    this.wet = buses.wet;
    this.pump = buses.pump;
    this.beat = beat;
    this.length = 4 * this.beat;
    this.start = index * this.length;
    this.chord = chords[index % chords.length]!;
    this.bass = this.chord[0]!;
    this.upper = this.chord.slice(1);
    this.nextBass = chords[(index + 1) % chords.length]![0]!;
    this.section = Math.floor(index / 4);
    this.isLast = index === bars - 1;
    this.isIntro = index < 2;
    this.isMain = !this.isIntro && !this.isLast;
  }

  /** Whether the piece has come to that section and isn't at its end. */
  since(section: number): boolean {
    return this.section >= section && !this.isLast;
  }

  /** The time of a beat, 0 to 4. */
  at(beat: number): number {
    return this.start + beat * this.beat;
  }

  /** Calls the player at these beats, with the time and the number of the hit. */
  on(beats: readonly number[], play: (time: number, hit: number) => void): void {
    for (const [hit, beat] of beats.entries()) play(this.at(beat), hit);
  }

  /** The same on sixteenths of the bar, 0 to 15. */
  onSteps(steps: readonly number[], play: (time: number, hit: number) => void): void {
    for (const [hit, step] of steps.entries()) play(this.at(step / 4), hit);
  }

  /** So many times, evenly over the bar. */
  each(times: 4 | 8 | 16, play: (time: number, hit: number) => void): void {
    for (let hit = 0; hit < times; hit++) play(this.at((4 * hit) / times), hit);
  }

  /** Sixteenths, of which every other one comes late by a part of a beat. */
  eachSwung(swing: number, play: (time: number, hit: number) => void): void {
    for (let hit = 0; hit < 16; hit++) play(this.at(hit / 4 + (hit % 2 ? swing : 0)), hit);
  }

  drum(name: DrumKey, pattern: string, velocity: number): void {
    stepPattern(pattern, (step) => drumHit(name, this.context, this.dry, this.at(step / 4), velocity));
  }
}

/** Plays a bar in a style. */
export type Style = (bar: Bar) => void;
