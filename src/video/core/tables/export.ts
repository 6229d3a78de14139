/** Settings that rooms above add to the export dialog. */
import type { TemplateResult } from 'lit-html';
import { type Row, table } from '../../../shell';
import type { ExportOptions } from '../types';

export interface ExportField extends Row {
  /** "form" stands among the settings, "note" under the estimate of the file's size. */
  readonly place: 'form' | 'note';
  markup(chosen: Partial<ExportOptions>): TemplateResult | null;
  /** Runs when Export is pressed, before the export starts; may change the options. */
  apply?(dialog: HTMLElement, options: ExportOptions): void;
}

export const exportFields = table<ExportField>('exportFields');
