/** What lies on the timeline. */
import type { TimedWord } from '../../../audio/dsp';
import type { Aspect } from './project';

/** Items and media draw from one counter, so an id is never used twice in a project. */
export type ItemId = number;
/** The clip maker's own media begin with "ck": they stay when the project is reset. */
export type MediaId = ItemId | `ck${string}`;

/** Which list an item lies in: main track, overlay lanes, text lanes, sound lanes. */
export type ItemKind = 'v1' | 'ovl' | 'text' | 'audio';

/** An item; or, as "tr", the transition after the main-track clip with this id. */
export interface ItemRef {
  readonly kind: ItemKind | 'tr';
  readonly id: ItemId;
}

// ---------------------------------------------------------------- What all items share

/** Offsets are fractions of the frame, from its centre; `rot` in degrees. */
export interface TextTransform {
  x: number;
  y: number;
  scale: number;
  rot: number;
  opacity: number;
}

/** Fractions of the source picture that are cut away at each side. */
export interface Crop {
  l: number;
  r: number;
  t: number;
  b: number;
}

export interface ClipTransform extends TextTransform {
  crop: Crop;
}

/** What can move: the transform, and the centre of a mask. */
export type KeyframeProp = 'x' | 'y' | 'scale' | 'rot' | 'opacity' | 'mx' | 'my';

export interface Keyframe {
  /** Seconds from the start of the item. */
  t: number;
  v: number;
  /** How the value moves from the keyframe before into this one: an id of `easings`, "smooth" when absent. */
  e?: string;
  /** Only this part of the easing's way, after a cut inside the movement. Choosing another easing removes it. */
  part?: [from: number, to: number];
}

/** Each list ascends by time and holds at least one keyframe. */
export type Keyframes = Partial<Record<KeyframeProp, Keyframe[]>>;

export interface VolumePoint {
  /** Seconds from the start of the item on the timeline. */
  t: number;
  /** Decibels on top of the item's volume. */
  v: number;
}

export interface ClipSoundEffects {
  /** Clear voice and even loudness; takes the place of `nr`. */
  enhance: boolean;
  nr: boolean;
}

/** Gains in decibels. */
export interface ThreeBands {
  lo: number;
  mid: number;
  hi: number;
}

/** How the sound of a clip or a sound item is shaped. */
export interface SoundShape {
  /** Linear gain, 0 to 2. */
  volume: number;
  /** Seconds. On clips they fade the picture as well. */
  fadeIn: number;
  fadeOut: number;
  afx: ClipSoundEffects;
  eq?: ThreeBands;
  /** Compression, 0 to 1. */
  comp?: number;
  /** The volume line, ascending; absent when it has no points. */
  vk?: VolumePoint[];
}

// ---------------------------------------------------------------- Clips

/** Speed factors at the start, the middle and the end of the clip's source range. */
export interface SpeedRamp {
  a: number;
  b: number;
  c: number;
}

export type CurvePoint = readonly [x: number, y: number];
/** Control points in 0 to 1: all colours together ("m"), then each of them. */
export type ToneCurves = Partial<Record<'m' | 'r' | 'g' | 'b', CurvePoint[]>>;

export interface WheelOffset {
  x: number;
  y: number;
  l: number;
}
/** Shadows, middle tones, highlights, everything. */
export type ColourWheels = Partial<Record<'sh' | 'mid' | 'hi' | 'off', WheelOffset>>;

export interface ClipGrade {
  /** A key of `LOOKS`, or "custom" once a value was changed by hand. */
  look: string;
  /** In stops. */
  exposure: number;
  contrast: number;
  highlights: number;
  shadows: number;
  sat: number;
  vibrance: number;
  temp: number;
  tint: number;
  fade: number;
  vignette: number;
  /** Teal shadows, orange highlights. */
  split: number;
  /** A key of the project's `luts`. */
  lut: string | null;
  lutMix: number;
  /** One colour changed alone: its hue, range (0 is off) and softness, then its shifts; `qshow` shows what is chosen. */
  qh: number;
  qw: number;
  qsoft: number;
  qdh: number;
  qds: number;
  qdl: number;
  qshow: number;
  curves?: ToneCurves;
  wheels?: ColourWheels;
}

