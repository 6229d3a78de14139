/** Everything that the audio editor knows about the clip that is open. */
import type { Channels, FrequencyRange, ParamValue, PlanarAudio, SampleRange } from '../dsp';
import type { MarkerNames, Markers, MarkerWays } from './remap-markers';
import type { ClipVersion } from './versions';

/** Samples that were moved from memory into the store, in chunks. */
export interface ParkedChannels {
  id: string;
  /** Channel count. */
  n: number;
  /** Per channel: how many chunks, and the length in samples. */
  parts: readonly (readonly [chunks: number, length: number])[];
  isAsDecoded?: boolean;
}

/** Where a step's samples stood: in place of the `n` from `a` on. */
export interface ClipPatch {
  a: number;
  n: number;
}

export interface AudioUndoEntry {
  /** The channels before the step or, with a patch, what it changed of them; none while they are parked. */
  ch: Channels | null;
  patch?: ClipPatch;
  idb?: ParkedChannels;
  sel: ClipSelection | null;
  cursor: number;
  /** The step's name as people read it: "Cut", an effect's name. */
  label: string;
  markers: Markers;
  mnames: MarkerNames;
  /** From these markers to those after the step. */
  ways: MarkerWays;
  version: ClipVersion;
  /** Its channels are being written to the store. */
  parking?: boolean;
  /** Stop that and delete what was written. */
  abort?: boolean;
}

/** A stretch of the clip with nothing but noise: its spectrum, and where it lay. */
export interface NoiseSample extends SampleRange {
  spec: Float32Array;
}

/** A symbol, since to page scripts a selection is its two ends. */
export const isNew = Symbol('isNew');

export interface ClipSelection extends SampleRange {
  /** What was recorded or put in last. It only shows as selected: nobody has chosen it by hand. */
  readonly [isNew]?: boolean;
}

export interface AudioClipState {
  /** None means that the editor is empty. */
  ch: Channels | null;
  sr: number;
  /** Renewed by every edit. */
  version: ClipVersion;
  /** Samples per channel. */
  len: number;
  name: string;
  view: 'wave' | 'spec';
  sel: ClipSelection | null;
  /** 0 to `len` inclusive. */
  cursor: number;
  /** The end of the selection that the arrow keys move. */
  edge: 'a' | 'b';
  /** The sample at the left edge of the waveform; may lie between two. */
  viewStart: number;
  /** Samples per CSS pixel. */
  spp: number;
  /** Fit the view to the clip as soon as the waveform has a width. */
  needFit: boolean;
  markers: Markers;
  mnames: MarkerNames;
  /** What must be written under a work that uses the clip. Replaced on every change. */
  credits: readonly string[];
  /** The clipboard; it survives opening another clip. */
  clip: PlanarAudio | null;
  loop: boolean;
  undo: AudioUndoEntry[];
  redo: AudioUndoEntry[];
  /** A step is being read back from the store. */
  undoBusy: boolean;
  /** The one-time warnings of this clip were shown. */
  undoWarned: boolean;
  saveWarned: boolean;
  /** Edited since it was set. */
  dirty: boolean;
  /** The generated example, which is never backed up. */
  isExample: boolean;
  /** The noise sample that noise reduction has learned from this clip. */
  nrProfile: NoiseSample | null;
  /** Settings that the effect dialogs remember while the page is open, by effect. */
  fxMem: Record<string, Record<string, ParamValue>>;
  /** The frequency band of a box in the spectrogram. */
  fsel: FrequencyRange | null;
  /** The very selection that the box belongs to: it counts only while that one is selected. */
  fselFor: SampleRange | null;
}

/** The open clip. One object for the page's life; other code reads it by name. */
export const A: AudioClipState = {
  ch: null,
  sr: 44_100,
  version: {},
  len: 0,
  name: 'Untitled',
  view: 'wave',
  sel: null,
  cursor: 0,
  edge: 'b',
  viewStart: 0,
  spp: 1,
  needFit: true,
  markers: [],
  mnames: {},
  credits: [],
  clip: null,
  loop: false,
  undo: [],
  redo: [],
  undoBusy: false,
  undoWarned: false,
  saveWarned: false,
  dirty: false,
  isExample: false,
  nrProfile: null,
  fxMem: {},
  fsel: null,
  fselFor: null,
};

/** What somebody has selected by hand: not what only shows as selected because it has just been recorded or put in. */
export function chosenPart(): SampleRange | null {
  return A.sel?.[isNew] ? null : A.sel;
}
