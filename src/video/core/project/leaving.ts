/** Nobody loses an edit by closing the page. */
import { listen } from '../../../shell';
import { projSaveNow } from '../operations';
import { isSaveDue } from './autosave';
import { keepLastMoment } from './last-moment';
import { hasContent } from './open';
import { isLeftUnsaved } from './save';

/** What waits for its quiet moment is kept now. */
function saveAtOnce(): void {
  if (!isSaveDue()) return;
  keepLastMoment();
  void projSaveNow();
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
