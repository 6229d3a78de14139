/** The list of the editor's keys, from the rows that make them work. */
import { isTouchScreen, type ListedKeys, showShortcutList } from '../../../shell';
import type { DesignMenuRow } from '../tables/panels';
import { type DesignKey, designKeys, designTools } from '../tables/tools';

const NAMES: Readonly<Record<string, string>> = { ' ': 'Space', escape: 'Esc' };

/** "ctrl+shift+]" reads as "Ctrl+Shift+]". */
export function keyCaps(keys: string): string {
  const parts = keys.split(/\+(?=.)/);
  return parts.map((key) => NAMES[key] ?? key.charAt(0).toUpperCase() + key.slice(1)).join('+');
}

/** What the pointer and the platform's own keys do. */
const MORE_KEYS: readonly ListedKeys[] = [
  ['Cut, copy, paste', 'Ctrl+X / C / V'],
  ['Select several', 'Shift+click'],
  ['Zoom', 'Ctrl+scroll'],
];

function showDesignShortcuts(): void {
  const tools = designTools
    .rows()
    .flatMap(({ title, key }): ListedKeys[] => (key ? [[title.replace(/ \(.*/, ''), keyCaps(key)]] : []));
  // What is looked at before the usual keys, since it counts only at times, is read after them.
  const keys = designKeys
    .rows()
    .toSorted((a, b) => Math.abs(a.order ?? 0) - Math.abs(b.order ?? 0))
    .map(({ label, keys, help }): ListedKeys => [label, help ?? keyCaps(keys[0]!)]);
  showShortcutList([...tools, ...keys, ...MORE_KEYS]);
}

export const SHORTCUTS_KEY: DesignKey = {
  id: 'shortcuts',
  order: 1000,
  keys: ['shift+?', '?'],
  label: 'Keyboard shortcuts',
  help: '?',
  run: showDesignShortcuts,
};

export const SHORTCUTS_ROW: DesignMenuRow = {
  id: 'shortcuts',
  order: 3000,
  icon: 'help',
  label: 'Keyboard shortcuts',
  keys: '?',
  shown: () => !isTouchScreen(),
  run: showDesignShortcuts,
};
