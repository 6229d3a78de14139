/** More ways in which a value moves into a keyframe. */
import { easeOutBack, easeOutCubic } from '../../../shell';
import type { Easing } from '../../core';

/** Like a ball that comes to rest: each hop is a parabola, lower than the one before. */
const HOPS = [
  { until: 1, middle: 0, floor: 0 },
  { until: 2, middle: 1.5, floor: 0.75 },
  { until: 2.5, middle: 2.25, floor: 0.9375 },
  { until: 2.75, middle: 2.625, floor: 0.984375 },
] as const;

function bounce(progress: number): number {
  const hop = HOPS.find(({ until }) => progress < until / 2.75) ?? HOPS[3];
  return 7.5625 * (progress - hop.middle / 2.75) ** 2 + hop.floor;
}

export const MORE_EASINGS: readonly Easing[] = [
  { id: 'in', order: 1, label: 'Ease in', ease: (u) => u ** 3 },
  { id: 'out', order: 2, label: 'Ease out', ease: easeOutCubic },
  { id: 'hold', order: 3, label: 'Hold', ease: () => 0 },
  { id: 'back', order: 4, label: 'Overshoot', ease: easeOutBack },
  { id: 'bounce', order: 5, label: 'Bounce', ease: bounce },
];
