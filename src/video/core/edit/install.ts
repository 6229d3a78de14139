/*
 * Connects the editing commands with the rest of the app when installEdit is called. It draws the
 * tools, adds plain text to the text menu, registers the times of framed clips and the contents of
 * the clipboard, and publishes the commands under two names.
 */
import { publish } from '../../../shell';
import { seriesHolders } from '../project/series';
import { clipTimes, textMenu } from '../tables';
import { vAddText } from './add-text';
import { cloneSel, pasteItems, vDuplicateSel, videoClipboard } from './clipboard';
import { applyCutPlan } from './cut-plan';
import { framedTimes } from './follow-frame-clips';
import { vFreeze } from './freeze';
import { vDetachAudio, vSyncLinks } from './links';
import { vMarker, vRenameMarker } from './markers';
import { vCloseGap, vDeleteSel } from './remove';
import { splitItem, vSplit } from './split';
import { drawTools, vSetTool } from './tools';

export function installEdit(): void {
  drawTools();
  textMenu.add({ id: 'text', icon: 'text', label: 'Plain text', shortcut: 'T', run: () => vAddText() });
  clipTimes.add(framedTimes);
  seriesHolders.add({
    id: 'clipboard',
    // Read anew at each call, so what was copied after the installation counts as well.
    held: () => [videoClipboard.items.map(({ item }) => item), videoClipboard.fx, videoClipboard.nodes],
  });
  publish('__velmoran', {
    vSplit,
    splitItem,
    vFreeze,
    vMarker,
    vDeleteSel,
    vDuplicateSel,
    cloneSel,
    pasteItems,
    vCloseGap,
    vDetachAudio,
    vSyncLinks,
    vSetTool,
    applyCutPlan,
  });
  publish('__velmoranExtra', { vRenameMarker });
}