/** Amounts; 0 is off. `mirror` counts 0, 1 (left to right) and 2 (four ways), the others run from 0 to 1. */
export interface ClipEffects {
  blur: number;
  sharp: number;
  grain: number;
  glow: number;
  pix: number;
  ca: number;
  shake: number;
  glitch: number;
  vhs: number;
  leak: number;
  pulse: number;
  mirror: number;
  zblur: number;
  noir: number;
  duo: number;
  poster: number;
  film: number;
}

/** Position and size as fractions of the drawn picture's box; the centre may be moved by keyframes "mx", "my". */
export interface ClipMask {
  type: 'none' | 'rect' | 'ellipse';
  x: number;
  y: number;
  w: number;
  h: number;
  feather: number;
  round: number;
  /** Keeps what lies outside. */
  invert: boolean;
}

export interface ChromaKey {
  on: boolean;
  color: string;
  sim: number;
  smooth: number;
  spill: number;
}

/** Into the next clip; the two clips overlap for its length. */
export interface ClipTransition {
  /** An id of `TRANSITIONS`. */
  type: string;
  dur: number;
}

/** Cutting people out of their background. The room that finds them adds its own fields. */
export interface CutoutSettings {
  on: boolean;
  /** 0.5 when absent. */
  threshold?: number;
  /** 0.3 when absent. */
  soft?: number;
}

/** Names a long row of numbers that lies beside the project's items, in `series`. */
export type SeriesId = `s-${string}`;

/** A value for each frame, say. `valuesOf` reads it. Long ones lie beside the items; older projects hold the numbers. */
export type Series = SeriesId | readonly number[];

/** Faces to be made unrecognisable, as they were found in the source. */
export interface FaceBlurTrack {
  on: boolean;
  /** Source seconds of the first look. */
  t0: number;
  /** Looks per second. */
  fps: number;
  /** Five numbers for each face: its look, from 0, then its left, top, width and height in the whole picture, 0 to 1. */
  frames: Series;
  style: 'blur' | 'pixel';
  /** Factor on the blur; 1 when absent. */
  amount?: number;
}

/** How far each moment of the source must be moved so that the picture stands still. */
export interface StabilisePath {
  on: boolean;
  /** Source seconds at which the path starts. */
  t0: number;
  /** Offsets per second. */
  fps: number;
  /** Fractions of the drawn picture. */
  dx: Series;
  dy: Series;
  /** Enlargement that hides the moving edges; 1.06 when absent. */
  zoom?: number;
}

/** The colours and tones that a correction is for. */
export interface NodeKey {
  on: boolean;
  /** Hue and how far around it, in degrees; from 359 on it is every hue. */
  h: number;
  w: number;
  soft: number;
  /** The darkest and the brightest tone. */
  ylo: number;
  yhi: number;
}

export interface WindowTrackPoint {
  /** Seconds from the start of the clip. */
  t: number;
  x: number;
  y: number;
}

/** The part of the picture that a correction is for: centre and half its size as parts of the whole picture. */
export interface NodeWindow {
  type: 'none' | 'circle' | 'rect' | 'grad';
  x: number;
  y: number;
  w: number;
  h: number;
  /** Degrees, clockwise. */
  rot: number;
  soft: number;
  /** Takes what lies outside. */
  inv: boolean;
  /** Where its centre moves, in the order of time. */
  trk: WindowTrackPoint[] | null;
}

