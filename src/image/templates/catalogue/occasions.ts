import type { DesignTemplate } from '../../core';

/** Holidays and events; and words to find photos by, for all that have none yet. */
export function addOccasions(_templates: DesignTemplate[]): void {}
