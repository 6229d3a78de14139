/** What the lists of sounds and music hold. */

/** A piece that the program plays itself. */
export interface MadeMusic {
  k: string;
  name: string;
  /** What the style is called. */
  mood: string;
  bpm: number;
  /** Of four beats. */
  bars: number;
  /** The filter that shows it. */
  grp: string;
  file?: undefined;
}

export interface MusicVariant extends MadeMusic {
  /** The style's key. */
  base: string;
  /** Semitones by which it lies higher. */
  tr: number;
  /** In which the style's four chords follow each other. */
  order: readonly number[];
}

/** A piece that comes as a file of the site. */
export interface MusicFile {
  k: string;
  name: string;
  /** Whose it is. */
  by: string;
  genre: string;
  /** The same as the genre. */
  mood: string;
  grp: string;
  /** The collection that it comes from. */
  tags: string;
  /** Where that is found. */
  page: string;
  /** Seconds. */
  len: number;
  file: string;
}

export type MusicEntry = MadeMusic | MusicVariant | MusicFile;

/** A sound effect: made here, or a file of the site. */
export interface SoundEntry {
  k: string;
  name: string;
  /** The filter that shows it. */
  cat: string;
  /** Seconds; for a file without `known` a guess until it has been opened. */
  len: number;
  known?: boolean;
  /** A second line under the name. */
  sub?: string;
  by?: string;
  tags?: string;
  /** Its path on the site. */
  file?: string;
}

export type SoundKind = 'music' | 'sfx';