/** One more colour correction after the clip's own. What it lacks is as in a new one. */
export interface GradeNode {
  /** Only `false` switches it off. */
  on?: boolean;
  /** Empty for a name that tells what it is for. */
  name?: string;
  /**
   * "serial", as without it, works on the picture so far. The others take the same picture as the node before: "parallel"
   * ones are averaged with it, "layer" ones cover it where their window and key are.
   */
  mode?: 'serial' | 'parallel' | 'layer';
  /** Strength, 0 to 1. */
  mix?: number;
  /** In stops. */
  ex?: number;
  con?: number;
  sat?: number;
  temp?: number;
  tint?: number;
  hi?: number;
  sh?: number;
  /** Degrees. */
  hue?: number;
  lift?: number;
  gam?: number;
  gain?: number;
  /** What the shadows and the highlights lean towards: hue in degrees and amount, 0 to 1. */
  shH?: number;
  shA?: number;
  hiH?: number;
  hiA?: number;
  q?: Partial<NodeKey>;
  win?: Partial<NodeWindow>;
  wheels?: ColourWheels;
  curves?: ToneCurves;
}

/** How a clip lies in a frame of this shape. */
export interface Framing {
  aspect: Aspect;
  fit: TimelineClip['fit'];
  xf: Pick<ClipTransform, 'x' | 'y' | 'scale'>;
  kf: Pick<Keyframes, 'x' | 'y' | 'scale'>;
}

/** What the main track and the overlay lanes have in common. */
export interface TimelineClip extends SoundShape {
  id: ItemId;
  /** None only for adjustment layers. */
  mediaId?: MediaId;
  /** Source seconds. Photos and adjustment layers always start at 0, so that `out` is their length. */
  in: number;
  out: number;
  speed: number;
  ramp?: SpeedRamp;
  /** Plays backwards: the item begins with the source's `out`. */
  rev?: boolean;
  /** Which part of the user's brand it is: the next brand takes its place. */
  brand?: 'intro' | 'outro' | 'logo';
  /** Of a logo: how long the video was when it ended together with that. Cut shorter by hand, it ends elsewhere. */
  until?: number;
  mute: boolean;
  /** "blur" lays the whole picture over a blurred fill; for the main track only. */
  fit: 'fit' | 'fill' | 'blur';
  xf: ClipTransform;
  kf: Keyframes;
  /** How it lay in the frames that it was placed for; the last one is what the frame of now has made of that. */
  framed?: Framing[];
  /** Its keyframes are this ready-made motion, which is moved and sized as a whole. */
  motion?: string;
  /** Turned by so many degrees on top of everything; a multiple of 90. */
  turn?: number;
  flipH?: boolean;
  flipV?: boolean;
  fx: ClipGrade;
  key: ChromaKey;
  efx?: ClipEffects;
  mask?: ClipMask;
  blend: GlobalCompositeOperation;
  nodes?: GradeNode[];
  seg?: CutoutSettings;
  faces?: FaceBlurTrack;
  stab?: StabilisePath;
}

/** Starts where the clip before ends, less their transition; see `v1Starts`. */
export interface MainClip extends TimelineClip {
  tr: ClipTransition;
  /** So many seconds longer for its transition, as long as its last picture is still this one of the source. */
  lent?: { by: number; out: number };
}

/** Something that is drawn over the picture by itself: confetti, snow. */
export interface ParticleSettings {
  type: string;
  /** 0 to 1 each. */
  amount: number;
  size: number;
  speed: number;
  /** Empty for the kind's own colours. */
  color: string;
}

export interface OverlayClip extends TimelineClip {
  /** Higher lanes cover lower ones. */
  lane: number;
  /** Timeline seconds. */
  start: number;
  gaveWay?: GivingWay;
  /** Has no picture of its own but grades what lies under it. */
  adj?: boolean;
  /** Shows what is spoken of, over whoever speaks. */
  broll?: boolean;
  /** Another camera's view of what the main track shows: what is cut out there goes here as well. */
  inStep?: boolean;
  /** With `adj`: draws these instead. */
  pfx?: ParticleSettings;
}

// ---------------------------------------------------------------- Texts and sounds

export type TextSize = 's' | 'm' | 'l' | 'xl';

