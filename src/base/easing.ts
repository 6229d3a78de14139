/** How far something has moved at a part of its time, both from 0 to 1. */

/** It begins and ends softly. */
export const easeInOutQuad = (p: number): number => (p < 0.5 ? 2 * p * p : 1 - (2 - 2 * p) ** 2 / 2);

/** It comes to rest softly. */
export const easeOutCubic = (p: number): number => 1 - (1 - p) ** 3;

/** It goes a little too far before it comes to rest. */
export const easeOutBack = (p: number): number => 1 + 2.70158 * (p - 1) ** 3 + 1.70158 * (p - 1) ** 2;
