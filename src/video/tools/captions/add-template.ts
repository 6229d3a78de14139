import { type TextItem, vAddText } from '../../core';
import { ensureFont } from '../editing/fonts';

/** Adds a title in a ready-made look. */
export function vAddTemplate(preset: Partial<TextItem>): void {
  if (preset.font?.startsWith('g:')) void ensureFont(preset.font.slice(2));
  vAddText(structuredClone(preset));
}
