/** The corners of a pinned picture follow what they lie on. */
import { showToast } from '../../../../shell';
import { aspectParts, edit, findItem, keepSeries, type OverlayClip, UNDO_ACTION, VX } from '../../../core';
import { followAreas, stretchToFollow } from '../follow';
import { framePictures } from '../grey-pictures';
import type { Manner } from '../search';
import { defaultPin, pinCornersAt, trackTimes } from './corners';

const WIDTH = 480;
/** Pixels across what is looked at around each corner. */
const PATCH = 19;
const MANNER: Manner = { most: PATCH, reach: 14, reachPart: 0, leap: 0.3, change: 0.1 };

/** A track's moments as they are drawn, with what was moved by hand, up to a time counted from the clip's start. */
function earlier(clip: OverlayClip, until: number): number[] {
  return trackTimes(clip.pin ?? defaultPin())
    .filter((t) => t < until - 0.001)
    .flatMap((t) => [t, ...(pinCornersAt(clip, t)?.flat() ?? [])]);
}

export async function trackPinCorners(given: OverlayClip): Promise<void> {
  const stretch = stretchToFollow(given);
  const start = stretch && pinCornersAt(given, stretch.from);
  if (!start) return;
  const [across, down] = aspectParts(VX.aspect);
  const height = Math.round((WIDTH * down) / across);
  const path = await followAreas({
    title: 'Following the four corners',
    failed: "Couldn't follow these corners. Put them on clear, high-contrast points.",
    ...stretch,
    open: () => framePictures(given, WIDTH, height, VX),
    areas: start.map(([x, y]) => ({ x, y, w: PATCH / WIDTH, h: PATCH / height })),
    manner: MANNER,
  });
  if (!path) return;
  const done = edit(() => {
    const clip = findItem('ovl', given.id);
    if (!clip?.pin) return false;
    const before = earlier(clip, stretch.from);
    const rows = path.flatMap(({ t, places }) => [t, ...places.flat()]);
    const { off: _, from: __, ...pin } = clip.pin;
    clip.pin = { ...pin, trk: keepSeries(Float32Array.from([...before, ...rows])) };
    return true;
  });
  if (done) showToast('The corners follow the movement from here on.', '', UNDO_ACTION);
}
