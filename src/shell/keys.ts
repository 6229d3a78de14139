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
