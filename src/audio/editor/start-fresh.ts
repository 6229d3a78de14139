/** Back to an empty editor, with a way back to the clip. */
import { operation, Store, showToast } from '../../shell';
import { cancelBackup } from './backup';
import { audioChanged } from './clip';
import { setAudio, updateUI } from './operations';
import { freeUndoEntry } from './parked-history';
import { stopPlayback } from './playback';
import { hideResumeButton } from './resume';
import { A } from './state';

/**
 * Takes the clip out and gives up a backup that is still to come. What its history has in the store stays: the caller
 * frees it before (`freeHistory`), or keeps a way back.
 */
export function clearClip(): void {
  stopPlayback();
  cancelBackup();
  Object.assign(A, {
    ch: null,
    name: 'Untitled',
    sel: null,
    cursor: 0,
    markers: [],
    mnames: {},
    undo: [],
    redo: [],
    dirty: false,
    isExample: false,
    nrProfile: null,
  } satisfies Partial<typeof A>);
  audioChanged();
  updateUI();
}

/** What "New" does. A room that keeps clips as projects takes its place. */
export const startFresh = operation('startFresh', (): void => {
  const { ch, sr, name, markers, mnames, undo, redo, isExample, dirty } = A;
  if (!ch) {
    showToast('The editor is already empty.');
    return;
  }
  clearClip();
  for (const key of ['audio', 'meta']) Store.del(key).catch(() => {});
  hideResumeButton();

  const bringBack = () => {
    setAudio(ch, sr, name, { markers, mnames, example: isExample });
    Object.assign(A, { undo, redo, dirty });
    updateUI();
  };
  // The history's samples may lie in the store: they stay there as long as it can come back.
  const forget = () => {
    for (const entry of [...undo, ...redo]) freeUndoEntry(entry);
  };
  showToast('Started fresh', '', { label: 'Undo', fn: bringBack }, forget);
});
