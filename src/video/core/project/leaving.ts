/** Nobody loses an edit by closing the page, or by going to another tab. */
import { isCovered, listen, showToast } from '../../../shell';
import { projSaveNow, vOpenProject, vRefresh } from '../operations';
import { VX } from '../vx';
import { isSaveDue } from './autosave';
import { keepLastMoment } from './last-moment';
import { hasContent } from './open';
import { isLeftUnsaved, isSaving } from './save';
import { isOvertaken } from './versions';

/** What waits for its quiet moment, or for the store, is kept now. */
function saveAtOnce(): void {
  if (isSaveDue() || isSaving()) keepLastMoment();
  if (isSaveDue()) void projSaveNow();
}

/** Whoever comes back to a tab finds the project as they left it in another one. */
async function catchUp(): Promise<void> {
  const isBusy = isSaveDue() || isSaving() || isLeftUnsaved() || isCovered() || VX.swapped;
  if (!VX.pid || !isOvertaken() || isBusy) return;
  if (!(await vOpenProject(VX.pid))) return;
  vRefresh();
  showToast(`“${VX.pname}” was changed in another tab. This is how it is now.`);
}

export function listenToLeaving(): void {
  // A tab that is put away may be closed without another word.
  listen(document, 'visibilitychange', () => {
    if (document.hidden) saveAtOnce();
  });
  listen(window, 'focus', () => void catchUp());
  listen(window, 'beforeunload', (event) => {
    saveAtOnce();
    if (hasContent() && isLeftUnsaved()) event.preventDefault();
  });
}
