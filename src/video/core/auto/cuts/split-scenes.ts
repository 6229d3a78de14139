/** Splits a clip wherever its shot changes. */
import { clamp, isCancel, showProgressModal, showToast } from '../../../../shell';
import { splitItem } from '../../edit/split';
import { findItem, itemStart, mediaOf } from '../../items';
import { sampleVideo, vPause } from '../../operations';
import { edit, UNDO_ACTION } from '../../project/undo';
import { itemDur, v1At } from '../../time';
import type { ItemId, MainClip, TimelineClip } from '../../types';
import { VX } from '../../vx';

/** Cuts this near to an end of the clip aren't made, in source seconds. */
const EDGE = 0.2;
const SAMPLES = 400;

function clipMeant(given?: TimelineClip): MainClip | null {
  const selected = VX.sel?.kind === 'v1' ? findItem('v1', VX.sel.id) : null;
  const clip = (given && findItem('v1', given.id)) ?? selected ?? v1At(VX.time).a?.c ?? null;
  const media = clip && mediaOf(clip);
  return media?.kind === 'video' && !media.missing ? clip : null;
}

export async function splitScenes(given?: TimelineClip): Promise<void> {
  const clip = clipMeant(given);
  const media = clip && mediaOf(clip);
  if (!clip || !media) {
    showToast('Select a video clip first.');
    return;
  }
  if (clip.ramp) {
    showToast('Remove the speed ramp to split this clip.');
    return;
  }
  vPause();
  let stopped = false;
  const progress = showProgressModal('Finding scene changes', () => {
    stopped = true;
  });
  try {
    const { id, in: from, out: to } = clip;
    const rate = clamp(SAMPLES / (to - from), 2, 6);
    const { cuts } = await sampleVideo(
      media,
      from,
      to,
      rate,
      (fraction) => progress.set(0.9 * fraction, 'Looking at every shot…'),
      () => stopped,
    );
    progress.close();
    const inside = cuts.filter((cut) => cut > from + EDGE && cut < to - EDGE);
    const count = inside.length > 0 ? splitAt(id, inside) : 0;
    if (count === 0) showToast('No scene changes found in this clip.');
    else showToast(`Split into ${count + 1} scenes`, '', UNDO_ACTION);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't read this video.", 'warn');
  } finally {
    progress.close();
  }
}

/** Splits the clip at these source times; answers how many splits were made. */
function splitAt(id: ItemId, cuts: readonly number[]): number {
  let count = 0;
  edit(() => {
    const clip = findItem('v1', id);
    if (!clip) return false;
    const start = itemStart('v1', clip);
    const length = itemDur(clip);
    const { in: from, speed, rev } = clip;
    // Played backwards, a moment lies as far from the clip's end.
    const times = cuts.map((cut) => (cut - from) / (speed || 1)).map((t) => (rev ? length - t : t));
    // From the last one on, since the clip itself is always the first part.
    for (const t of times.sort((a, b) => b - a)) if (splitItem('v1', clip, start + t)) count++;
    return count > 0;
  });
  return count;
}
