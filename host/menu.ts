/** The program's menu, as data: each platform draws it its own way. */
import { PRODUCT } from './settings';

/** Actions that the runtime knows by itself. */
export type Role =
  | 'close'
  | 'quit'
  | 'editMenu'
  | 'reload'
  | 'forceReload'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'fullScreen'
  | 'developerTools';

/**
 * `kind` says which fields exist, so readers narrow on it first: a line has no label, a role's
 * label and key may be missing, and an action alone carries `run`.
 */
export type MenuEntry =
  | { kind: 'line' }
  | { kind: 'role'; role: Role; label?: string; key?: string }
  | { kind: 'action'; label: string; key?: string; run(): void };

export interface MenuPart {
  label: string;
  entries: readonly MenuEntry[];
}

/**
 * `openPage` gets a path with its leading slash, because the caller joins it straight to the
 * origin: `/help` becomes `${ORIGIN}/help`.
 */
export interface MenuActions {
  openEditor(): void;
  openPage(path: string): void;
  checkUpdates(): void;
  about(): void;
}

/**
 * One object stands in all three menus that have lines, so it must stay free of state or identity
 * of its own.
 */
const LINE: MenuEntry = { kind: 'line' };

/**
 * Builds plain data and calls nothing until an entry runs. `openEditor`, `checkUpdates` and
 * `about` are handed over as bare functions, so they can't rely on `this`. Labels also serve as
 * lookup keys: the tests and the packed-start script find entries by their exact text. On macOS
 * the File menu ends with `close`, elsewhere with `quit`.
 */
export function makeMenu(os: NodeJS.Platform, version: string, actions: MenuActions): readonly MenuPart[] {
  return [
    {
      label: 'File',
      entries: [
        { kind: 'action', label: 'Open the editor', key: 'CmdOrCtrl+Shift+H', run: actions.openEditor },
        LINE,
        { kind: 'role', role: os === 'darwin' ? 'close' : 'quit' },
      ],
    },
    { label: 'Edit', entries: [{ kind: 'role', role: 'editMenu' }] },
    {
      label: 'View',
      entries: [
        { kind: 'role', role: 'reload', label: 'Reload' },
        { kind: 'role', role: 'forceReload', label: 'Force reload' },
        LINE,
        { kind: 'role', role: 'resetZoom', label: 'Actual size' },
        { kind: 'role', role: 'zoomIn', label: 'Zoom in' },
        { kind: 'role', role: 'zoomOut', label: 'Zoom out' },
        LINE,
        { kind: 'role', role: 'fullScreen', label: 'Full screen' },
        { kind: 'role', role: 'developerTools', label: 'Developer tools', key: 'F12' },
      ],
    },
    {
      label: 'Help',
      entries: [
        { kind: 'action', label: 'Help and guides', run: () => actions.openPage('/help') },
        { kind: 'action', label: 'Report a bug or ask for a feature', run: () => actions.openPage('/contact') },
        LINE,
        { kind: 'action', label: 'Check for updates', run: actions.checkUpdates },
        { kind: 'action', label: `About ${PRODUCT} ${version}`, run: actions.about },
      ],
    },
  ];
}
