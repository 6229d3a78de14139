/** Help for people who are new here: it adds to the editors' own markup and presses their own buttons. */

import { queryAll } from '../../base';
import { onRoute } from '../current-view';
import { installHeldLabels } from './held-labels';
import { installHeldMenus } from './held-menus';
import { addPhoneDocks } from './phone-docks';
import { addEmptyStarters, addSampleButtons } from './starters';
import { installViewTips } from './view-tips';

/** Every icon button tells its name when the pointer rests on it. */
function fillButtonTitles(): void {
  for (const button of queryAll('button[aria-label]:not([title])')) {
    button.title = button.getAttribute('aria-label') ?? '';
  }
}

/** Adds what is missing; a view may bring more of its markup when it is entered. */
export function refreshGuidance(): void {
  addEmptyStarters();
  addSampleButtons();
  addPhoneDocks();
  fillButtonTitles();
}

export function installGuidance(): void {
  refreshGuidance();
  onRoute(refreshGuidance);
  installViewTips();
  installHeldLabels();
  installHeldMenus();
}
