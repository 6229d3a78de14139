/** The menu of what can be done with a thing: a flat list of rows at a point of the window. */
import { html, nothing } from 'lit-html';
import { icon } from './icons';
import { closePopup, openPopup } from './popup';

/** Icon name, label, shortcut (empty for none), action, and whether it can be chosen; `null` is a line. */
export type ContextMenuItem =
  readonly [icon: string, label: string, shortcut: string, action: () => void, enabled: boolean] | null;

export function showContextMenu(items: readonly ContextMenuItem[], x: number, y: number): void {
  const choose = (action: () => void) => {
    closePopup();
    action();
  };
  const rows = items.map((item) => {
    if (!item) return html`<hr role="separator">`;
    const [name, label, shortcut, action, enabled] = item;
    return html`<button role="menuitem" ?disabled=${!enabled} @click=${() => choose(action)}>
        ${icon(name)}<span>${label}</span>${shortcut ? html`<kbd>${shortcut}</kbd>` : nothing}</button>`;
  });
  openPopup('ctx', rows, { x, y });
}
