/** Cuts the video by its words. */
import { counted, formatTime, showToast } from '../../../../shell';
import { applyCutPlan, type CutPlan, canBeCut, edit, UNDO_ACTION, VX, vPause } from '../../../core';
import { selectedWordIndices } from './selection';
import { trEntries, wordCutPlan } from './words';

/** Cuts as one step, and tells how much; `false` when there was nothing to cut. */
export function cutAndTell(plans: readonly CutPlan[], label: string): boolean {
  let removed = 0;
  const isCut = edit(() => {
    removed = applyCutPlan(plans);
    if (removed === 0) return false;
    VX.sel = null;
    VX.msel = [];
    return true;
  });
  if (isCut) showToast(`${label} · ${formatTime(removed, 1)} shorter`, '', UNDO_ACTION);
  return isCut;
}

/** Cuts these words, or the selected ones, out of the video. */
export function vTrDelete(indices: readonly number[] = selectedWordIndices(), label?: string): void {
  if (indices.length === 0) return;
  vPause();
  const entries = trEntries();
  const free = indices.filter((i) => entries[i] && canBeCut(entries[i].c));
  if (free.length === 0) {
    showToast('Words of clips that play backwards or at a changing speed can’t be cut.', 'warn');
    return;
  }
  if (cutAndTell(wordCutPlan(free, entries), label ?? `Cut ${counted(free.length, 'word')}`)) {
    getSelection()?.removeAllRanges();
  }
}
