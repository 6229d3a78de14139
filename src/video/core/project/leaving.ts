/** Nobody loses an edit by closing the page. */
import { listen } from '../../../shell';
import { projSaveNow } from '../operations';
import { isSaveDue } from './autosave';
import { hasContent } from './open';
import { isLeftUnsaved } from './save';

/** What waits for its quiet moment is written now. The store's worker finishes it when the page is gone. */
function saveAtOnce(): void {
  if (isSaveDue()) void projSaveNow();
}

export function listenToLeaving(): void {
  // A tab that is put away may be closed without another word.
  listen(document, 'visibilitychange', () => {
    if (document.hidden) saveAtOnce();
  });
  listen(window, 'beforeunload', (event) => {
    saveAtOnce();
    if (hasContent() && isLeftUnsaved()) event.preventDefault();
  });
}
