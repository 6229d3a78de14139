/** The mixer's settings, which belong to a project. */

/** The desk's id among the editor's pages. */
export const MIXER_PAGE = 'mxPanel';

/** The bus that a track plays into: speech, music, or effects. */
export type MixRole = 'dia' | 'mus' | 'sfx';

/** A recorded move of a fader: what it stood at, in decibels or from -1 to 1, at a project time in seconds. */
export interface AutomationPoint {
  t: number;
  v: number;
}

export interface VideoMixTrack {
  /** Decibels, as all levels here. */
  vol: number;
  /** From -1, left, to 1. */
  pan: number;
  solo: boolean;
  /** None until the track was touched: then what lies on it tells. */
  role: MixRole | '';
  lo: number;
  mid: number;
  hi: number;
  /** How much it is compressed, 0 to 1. */
  comp: number;
  /** Recorded moves of level and pan, by time. */
  av?: readonly AutomationPoint[];
  ap?: readonly AutomationPoint[];
}

/** Never changed in place: another record says that something changed. */
export interface VideoMix {
  /** Tracks that were touched, by their keys. */
  t: Readonly<Record<string, VideoMixTrack>>;
  bus: Readonly<Record<MixRole, number>>;
  master: number;
  limit: boolean;
  /** The delivery that was last chosen for measuring loudness. */
  target?: string;
  /** For stems, in copies of a document: all else is silent. Never saved. */
  only?: readonly MixRole[];
}

declare module '../../core' {
  interface VideoDocument {
    /** None while nobody has touched the mixer. */
    mix?: VideoMix | undefined;
  }
}
