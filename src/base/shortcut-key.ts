import { isTyping } from './dom';

/** What else shortcuts are made of, by its place on the keyboard. */
const SIGNS: Partial<Record<string, string>> = { BracketLeft: '[', BracketRight: ']' };

/**
 * The key of a shortcut, in lower case. Keyboards for Greek, Russian or Arabic have no "z" to undo with: there it is the
 * key in its place.
 */
export function shortcutKey({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string {
  const isForeign = /^(?!\p{Script=Latin})\p{L}+$/u.test(key);
  const inPlace = /^Key([A-Z])$/.exec(code)?.[1] ?? SIGNS[code];
  return (isForeign && inPlace ? inPlace : key).toLowerCase();
}

/**
 * Whether this is Ctrl+S, which means the same while somebody types: what is typed counts first. For others the browser
 * would save the page.
 */
export function isSaveKey(event: KeyboardEvent): boolean {
  if (!(event.ctrlKey || event.metaKey) || shortcutKey(event) !== 's') return false;
  if (isTyping(event.target)) (event.target as HTMLElement).blur();
  return true;
}
