/** The text that runs before each page of the program's windows. */
import { readFileSync } from 'node:fs';
import type { MenuPart, Role } from '../menu';
import { HOST, ORIGIN } from '../settings';

/** What the runtime does by its own keys, or can't do, has no row in the menu that the page draws. */
const ROLE_LABELS: Partial<Record<Role, string>> = {
  quit: 'Quit',
  close: 'Close',
  reload: 'Reload',
  forceReload: 'Force reload',
  fullScreen: 'Full screen',
};

export interface DrawnMenu {
  columns: { label: string; rows: ({ id: number; label: string; key?: string } | null)[] }[];
  /** What each row does, by its id. */
  actions: (Role | (() => void))[];
}

export function drawMenu(menu: readonly MenuPart[]): DrawnMenu {
  const actions: DrawnMenu['actions'] = [];
  const columns = menu.map(({ label, entries }) => ({
    label,
    rows: entries.flatMap((entry) => {
      if (entry.kind === 'line') return [null];
      const text = entry.kind === 'action' ? entry.label : ROLE_LABELS[entry.role];
      if (!text) return [];
      const id = actions.push(entry.kind === 'action' ? entry.run : entry.role) - 1;
      return [{ id, label: text, ...(entry.key ? { key: entry.key.replace('CmdOrCtrl', 'Ctrl') } : {}) }];
    }),
  }));
  // A line at the end of a column, or after another, divides nothing.
  for (const column of columns) {
    column.rows = column.rows.filter(
      (row, i, all) => row || (i > 0 && all[i - 1] && all.slice(i).some(Boolean)),
    );
  }
  return { columns: columns.filter(({ rows }) => rows.length > 0), actions };
}

/**
 * @param binding The name under which the browser offers the way to the program. Pages never see it: this text
 * takes it away before they run.
 */
export function pageScript(binding: string, columns: DrawnMenu['columns']): string {
  const read = (name: string) =>
    readFileSync(new URL(`../page/${name}.js`, import.meta.url), 'utf8').replace(/^export /gm, '');
  return `(() => {
const send = globalThis[${JSON.stringify(binding)}];
delete globalThis[${JSON.stringify(binding)}];
if (!send || !${JSON.stringify([ORIGIN, `https://www.${HOST}`])}.includes(location.origin)) return;
const waiting = new Map();
let last = 0;
const invoke = (channel, argument) => new Promise((resolve, reject) => {
  waiting.set(++last, { resolve, reject });
  send(JSON.stringify({ id: last, channel, argument }));
});
${read('bridge')}
${read('overlay')}
const bridge = Object.freeze(makeBridge(${JSON.stringify(process.platform)}, invoke));
Object.defineProperty(globalThis, 'velmoranDesktop', { value: bridge, enumerable: true });
const ask = top === globalThis ? installOverlay(${JSON.stringify(columns)}, (id) => invoke('menu', id)) : null;
Object.defineProperty(globalThis, ${JSON.stringify(`${binding}Back`)}, { value: Object.freeze({
  ask,
  settle(id, error, result) {
    const call = waiting.get(id);
    waiting.delete(id);
    if (error === null) call?.resolve(result);
    else call?.reject(new Error(error));
  },
}) });
${read('token-shim')}
})();`;
}
