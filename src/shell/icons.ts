/** The line icons that every control uses, looked up by name. */
import drawings from 'virtual:icons';
import type { TemplateResult } from 'lit-html';
import { lineIcon } from '../base';

/** Icon name to the inner markup of a drawing on a 24 x 24 grid. */
export const ICONS: Readonly<Record<string, string>> = drawings;

const ATTRIBUTES =
  'viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"';

/** The markup of a whole icon; an unknown name gives an empty one. */
export function iconSvg(name: string): string {
  return `<svg ${ATTRIBUTES}>${ICONS[name] ?? ''}</svg>`;
}

/** The same icon for templates, with a class for its size ("i" is 16 px). */
export function icon(name: string, classes = 'i'): TemplateResult {
  return lineIcon(ICONS[name] ?? '', classes);
}

/** Replaces what the button shows by an icon and, when given, a label that narrow windows may hide. */
export function setButtonIcon(id: string, name: string, label?: string): void {
  const button = document.getElementById(id);
  if (!button) return;
  button.innerHTML = iconSvg(name);
  if (label) {
    const text = document.createElement('span');
    text.className = 'lbl';
    text.textContent = label;
    button.append(text);
  }
}
