/** Arrow keys, Home and End go from tab to tab, in every row or column of tabs. */
import { type Close, listen, queryAll } from '../base';

export function installTabKeys(): Close {
  const press = (event: KeyboardEvent) => {
    // Tabs of page scripts lie in shadow roots.
    const [tab] = event.composedPath();
    const list = tab instanceof HTMLElement && tab.matches('[role=tab]') && tab.closest('[role=tablist]');
    if (!list || event.ctrlKey || event.altKey || event.metaKey) return;
    const tabs = () => queryAll('[role=tab]:not(:disabled)', list);
    const all = tabs();
    const at = all.indexOf(tab);
    const to = {
      ArrowRight: at + 1,
      ArrowDown: at + 1,
      ArrowLeft: at - 1,
      ArrowUp: at - 1,
      Home: 0,
      End: -1,
    }[event.key];
    if (to === undefined) return;
    event.preventDefault();
    // The editor's own shortcuts would move what is selected.
    event.stopPropagation();
    const next = to % all.length;
    all.at(next)?.click();
    // It may have been drawn anew.
    tabs().at(next)?.focus();
  };
  return listen(document, 'keydown', press, { capture: true });
}
