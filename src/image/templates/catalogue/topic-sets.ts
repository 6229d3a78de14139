import type { DesignTemplate } from '../../core';

/** Shops, feasts, services. */
export function addTopicSets(_templates: DesignTemplate[]): void {}
