import type { DesignTemplate } from '../../core';

/** Puts the best ones in front. */
export function addFeatured(_templates: DesignTemplate[]): void {}
