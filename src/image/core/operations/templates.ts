/** Templates and layouts, which the room with the templates brings. */
import { operation, type Row, table } from '../../../shell';
import type { BuiltPage, DesignLayout, DesignTemplate } from '../types';

/** Ways to lay out a page by itself, by name. Some of them come with the templates. */
export const IM_LAYOUTS = table<Row & { make: DesignLayout }>('IM_LAYOUTS');

/** Empty until `loadTemplates` is through. Then templates are found by their places, so more only come behind them. */
export const IM_TEMPLATES: DesignTemplate[] = [];

/** Brings all templates at its first call, and answers them. */
export const loadTemplates = operation<() => Promise<readonly DesignTemplate[]>>('loadTemplates');

/** Makes the page of a template. Those that make themselves have a size of their own. */
export const imTplBuild =
  operation<(template: DesignTemplate, w: number, h: number) => BuiltPage>('imTplBuild');

/** Draws how a template will look, and draws it again when its fonts or photos have come. */
export const tplThumb = operation<(canvas: HTMLCanvasElement, template: DesignTemplate) => void>('tplThumb');

/** Begins a design from the template at that place in the list, in the open page if that is empty and of its size. */
export const imUseTemplate = operation<(index: number) => Promise<void>>('imUseTemplate');

/** The templates with their pictures: into the editor's tab, or with `home` onto the start screen. */
export const renderTemplatesPanel =
  operation<(into: HTMLElement, options?: { home?: boolean }) => void>('renderTemplatesPanel');
