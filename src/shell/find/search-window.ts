/** The tool search that opens anywhere, by Ctrl+K or from the top bar. */

import { html, render } from 'lit-html';
import { type Close, isTouchScreen, listen, modifierKey, query, shortcutKey } from '../../base';
import { currentView, onRoute } from '../current-view';
import { closeDialog } from '../dialog';
import { coverPage, layers } from '../layers';
import { endPlainToast } from '../toast';
import { exampleWords } from './offered';
import { forgetSearchIndex } from './page-index';
import { bindSearchInput } from './results';

/** Narrower than this, the placeholder has no room for an example. */
const NARROW = 520;

let closeOpen: Close | null = null;

export function uxOpenSearch(text = ''): void {
  if (layers.search) {
    query<HTMLInputElement>('input', layers.search)?.focus();
    return;
  }
  endPlainToast();
  forgetSearchIndex();
  const backdrop = document.createElement('div');
  backdrop.className = 'uxsearch';
  const example = exampleWords()[0];
  const placeholder = `What do you want to do?${example && innerWidth >= NARROW ? ` e.g. ${example.phrase}` : ''}`;
  render(
    html`<div class="panel" role="dialog" aria-modal="true" aria-label="Find a tool">
      <div class="ask">
        <input type="search" id="uxQ" aria-label="Find a tool or button" aria-expanded="true" autocomplete="off"
          spellcheck="false" enterkeyhint="go" placeholder=${placeholder} .value=${text}>
        <button class="btn" aria-label="Close" @click=${() => close()}>${isTouchScreen() ? 'Close' : 'Esc'}</button>
      </div>
      <div class="hits" id="uxHits" role="listbox" aria-label="Results"></div>
      <p class="keys"><kbd>↑</kbd><kbd>↓</kbd> choose <kbd>Enter</kbd> open <kbd>${modifierKey()}+K</kbd> anywhere</p>
    </div>`,
    backdrop,
  );
  const close = () => {
    if (layers.search !== backdrop) return;
    closeOpen = null;
    stopListening();
    stopFollowing();
    uncover();
  };
  const input = query<HTMLInputElement>('input', backdrop)!;
  const draw = bindSearchInput(input, query('.hits', backdrop)!, (item) => {
    close();
    closeDialog();
    item.run();
  });
  const stopListening = listen(
    window,
    'keydown',
    (event) => {
      if (event.key === 'Tab') {
        // The list belongs to the field; the only other stop is the Close button.
        event.preventDefault();
        if (document.activeElement === input) query('.ask .btn', backdrop)?.focus();
        else input.focus();
      } else if (event.key !== 'Escape') {
        return;
      } else {
        event.preventDefault();
        close();
      }
      event.stopPropagation();
    },
    { capture: true },
  );
  const view = currentView();
  const stopFollowing = onRoute((shown) => {
    if (shown !== view) close();
  });
  const uncover = coverPage('search', backdrop, close);
  closeOpen = close;
  draw();
  // At once, so that what is typed right after Ctrl+K arrives; and again, as a press takes the focus when it ends.
  input.focus();
  setTimeout(() => input.focus());
}

export function installSearchWindow(): void {
  listen(
    window,
    'keydown',
    (event) => {
      if (!(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey || shortcutKey(event) !== 'k')
        return;
      event.preventDefault();
      event.stopPropagation();
      if (closeOpen) closeOpen();
      // A running job must be left alone until it ends.
      else if (!layers.busy) uxOpenSearch();
    },
    { capture: true },
  );
  const button = query<HTMLButtonElement>('#uxSearchB');
  if (!button) return;
  button.title = `Find a tool (${modifierKey()}+K)`;
  const hint = query('kbd', button);
  if (hint) hint.textContent = `${modifierKey()}+K`;
  listen(button, 'click', () => uxOpenSearch());
}
