/** Templates, which the catalogue takes over once it is there. */
import { operation, type Row, table } from '../../../shell';
import type { BuiltPage, DesignLayout, DesignTemplate } from '../types';

/** Makes the page of a template, in pixels of that size. */
export const imTplBuild =
  operation<(template: DesignTemplate, w: number, h: number) => BuiltPage>('imTplBuild');
/** Begins a design from the template at this place of `IM_TEMPLATES`. */
export const imUseTemplate = operation<(index: number) => Promise<void>>('imUseTemplate');
/** Draws it as large as the canvas allows, and better ones when fonts have come. */
export const tplThumb = operation<(canvas: HTMLCanvasElement, template: DesignTemplate) => void>('tplThumb');
/** Into the "Templates" tab, or with `home` onto the start screen. */
export const renderTemplatesPanel =
  operation<(into: HTMLElement, options?: { home?: boolean }) => void>('renderTemplatesPanel');

/** Ways to lay out a page by itself, by name. */
export const IM_LAYOUTS = table<Row & { make: DesignLayout }>('IM_LAYOUTS');
