/** Everything that the multitrack knows about the mix, and what follows from it at once. */
import type { Channels, MediaOrigin } from '../dsp';
import type { VolumePoint } from './volume-line';

/** One of several recordings of the same place, with its own trim. */
export interface TrackTake {
  ch: Channels;
  in: number;
  out: number;
}

/** A missing field counts as 0 or off. */
export interface TrackFx {
  /** Low cut. */
  hp?: boolean;
  /** Equaliser gains in dB. */
  lo?: number;
  mid?: number;
  hi?: number;
  /** Amounts from 0 to 1: compressor, and what goes to the shared reverb and echo. */
  comp?: number;
  rev?: number;
  dly?: number;
}

export type GroupNumber = 1 | 2 | 3;

/** Sample positions are at the mix rate. */
export interface MixTrack {
  /** Never used again within a page. */
  readonly id: number;
  name: string;
  /** One or two channels. */
  ch: Channels;
  /** Samples per channel. */
  len: number;
  /** The used part of the sound: 0 <= in < out <= len. */
  in: number;
  out: number;
  /** Where on the timeline the used part begins. */
  offset: number;
  /** In dB. */
  gain: number;
  /** -1 is left, 1 is right. */
  pan: number;
  mute: boolean;
  solo: boolean;
  /** Fades in seconds. */
  fin: number;
  fout: number;
  /** The track that auto-duck listens to; one at most. */
  voice: boolean;
  color: string;
  /** The volume line: ascending positions within `ch`. Replaced on every change. */
  env: readonly VolumePoint[] | null;
  /** The volume line is being edited; one track at most. */
  envShow: boolean;
  /** Made by recording: what is recorded at the same place becomes a take of it. */
  rec: boolean;
  /** Only with two or more. The one in use may be trimmed further on the track itself. */
  takes: readonly TrackTake[] | null;
  take: number;
  fx: TrackFx | null;
  group: 0 | GroupNumber;
  from: MediaOrigin | null;
  /** What must be written under a work in which it is heard. */
  credits?: readonly string[] | undefined;
}

export interface TrackGroup {
  /** In dB. */
  gain: number;
  mute: boolean;
}

export interface MixerState {
  /** Top row first. */
  tracks: MixTrack[];
  /** Samples per second; 0 until the first track comes in, and then the same for the page's life. */
  sr: number;
  /** Samples per CSS pixel. */
  spp: number;
  /** The first sample at the left edge. */
  viewStart: number;
  cursor: number;
  /** Whether the other tracks get quieter while the voice track speaks, and by how many dB. */
  duck: boolean;
  duckDb: number;
  nextId: number;
  /** The saved mix was looked for. */
  loaded: boolean;
  groups: Record<GroupNumber, TrackGroup>;
}

export const TRACK_COLOURS = ['#e2c48b', '#7ab3ec', '#63c893', '#d98fd0', '#e9a843', '#8fd3d9', '#f08a7a'];

export const DUCK_DB = 12;

export function newGroups(): MixerState['groups'] {
  return { 1: { gain: 0, mute: false }, 2: { gain: 0, mute: false }, 3: { gain: 0, mute: false } };
}

/** The open mix. One object for the page's life; other code reads it by name. */
export const MX: MixerState = {
  tracks: [],
  sr: 0,
  spp: 1000,
  viewStart: 0,
  cursor: 0,
  duck: false,
  duckDb: DUCK_DB,
  nextId: 1,
  loaded: false,
  groups: newGroups(),
};

const USUAL_RATE = 44_100;

export function mixRate(): number {
  return MX.sr || USUAL_RATE;
}

/** The rate of a mix that begins with such a sound: a phone's voice must not make all later music as dull. */
export function rateForMix(sr: number): number {
  if (sr >= USUAL_RATE) return sr;
  return 48_000 % sr === 0 ? 48_000 : USUAL_RATE;
}

/** How much of the timeline the track covers, in samples. */
export function clipLength(track: MixTrack): number {
  return track.out - track.in;
}

export function clipEnd(track: MixTrack): number {
  return track.offset + clipLength(track);
}

/** In samples; 0 for an empty mix. */
export function mixLength(): number {
  return MX.tracks.reduce((length, track) => Math.max(length, clipEnd(track)), 0);
}

export function trackAudible(track: MixTrack): boolean {
  return !track.mute && (track.solo || !MX.tracks.some((other) => other.solo));
}

export function findTrack(id: number): MixTrack | undefined {
  return MX.tracks.find((track) => track.id === id);
}
