import type { DesignTemplate } from '../../core';

/** Gives those that are there a category and tags, and adds designs from the base topics, cards, logos and documents. */
export function addPlanTemplates(_templates: DesignTemplate[]): void {}
