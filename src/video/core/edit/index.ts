/** Commands that change what lies on the timeline. */
export type { ClipboardEntry } from './brought-along';
export { cloneSel, pasteItems, videoClipboard } from './clipboard';
export { pieceOf } from './pieces';
export { deleteItems } from './remove';
