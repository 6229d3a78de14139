/** When the layers of a page move, and where they are at a moment. */
import { clamp, easeOutBack, easeOutCubic } from '../../../shell';
import type { DesignLayer, DesignPage } from '../../core';

/** Seconds. */
export const ENTRANCE = 0.7;
const STAGGER = 0.18;
/** A page stays this long after the last entrance, and never shorter than `SHORTEST` by itself. */
const REST = 2;
const SHORTEST = 3;

/** How a layer differs from how it stands in the design. */
export interface AnimState {
  /** Factor of its opacity. */
  a: number;
  /** Page pixels. */
  dx: number;
  dy: number;
  /** Scale, about its middle. */
  s: number;
  /** Degrees. */
  r: number;
  /** Page pixels. */
  blur: number;
  /** The part of its letters that shows; none for all. */
  chars: number | null;
  /** The part of its width that shows, from the left. */
  wipe: number;
}

export const hasEntrance = ({ anim }: DesignLayer) => Boolean(anim?.in) && anim!.in !== 'none';
export const hasLoop = ({ anim }: DesignLayer) => Boolean(anim?.loop) && anim!.loop !== 'none';

/** Seconds that a layer's entrance takes. */
export function entranceOf({ anim }: DesignLayer): number {
  return anim?.dur && anim.dur > 0 ? anim.dur : ENTRANCE;
}

/**
 * The layers that come in and move as one thing, the lowest first: those of a group, unless some of them were given an
 * animation of their own.
 */
export function movesWith(layers: readonly DesignLayer[], layer: DesignLayer): readonly DesignLayer[] {
  if (!layer.group || !layer.anim) return [layer];
  const members = layers.filter(({ group }) => group === layer.group);
  const own = moveOf(layer);
  return members.every((member) => moveOf(member) === own) ? members : [layer];
}

const moveOf = (layer: DesignLayer) => {
  const { in: kind, delay, loop } = layer.anim ?? {};
  return [kind ?? 'none', entranceOf(layer), delay ?? '', loop ?? 'none'].join();
};

/**
 * When each entrance begins, in seconds from the page's beginning; layers without a time of their own follow each other,
 * the lowest first.
 */
export function startsOf(layers: readonly DesignLayer[]): ReadonlyMap<DesignLayer, number> {
  const starts = new Map<DesignLayer, number>();
  let place = 0;
  for (const layer of layers.filter(hasEntrance)) {
    if (starts.has(layer)) continue;
    const start = layer.anim?.delay ?? STAGGER * place;
    for (const member of movesWith(layers, layer)) starts.set(member, start);
    place++;
  }
  return starts;
}

export function animStart(layers: readonly DesignLayer[], layer: DesignLayer): number {
  return startsOf(layers).get(layer) ?? 0;
}

/** From this moment on the layer stays as it is in the design; never for one that keeps moving. */
export function settlesAt(layer: DesignLayer, start: number): number {
  if (hasLoop(layer)) return Infinity;
  return hasEntrance(layer) ? start + entranceOf(layer) : 0;
}

/** Seconds that a page shows. */
export function imPageDur({ dur, layers }: Pick<DesignPage, 'dur' | 'layers'>): number {
  if (dur && dur > 0) return dur;
  const ends = [...startsOf(layers)].map(([layer, start]) => start + entranceOf(layer));
  return Math.max(SHORTEST, ...ends.map((end) => end + REST));
}

type Motion = (progress: number, side: number) => Partial<AnimState>;

/** By the eased progress, which ends at 1, and the page's shorter side. */
const ENTRANCES: Readonly<Record<string, Motion>> = {
  fade: (e) => ({ a: e }),
  rise: (e, side) => ({ a: e, dy: (1 - e) * side * 0.08 }),
  drop: (e, side) => ({ a: e, dy: -(1 - e) * side * 0.08 }),
  left: (e, side) => ({ a: e, dx: -(1 - e) * side * 0.18 }),
  right: (e, side) => ({ a: e, dx: (1 - e) * side * 0.18 }),
  zoom: (e) => ({ a: e, s: 1.35 - 0.35 * e }),
  spin: (e) => ({ a: e, r: -(1 - e) * 120, s: 0.4 + 0.6 * e }),
  blur: (e, side) => ({ a: e, blur: (1 - e) * side * 0.025 }),
  wipe: (e) => ({ wipe: e }),
};

/** By the plain progress. */
const STEADY: Readonly<Record<string, Motion>> = {
  pop: (p) => ({ s: Math.max(0.001, easeOutBack(p)), a: Math.min(1, 4 * p) }),
  type: (p) => ({ chars: p }),
};

const wave = (t: number, period: number) => Math.sin((2 * Math.PI * t) / period);

const LOOPS: Readonly<Record<string, (state: AnimState, t: number, side: number) => void>> = {
  pulse: (state, t) => {
    state.s *= 1 + 0.045 * wave(t, 1.2);
  },
  float: (state, t, side) => {
    state.dy += wave(t, 2.4) * side * 0.012;
  },
  wiggle: (state, t) => {
    state.r += 4 * wave(t, 0.7);
  },
  rotate: (state, t) => {
    state.r += 60 * t;
  },
};

/** Where a layer is, `t` seconds after its page began; `start` is when it comes in, `side` the page's shorter one. */
export function animStateAt(layer: DesignLayer, t: number, start: number, side: number): AnimState {
  const state: AnimState = { a: 1, dx: 0, dy: 0, s: 1, r: 0, blur: 0, chars: null, wipe: 1 };
  const { in: kind = 'none', loop = 'none' } = layer.anim ?? {};
  if (hasEntrance(layer)) {
    const progress = clamp((t - start) / entranceOf(layer), 0, 1);
    const motion = STEADY[kind]?.(progress, side) ?? ENTRANCES[kind]?.(easeOutCubic(progress), side);
    Object.assign(state, motion);
  }
  LOOPS[loop]?.(state, Math.max(0, t), side);
  return state;
}
