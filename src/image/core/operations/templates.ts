/** Templates, which the catalogue takes over once it is there. */
import { operation, type Row, table } from '../../../shell';
import type { DesignDocument, DesignLayout, DesignTemplate } from '../types';

/** Makes a design of a template, in page pixels. */
export const imTplBuild = operation<(template: DesignTemplate) => DesignDocument>('imTplBuild');
/** Begins a design from the template at this place of `IM_TEMPLATES`. */
export const imUseTemplate = operation<(index: number) => Promise<void>>('imUseTemplate');
export const tplThumb =
  operation<(template: DesignTemplate, canvas: HTMLCanvasElement) => Promise<void>>('tplThumb');
/** Into the "Templates" tab, or with `home` onto the start screen. */
export const renderTemplatesPanel =
  operation<(into: HTMLElement, options?: { home?: boolean }) => void>('renderTemplatesPanel');

/** Ways to lay out a page by itself, by name. */
export const IM_LAYOUTS = table<Row & { make: DesignLayout }>('IM_LAYOUTS');
