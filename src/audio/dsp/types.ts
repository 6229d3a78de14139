/** What sound is, for every tool that handles it. */

/** One array per channel, all of one length, nominally -1 to 1. The arrays are never changed in place. */
export type Channels = readonly Float32Array[];

export interface PlanarAudio {
  ch: Channels;
  /** Samples per second. */
  sr: number;
  /** What must be written under a work that uses it. */
  credits?: readonly string[] | undefined;
}

/** The sound of a file. */
export interface DecodedAudio extends PlanarAudio {
  /** The end of the file is missing. */
  isCut?: boolean;
  /** The rate at which the sound was made, where the browser couldn't keep it. */
  madeAt?: number;
}

/** Sample positions, 0 <= a < b <= length. */
export interface SampleRange {
  readonly a: number;
  readonly b: number;
}

/** Frequencies in Hz, lo <= hi. */
export interface FrequencyRange {
  readonly lo: number;
  readonly hi: number;
}

/** A recognised word with its start and end in seconds. */
export interface TimedWord {
  w: string;
  s: number;
  e: number;
}

export interface NamedAudio extends PlanarAudio {
  name: string;
}
