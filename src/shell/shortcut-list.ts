/** The dialog that explains an editor's keys. */
import { html } from 'lit-html';
import { openDialog } from './dialog';

/** What they do, and the keys: " / " between alternatives, spaces between the keys of one. */
export type ListedKeys = readonly [action: string, keys: string];

const caps = (keys: string) =>
  keys.split(' ').map((key, _, all) => (key === '+' && all.length > 1 ? ' + ' : html`<kbd>${key}</kbd> `));

export function showShortcutList(rows: readonly ListedKeys[]): void {
  openDialog({
    title: 'Keyboard shortcuts',
    sub: 'On a Mac, use Cmd instead of Ctrl.',
    width: 440,
    body: html`<table class="keys"><tbody>${rows.map(
      ([action, keys]) =>
        html`<tr><td>${action}</td><td>${keys.split(' / ').map((one, index) => [index > 0 ? ' / ' : '', caps(one)])}</td></tr>`,
    )}</tbody></table>`,
    buttons: [{ label: 'Close', cls: 'primary', onClick: (close) => close() }],
  });
}
