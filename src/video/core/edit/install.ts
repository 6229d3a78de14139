import { publish } from '../../../shell';
import {
  applyCutPlan,
  copySel,
  pasteClipboard,
  splitItem,
  toolDragStart,
  unlinkSound,
  vAddText,
  vCloseGap,
  vDeleteSel,
  vDetachAudio,
  vDuplicateSel,
  vFreeze,
  vMarker,
  vRenameMarker,
  vSetTool,
  vSplit,
  vSyncLinks,
} from '../operations';
import { textMenu } from '../tables';
import { addText } from './add-text';
import { cloneSel, copySelection, duplicateSelection, pasteAtPlayhead, pasteItems } from './clipboard';
import { cutRanges } from './cut-plan';
import { freezeFrame } from './freeze';
import { detachSound, syncLinks, unlink } from './links';
import { addMarker, renameMarker } from './markers';
import { closeGap, deleteSelection } from './remove';
import { cutItem, splitAtPlayhead } from './split';
import { drawTools, setTool, startToolDrag } from './tools';

export function installEdit(): void {
  splitItem.provide(cutItem);
  vSplit.provide(splitAtPlayhead);
  vAddText.provide(addText);
  vFreeze.provide(freezeFrame);
  vDuplicateSel.provide(duplicateSelection);
  vDeleteSel.provide(deleteSelection);
  copySel.provide(copySelection);
  pasteClipboard.provide(pasteAtPlayhead);
  vCloseGap.provide(closeGap);
  vDetachAudio.provide(detachSound);
  unlinkSound.provide(unlink);
  vMarker.provide(addMarker);
  vRenameMarker.provide(renameMarker);
  vSyncLinks.provide(syncLinks);
  vSetTool.provide(setTool);
  toolDragStart.provide(startToolDrag);
  applyCutPlan.provide(cutRanges);
  drawTools();
  textMenu.add({ id: 'text', icon: 'text', label: 'Text', shortcut: 'T', run: () => vAddText() });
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
