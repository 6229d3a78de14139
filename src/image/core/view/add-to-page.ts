import { editDesign } from '../history/undo';
import { IM } from '../state';
import type { DesignDocument } from '../types';
import { imSetTool } from './header';
import { uncoverPage } from './panels';

/** One step that puts something new on the page: it is in hand then, whichever tool was used before. */
export function addToPage(change: (doc: DesignDocument) => unknown): void {
  if (!editDesign(change)) return;
  uncoverPage();
  if (IM.tool !== 'move') imSetTool('move');
}
