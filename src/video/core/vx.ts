/**
 * The open video project, its ids, and what every item has by default. What draws, measures or exports a video takes
 * the document as its last argument, with `VX` as default, so that another one can be rendered meanwhile.
 */
import type {
  ChromaKey,
  ClipEffects,
  ClipGrade,
  ClipMask,
  ClipSoundEffects,
  ClipTransform,
  Crop,
  ItemId,
  ItemKind,
  ItemOf,
  MainClip,
  OverlayClip,
  SoundItem,
  TextItem,
  TextTransform,
  TimelineClip,
  VideoDocument,
  VideoProject,
} from './types';

export function emptyDocument(): VideoDocument {
  return {
    media: new Map(),
    v1: [],
    ovl: [],
    texts: [],
    audio: [],
    markers: [],
    chapters: {},
    tracks: {},
    inPt: null,
    outPt: null,
    aspect: '16:9',
    bg: '#000000',
    luts: {},
    series: new Map(),
    trans: {},
  };
}

export const VX: VideoProject = {
  ...emptyDocument(),
  sel: null,
  msel: [],
  time: 0,
  pps: 60,
  playing: false,
  nextId: 1,
  undo: [],
  redo: [],
  loaded: false,
  loadP: null,
  snap: true,
  tool: 'select',
  pid: null,
  pname: 'My video',
  useProxy: true,
  pick: null,
  nodeSel: 0,
  nodeShow: null,
  tcMode: 'sec',
  bigWarned: false,
  exportMem: null,
};

const USUAL_RATE = 30;

/** Frames per second, where a rate is needed. */
export function frameRate({ fps }: Pick<VideoDocument, 'fps'> = VX): number {
  return fps ?? USUAL_RATE;
}

export function nextItemId(): ItemId {
  return VX.nextId++;
}

/** The name of a lane's switch in `tracks`. Texts can't be muted, sounds can't be hidden. */
export function trackSwitch(what: 'hide' | 'mute', kind: ItemKind, lane = 0): string {
  if (kind === 'v1') return `v1${what}`;
  const lanes = { ovl: 'v', text: 't', audio: 'a' }[kind];
  return `${lanes}${what === 'hide' ? 'h' : 'm'}${lane}`;
}

/** Under which name `chapters` keeps the title of the marker at this time. */
export function chapterKey(marker: number): string {
  return marker.toFixed(2);
}

// ---------------------------------------------------------------- Defaults, a fresh record each time

export const noCrop = (): Crop => ({ l: 0, r: 0, t: 0, b: 0 });
export const defaultTextXf = (): TextTransform => ({ x: 0, y: 0, scale: 1, rot: 0, opacity: 1 });

export function defaultXf(): ClipTransform {
  return { ...defaultTextXf(), crop: noCrop() };
}

export function defaultGrade(): ClipGrade {
  return {
    look: 'none',
    exposure: 0,
    contrast: 0,
    highlights: 0,
    shadows: 0,
    sat: 0,
    vibrance: 0,
    temp: 0,
    tint: 0,
    fade: 0,
    vignette: 0,
    split: 0,
    lut: null,
    lutMix: 1,
    qh: 0,
    qw: 0,
    qsoft: 0.4,
    qdh: 0,
    qds: 0,
    qdl: 0,
    qshow: 0,
  };
}

export function defaultEffects(): ClipEffects {
  return {
    blur: 0,
    sharp: 0,
    grain: 0,
    glow: 0,
    pix: 0,
    ca: 0,
    shake: 0,
    glitch: 0,
    vhs: 0,
    leak: 0,
    pulse: 0,
    mirror: 0,
    zblur: 0,
    noir: 0,
    duo: 0,
    poster: 0,
    film: 0,
  };
}

export function defaultMask(): ClipMask {
  return { type: 'none', x: 0, y: 0, w: 0.6, h: 0.6, feather: 0.1, round: 0.15, invert: false };
}

export function defaultKey(): ChromaKey {
  return { on: false, color: '#00d639', sim: 0.14, smooth: 0.08, spill: 0.5 };
}

