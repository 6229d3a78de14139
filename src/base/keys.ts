/** What this system calls its keys, and whether fingers do the work. */

export function isAppleSystem(): boolean {
  return /Mac|iPhone|iPad/.test(navigator.platform);
}

/** The key that goes with letters in shortcuts. */
export function modifierKey(): '⌘' | 'Ctrl' {
  return isAppleSystem() ? '⌘' : 'Ctrl';
}

/** Hints say "tap" there, and nothing of shortcuts. */
export function isTouchScreen(): boolean {
  return matchMedia('(pointer: coarse)').matches;
}

/** A hint that speaks of clicks, as a touch screen has to say it. What it says of keys and of dropping files has no meaning there. */
export function hintText(text: string): string {
  if (!isTouchScreen()) return text;
  return text
    .replace(/ (?:with|or press) (?:Ctrl|Enter)[+\w]*/g, '')
    .replace(/(?:^| )[^.]*\b(?:Ctrl|Shift|Esc)\b[^.]*\./g, '')
    .replace(/(^|[.…]) ?or drop (?:it|them) here\.\s?/gi, '$1')
    .replace(/, or drop (?:it|them) here/g, '')
    .trimStart()
    .replace(/Right-click/g, 'Hold')
    .replace(/Click/g, 'Tap')
    .replace(/click/g, 'tap');
}
