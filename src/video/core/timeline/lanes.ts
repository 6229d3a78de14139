/** The timeline's measures: which lanes there are, how high they stand, and where times lie. */
import { itemsOf } from '../items';
import { itemDur, vDuration } from '../time';
import type { ItemKind, VideoDocument } from '../types';
import { VX } from '../vx';

export const MIN_PPS = 2;
export const MAX_PPS = 800;

/** As the style sheet has it. */
export const RULER_HEIGHT = 26;
/** What items leave free at the top and the bottom of their lane. */
export const LANE_EDGE = 4;

/** Room after the end, for dragging things there. */
const SPARE_SECONDS = 4;
const LEAST_SECONDS = 10;

export interface Lane {
  readonly kind: ItemKind;
  readonly lane: number;
  readonly label: string;
  /** Pixels. */
  readonly h: number;
  /** Nothing lies on it: it waits for what is put there. */
  readonly spare?: boolean;
}

/** High enough to be hit, and no more: what is used should be in view. */
const SPARE_HEIGHT = 20;

/** From top to bottom. Above the highest used lane of each kind one stands empty. */
export function timelineLanes(project: VideoDocument = VX): Lane[] {
  const lanesOf = (kind: 'ovl' | 'text' | 'audio', letter: string, first: number, h: number): Lane[] => {
    const highest = itemsOf(kind, project).reduce((most, { lane }) => Math.max(most, lane), -1);
    return Array.from({ length: Math.max(1, highest + 2) }, (_, lane) => {
      const spare = lane > highest;
      return { kind, lane, label: `${letter}${lane + first}`, h: spare ? SPARE_HEIGHT : h, spare };
    });
  };
  return [
    ...lanesOf('ovl', 'V', 2, 50).reverse(),
    { kind: 'v1', lane: 0, label: 'V1', h: 62 },
    ...lanesOf('text', 'T', 1, 30),
    ...lanesOf('audio', 'A', 1, 44),
  ];
}

/** The lane at a distance from the timeline's top, ruler included. */
export function laneAtHeight(lanes: readonly Lane[], y: number): Lane | null {
  let top = RULER_HEIGHT;
  if (y < top) return null;
  for (const lane of lanes) {
    top += lane.h;
    if (y < top) return lane;
  }
  return null;
}

/** Up to where the ruler goes. Sounds may lie behind the project's end. */
export function rulerEnd(project: VideoDocument = VX): number {
  let end = Math.max(LEAST_SECONDS, vDuration(project));
  for (const sound of project.audio) end = Math.max(end, sound.start + itemDur(sound));
  return end + SPARE_SECONDS;
}

const HOUR = 3600;
const RULER_STEPS = [0.5, 1, 2, 5, 10, 15, 30, 60, 120, 300, 600, 1800, HOUR];
const LABEL_WIDTH = { sec: 64, tc: 90 } as const;

/** Seconds between two labels of the ruler. */
export function rulerStep(pps: number, mode: keyof typeof LABEL_WIDTH = 'sec'): number {
  const least = LABEL_WIDTH[mode] / pps;
  return RULER_STEPS.find((step) => step >= least) ?? HOUR * 2 ** Math.ceil(Math.log2(least / HOUR));
}
