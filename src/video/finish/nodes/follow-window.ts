/** Windows that follow what they lie on. */
import { showToast } from '../../../shell';
import { edit, findPictureClip, inspected, type TimelineClip, UNDO_ACTION } from '../../core';
import { followInClip, thinned } from '../../tools';
import { setWindow } from './edits';
import { trackedWindowAt, wholeNode } from './model';

/** The middle of a window looks alike for longer than its edges. */
const MIDDLE = 0.6;
const LEAST = 0.04;

/** Lets the window of a node follow the movement under it, from the playhead to the clip's end. */
export async function trackNodeWindow(clip: TimelineClip, place: number): Promise<void> {
  const node = clip.nodes?.[place];
  if (!node) return;
  const { win } = wholeNode(node);
  const [x, y] = trackedWindowAt(win, inspected().local);
  const size = (half: number) => Math.max(LEAST, 2 * half * MIDDLE);
  const path = await followInClip(clip, { x, y, w: size(win.w), h: size(win.h) });
  const [first] = path ?? [];
  if (!path || !first || path.length < 2) return;
  const done = edit(() => {
    const now = findPictureClip(clip.id)?.item;
    return (
      now !== undefined &&
      setWindow(now, place, (old) => {
        const before = old.trk?.filter(({ t }) => t < first.t - 0.001) ?? [];
        return { ...old, trk: [...before, ...thinned(path)] };
      })
    );
  });
  if (done) showToast('The window follows the movement from here on.', '', UNDO_ACTION);
}
