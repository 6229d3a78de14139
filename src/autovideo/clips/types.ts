/** One long video, what is known of it, and the clips that were found in it. */
import type { TimedWord } from '../../audio/dsp';
import type { MediaRecord, VideoDocument, VideoSeries } from '../../video/core';
import type { FaceCentres } from '../../video/tools';

export interface ClipAnalysis {
  /** Seconds. */
  dur: number;
  /** Levels per second. */
  rate: number;
  w: number;
  h: number;
  /** In decibels; -100 where there is no sound. */
  db: Float32Array;
  /** How the picture changes and moves. */
  S: VideoSeries;
  /** Where shots begin. */
  cuts: number[];
  faces?: FaceCentres;
  words: TimedWord[] | null;
  /** Somebody has listened already, whether or not there were words. */
  speechTried: boolean;
  /** Why there are no words, as the user hears of it; not set when it was stopped. */
  unheard?: string;
  /** Seconds that it took, and how many pictures were looked at. */
  timing: { video?: number; samples?: number; speech?: number };
}

export type Feature = 'hook' | 'energy' | 'reaction' | 'speech' | 'action' | 'pace' | 'emo';
export type Features = Record<Feature, number>;

/** What people write under a video. */
export interface PostText {
  title: string;
  hook: string;
  tags: string;
}

export interface ClipRecord {
  id: number;
  /** Start and end in source seconds. */
  s: number;
  e: number;
  /** 41 to 97; 0 for the user's own. */
  score: number;
  reasons: string[];
  title: string;
  f?: Features;
  /** The user made it. */
  manual?: boolean;
  /** Ticked for export. */
  pick?: boolean;
  /** Address of its picture; never stored. */
  thumb?: string;
  post?: PostText;
}

export interface ClipOptions {
  len: 'auto' | 'short' | 'mid' | 'long';
  n: 'auto' | '3' | '5' | '8' | '10';
  fmt: '9:16' | '1:1' | '4:5' | '16:9' | 'keep';
  caps: 'words' | 'lines' | 'none';
  cst: 'outline' | 'box' | 'neon';
  /** Colour of the word that is spoken. */
  hl: string;
  reframe: 'auto' | 'center';
  title: boolean;
  speech: boolean;
}

export interface OpenVideo {
  /** Id of the open video. Its record belongs to the clip maker alone. */
  src: MediaRecord['id'] | null;
  media: MediaRecord | null;
  an: ClipAnalysis | null;
  clips: ClipRecord[];
  sel: number | null;
}

export interface ClipMaker extends OpenVideo {
  nextId: number;
  opts: ClipOptions;
  playing: boolean;
  /** Plays the source for the preview. */
  el: HTMLVideoElement | null;
  /** The selected clip as a video of its own. */
  proj: VideoDocument | null;
  /** It was looked whether there is something to go on with. */
  loaded: boolean;
  sort: 'score' | 'time';
}
