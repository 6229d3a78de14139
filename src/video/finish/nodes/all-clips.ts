import { counted, showToast } from '../../../shell';
import { edit, type TimelineClip, UNDO_ACTION } from '../../core';
import { copyGrade, hasOwnPicture } from './edits';

/** Gives these clips the whole grade of one of them, nodes included, as one step; `told` says it of "2 more clips". */
export function gradeClips(
  clips: readonly TimelineClip[],
  from: TimelineClip,
  told: (others: string) => string,
): void {
  const others = clips.filter((clip) => clip.id !== from.id && hasOwnPicture(clip));
  if (others.length === 0) {
    showToast('There are no other clips.');
    return;
  }
  edit(() => {
    for (const clip of others) copyGrade(clip, from);
  });
  showToast(told(counted(others.length, 'more clip')), '', UNDO_ACTION);
}
