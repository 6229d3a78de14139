import { escapeHtml } from '../../../../shell';

/** Signs that no XML file may hold: one alone and nothing of it can be read. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: those are the ones.
const FORBIDDEN = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g;

/** For texts and values of attributes alike. */
export function svgEscape(value: unknown): string {
  return escapeHtml(String(value).replace(FORBIDDEN, ''));
}

/** A length or coordinate: to a hundredth of a pixel, and always a number. */
export function svgNumber(value: number): string {
  return String(Math.round(value * 100) / 100 || 0);
}
