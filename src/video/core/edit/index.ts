/** Commands that change what lies on the timeline. */
export { addLayerOverAll, vAddAdjustment } from './add-adjustment';
export { vAddText } from './add-text';
export { type ClipboardEntry, lutHere } from './brought-along';
export { cloneSel, copySel, pasteClipboard, pasteItems, vDuplicateSel, videoClipboard } from './clipboard';
export { applyCutPlan, type CutPlan } from './cut-plan';
export { SourceEdge } from './edge';
export { editInFrame, followFrame } from './follow-frame';
export { editMainTrack, followPicture, isCover } from './follow-picture';
export { vFreeze } from './freeze';
export { unlinkSound, vDetachAudio, vSyncLinks } from './links';
export { vMarker, vRenameMarker } from './markers';
export { appendClip, isOpeningMusic, moveWithClips } from './move-with-clips';
export { changePace } from './pace';
export { partBetween, pieceOf } from './pieces';
export { deleteItems, vCloseGap, vDeleteSel } from './remove';
export { splitItem, vSplit } from './split';
export { toolDragStart, vSetTool } from './tools';
export { setClipLength } from './transitions';
