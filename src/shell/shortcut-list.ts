/** The dialog that explains an editor's keys. */
import { html } from 'lit-html';
import { openDialog } from './dialog';

/** What they do, and the keys, as everywhere: "Ctrl+S", with " / " between alternatives. */
export type ListedKeys = readonly [action: string, keys: string];

export function showShortcutList(rows: readonly ListedKeys[]): void {
  openDialog({
    title: 'Keyboard shortcuts',
    sub: 'On a Mac, use Cmd instead of Ctrl.',
    width: 440,
    body: html`<table class="keys"><tbody>${rows.map(
      ([action, keys]) =>
        html`<tr><td>${action}</td><td>${keys.split(' / ').map((one, index) => [index > 0 ? ' / ' : '', html`<kbd>${one}</kbd>`])}</td></tr>`,
    )}</tbody></table>`,
    buttons: [{ label: 'Close', cls: 'primary', onClick: (close) => close() }],
  });
}
