/** Many photos edited in one go, and the start screen's sizes by group. */
import { html } from 'lit-html';
import { icon, later, publish } from '../../../shell';
import { moreRows, renderStartScreen, startButtons, updateScrollButtons } from '../../core';
import { renderSizeCategories } from './size-chips';

/**
 * Each `import()` stands inside a function, so this line alone doesn't load the dialog or the code
 * that edits photos.
 */
const dialog = later(() => import('./dialog'));
const run = later(() => import('./run'));

export const openBatchDialog = dialog.fn('openBatchDialog');

export function installBatch(): void {
  moreRows.add({
    id: 'edit many photos',
    order: 160,
    icon: 'batch',
    label: 'Edit many photos at once…',
    run: openBatchDialog,
  });
  startButtons.add({
    id: 'edit many photos',
    body: () =>
      html`<button class="btn lg" id="imBatchB" @click=${openBatchDialog}>${icon('batch')}Edit many photos</button>`,
  });
  // The order matters: the chips and the hiding of cards look up elements of the start screen, so
  // its own drawing is awaited first. The scroll buttons come last, since hidden cards change how
  // much there is to scroll.
  renderStartScreen.extend('size groups', (next) => async () => {
    await next();
    renderSizeCategories();
    updateScrollButtons();
  });
  publish('__velmoranImage', { imBatchRun: run.fn('imBatchRun') });
}