export function defaultAudioFx(): ClipSoundEffects {
  return { enhance: false, nr: false };
}

/** The colour looks: what each sets over the default grade. */
export const LOOKS: Readonly<Record<string, Partial<ClipGrade>>> = {
  none: {},
  vivid: { contrast: 0.12, sat: 0.25, vibrance: 0.2 },
  warm: { temp: 0.35, sat: 0.08, highlights: 0.05 },
  cool: { temp: -0.35, tint: 0.05, contrast: 0.05 },
  cinematic: { contrast: 0.18, split: 0.6, sat: -0.08, shadows: -0.08, vignette: 0.25 },
  moody: { exposure: -0.25, contrast: 0.22, sat: -0.3, shadows: -0.15, vignette: 0.4, temp: -0.1 },
  bw: { sat: -1, contrast: 0.2 },
  vintage: { fade: 0.45, temp: 0.25, sat: -0.25, contrast: -0.1, vignette: 0.3 },
  bright: { exposure: 0.25, shadows: 0.2, vibrance: 0.25 },
  film: { fade: 0.25, contrast: 0.1, split: 0.3, sat: -0.12 },
};

// ---------------------------------------------------------------- Completing items

type Loose<T> = { [P in keyof T]?: T[P] extends object ? Partial<T[P]> : T[P] };

/** What an item may still lack before `normItem` has completed it. */
export type ItemDraft<K extends ItemKind> = Loose<ItemOf[K]> & { id: ItemId };

/**
 * Completes an item in place: a new one, or one from an older version. What it holds already stays, fields that
 * this version doesn't know included.
 */
export function normItem<K extends ItemKind>(item: ItemDraft<K>, kind: K): ItemOf[K] {
  const given = item as ItemOf[ItemKind];
  if (kind === 'text') completeText(given as TextItem);
  else if (kind === 'audio') completeSound(given as SoundItem);
  else if (kind === 'v1' || kind === 'ovl') completeClip(given as TimelineClip, kind);
  return given as ItemOf[K];
}

function completeClip(clip: TimelineClip, kind: 'v1' | 'ovl'): void {
  clip.speed ||= 1;
  clip.volume ??= 1;
  clip.mute = Boolean(clip.mute);
  clip.fadeIn ||= 0;
  clip.fadeOut ||= 0;
  clip.fit ||= 'fit';
  clip.xf = { ...defaultXf(), ...clip.xf, crop: { ...noCrop(), ...clip.xf?.crop } };
  clip.fx = { ...defaultGrade(), ...clip.fx };
  clip.key = { ...defaultKey(), ...clip.key };
  clip.kf ??= {};
  clip.afx = { ...defaultAudioFx(), ...clip.afx };
  clip.blend ||= 'source-over';
  if (kind === 'v1') {
    (clip as MainClip).tr ??= { type: 'none', dur: 0.6 };
    return;
  }
  const overlay = clip as OverlayClip;
  overlay.lane ??= 0;
  overlay.start ??= 0;
  // Older versions left a start in layers that were split, which then had a wrong length.
  if (overlay.adj && overlay.in > 0) {
    overlay.out -= overlay.in;
    overlay.in = 0;
  }
}

function completeText(text: TextItem): void {
  text.lane ??= 0;
  text.xf = { ...defaultTextXf(), ...text.xf };
  text.kf ??= {};
  text.align ||= 'center';
  text.text ??= '';
  text.font ||= 'display';
  text.size ||= 'm';
  text.color ||= '#ffffff';
  text.style ||= 'plain';
  text.pos ||= 'middle';
  text.anim ||= 'none';
}

function completeSound(sound: SoundItem): void {
  sound.lane ??= 0;
  sound.volume ??= 0.8;
  sound.fadeIn ||= 0;
  sound.fadeOut ||= 0;
  sound.afx = { ...defaultAudioFx(), ...sound.afx };
  sound.duck = Boolean(sound.duck);
  sound.duckDb ||= 12;
}
