/** What this system calls its keys. */

export function isAppleSystem(): boolean {
  return /Mac|iPhone|iPad/.test(navigator.platform);
}

/** The key that goes with letters in shortcuts. */
export function modifierKey(): '⌘' | 'Ctrl' {
  return isAppleSystem() ? '⌘' : 'Ctrl';
}
