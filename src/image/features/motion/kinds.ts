/** How layers come onto the page and what they do there, with the words that people choose by. */

type Kinds = readonly (readonly [key: string, label: string])[];

export const ANIM_IN_KINDS = [
  ['none', 'None'],
  ['fade', 'Fade'],
  ['rise', 'Rise'],
  ['drop', 'Drop'],
  ['left', 'From left'],
  ['right', 'From right'],
  ['pop', 'Pop'],
  ['zoom', 'Zoom'],
  ['spin', 'Spin'],
  ['blur', 'Blur'],
  ['wipe', 'Wipe'],
  ['type', 'Typewriter'],
] as const satisfies Kinds;

export const ANIM_LOOP_KINDS = [
  ['none', 'None'],
  ['pulse', 'Pulse'],
  ['float', 'Float'],
  ['wiggle', 'Wiggle'],
  ['rotate', 'Rotate'],
] as const satisfies Kinds;

/** For all layers of a page at once. */
export const PAGE_ANIM_PRESETS = [
  ['rise', 'Rise'],
  ['fade', 'Fade'],
  ['pop', 'Pop'],
  ['left', 'Slide'],
  ['blur', 'Blur'],
  ['mix', 'Mixed'],
  ['none', 'Still'],
] as const satisfies Kinds;

export const PAGE_TRANSITIONS = [
  ['fade', 'Fade'],
  ['slide', 'Slide'],
  ['cut', 'Cut'],
] as const satisfies Kinds;

export type EntranceKind = (typeof ANIM_IN_KINDS)[number][0];
export type LoopKind = (typeof ANIM_LOOP_KINDS)[number][0];
export type PagePreset = (typeof PAGE_ANIM_PRESETS)[number][0];
export type PageTransition = (typeof PAGE_TRANSITIONS)[number][0];