/** How large a text is, and where it lies. */
export type TextLook = Pick<TextItem, 'size' | 'xf'>;

/** Where something lies on its lane. */
export interface ItemPlace {
  start: number;
  length: number;
  lane: number;
}

/** Where something belongs: over these moments, for so many seconds from the first one on. */
export interface OwnPlace extends ItemPlace {
  lasts: number;
}

/** What had to give way, and where it lies since. */
export interface GivingWay {
  own: OwnPlace;
  now: ItemPlace;
}

/** A title, a caption or a shape. */
export interface TextItem {
  id: ItemId;
  /** Line breaks are kept; empty for a shape. */
  text: string;
  start: number;
  dur: number;
  lane: number;
  gaveWay?: GivingWay;
  /** A key of `FONT_STACKS`, or "g:" and the name of a web font. */
  font: string;
  /** Only for web fonts. */
  weight?: number;
  size: TextSize;
  color: string;
  style: 'shadow' | 'outline' | 'box' | 'neon' | 'plain';
  boxColor?: string;
  /** Colour of a bar along the left edge of the box. */
  bar?: string;
  /** Colour of the stroke of the "outline" style. */
  outline?: string;
  pos: 'top' | 'middle' | 'bottom';
  align: 'center' | 'left';
  anim: string;
  /** Seconds of this animation that lie in the texts it was cut from: it goes on from one to the next. */
  cut?: { anim: string; before: number; after: number };
  upper?: boolean;
  xf: TextTransform;
  kf: Keyframes;
  /** The frame that it was arranged for, its look there, and what a frame of another shape has made of that. */
  arranged?: { aspect: Aspect; look: TextLook; now: TextLook };
  fadeIn?: number;
  fadeOut?: number;
  /** It is a caption. */
  cap?: boolean;
  /** It says a caption once more, in the language with this code. */
  lang2?: string;
  /** When each word is spoken, in seconds from the start of the item. */
  words?: TimedWord[];
  /** Colour of the word that is being spoken. */
  hl?: string;
  /** Colour of words that matter (numbers, strong words); none when they aren't marked. */
  kwc?: string | null;
  /** The item is a shape of this kind. */
  shape?: string;
  /** Width and height factors of a shape. */
  sw?: number;
  sh?: number;
  /** Only `false` leaves the shape hollow. */
  fill?: boolean;
  /** Rounded corners, as a fraction of the short side. */
  radius?: number;
  sticker?: boolean;
}

export interface SoundItem extends SoundShape {
  id: ItemId;
  mediaId: MediaId;
  /** Timeline seconds. */
  start: number;
  /** Source seconds. */
  in: number;
  out: number;
  lane: number;
  gaveWay?: GivingWay;
  /** Steps back while somebody speaks, by `duckDb` decibels. */
  duck: boolean;
  duckDb: number;
  /** The picture clip whose own sound this is; it moves with that clip. */
  link?: ItemId;
  /** As fast as that clip plays; 1 when it is missing. */
  speed?: number;
  /** Says what the main track says or shows, as a dub does: what is cut out there goes here as well. */
  inStep?: boolean;
  /** Is speech itself, so that others step back for it. */
  voice?: boolean;
  /** Only `false` lets it be cut off hard where the video ends. */
  autoFade?: boolean;
  /** The beat that was found in it; `beat0` in source seconds. */
  beats?: { bpm: number; beat0: number };
  /** Edges of other items snap to its beats. */
  beatSnap?: boolean;
  /** Music that was chosen for the video by itself: the next choice takes its place. */
  autoMusic?: boolean;
  /** A sound effect. */
  sfx?: boolean;
}

/** The item that each kind stands for. */
export interface ItemOf {
  v1: MainClip;
  ovl: OverlayClip;
  text: TextItem;
  audio: SoundItem;
}
export type AnyItem = ItemOf[ItemKind];
/** What lies on a lane, at a time of its own. */
export type LanedItem = Exclude<AnyItem, MainClip>;
