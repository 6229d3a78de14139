import type { DesignTemplate } from '../../core';

/** More words to find them by. */
export function enrichTemplateTags(_templates: DesignTemplate[]): void {}
