/*
 * Connects the timeline to the editor: drawing goes to the shared operations, rows to the shared
 * tables, and input is listened to last.
 */
import { renderBin, renderTimeline, resetProject, showPlayhead } from '../operations';
import { itemMenu, mediaActions } from '../tables';
import { drawBin, MEDIA_ACTIONS } from './bin';
import { initBinInput } from './bin-drag';
import { cancelDrag, initTimelineInput } from './input';
import { ITEM_MENU } from './item-menu';
import { drawTimeline } from './view';
import { placePlayhead } from './zoom';

export function installTimeline(): void {
  renderTimeline.provide(drawTimeline);
  renderBin.provide(drawBin);
  showPlayhead.provide(placePlayhead);
  // Cancelling a drag may put back its earlier snapshot, so it must come before `next`.
  resetProject.extend('drag on the timeline', (next) => () => {
    cancelDrag();
    next();
  });
  itemMenu.add(...ITEM_MENU);
  mediaActions.add(...MEDIA_ACTIONS);
  initTimelineInput();
  initBinInput();
}
