/** Called after every change; each draws once, whatever the number of calls. */
import { operation } from '../../../shell';

/** The page, on the next frame. */
export const imDraw = operation<() => void>('imDraw');
export const renderLeftPanel = operation<() => void>('renderLeftPanel');
export const renderRightPanel = operation<() => void>('renderRightPanel');
/** Name, Undo and Redo. */
export const refreshHeader = operation<() => void>('refreshHeader');
export const renderPagesStrip = operation<() => void>('renderPagesStrip');
/** The outline of the selected pixels, after every change of `IM.selMask`. */
export const refreshSelectionOutline = operation<() => void>('refreshSelectionOutline');

/** After a change of the selection or of a layer's fields. */
export function refreshPanels(): void {
  renderRightPanel();
  renderLeftPanel();
  refreshHeader();
}

export function imAll(): void {
  refreshPanels();
  imDraw();
}
