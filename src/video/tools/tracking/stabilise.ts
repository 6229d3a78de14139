/** Shaky clips are held still: each moment is moved back to where the camera was meant to point. */
import { isCancel, showToast, withProgress } from '../../../shell';
import {
  editInFrame,
  findPictureClip,
  keepSeries,
  mediaOf,
  type TimelineClip,
  UNDO_ACTION,
  VX,
  vFind,
  vPause,
} from '../../core';
import { tracker } from './away';
import { type GreyPictures, sourcePictures } from './grey-pictures';
import type { Grey } from './search';
import { type Pointed, STEADY_RATE, type Steadying, steadyPath } from './steady-path';

/**
 * Width of the pictures that are compared. The moves are later divided by the picture's size, so
 * they are parts of the frame and fit the clip at full size.
 */
const WIDTH = 256;
const FEWEST = 3;
/** Below this nobody sees a difference. */
const STEADY = 0.004;

/**
 * Takes promises, so that a comparison can be lined up before its two pictures are ready.
 */
const shiftOf = async (before: Promise<Grey>, now: Promise<Grey>, signal: AbortSignal) =>
  tracker.run('shift', { before: await before, now: await now }, { signal });

async function cameraWay(
  pictures: GreyPictures,
  { in: from, out: to }: TimelineClip,
  onProgress: (fraction: number) => void,
  signal: AbortSignal,
): Promise<Pointed[]> {
  let before = await pictures.at(from);
  const times = [before.since];
  const shifts: Promise<[x: number, y: number]>[] = [];
  // The small addition makes up for rounding: from 2 to 2.3 seconds the product is 5.999…, which
  // would lose the sixth step.
  const steps = Math.floor((to - from) * STEADY_RATE + 0.001);
  for (let step = 1; step <= steps; step++) {
    const now = await pictures.at(from + step / STEADY_RATE);
    signal.throwIfAborted();
    onProgress(step / steps);
    // Steps can be closer together than the pictures of the source, and then the same one comes
    // again. Skipping it keeps the times strictly rising.
    if (now.since <= before.since) continue;
    // The thread may be behind, but not by more than a few pictures.
    await shifts.at(-3);
    const shift = shiftOf(before.grey, now.grey, signal);
    // What fails is heard at the end.
    shift.catch(() => {});
    // `shifts` and `times` grow together, but `times` began with the first picture: shift `i`
    // leads to time `i + 1`.
    shifts.push(shift);
    times.push(now.since);
    before = now;
  }
  // Shifts between neighbours are added up to places: (2, 0) and then (-1, 3) give (0, 0), (2, 0),
  // (1, 3).
  const way: Pointed[] = [{ t: times[0]!, x: 0, y: 0 }];
  for (const [i, [x, y]] of (await Promise.all(shifts)).entries()) {
    way.push({ t: times[i + 1]!, x: way[i]!.x + x, y: way[i]!.y + y });
  }
  return way;
}

async function analyse(clip: TimelineClip): Promise<Steadying> {
  return withProgress('Stabilising', async (dialog, signal) => {
    // In the order in which it was filmed.
    const pictures = await sourcePictures({ ...clip, rev: false }, WIDTH);
    try {
      const way = await cameraWay(pictures, clip, (done) => dialog.set(done, 'Following the camera…'), signal);
      if (way.length < FEWEST) throw new Error('The clip is too short.');
      return steadyPath(way, clip.in, clip.out, pictures.width, pictures.height);
    } finally {
      // Also reached after a failure or a cancel, so the pictures are released either way.
      pictures.close();
    }
  });
}

export async function vStabilise(given: unknown = vFind(VX.sel)): Promise<void> {
  const clip = given as TimelineClip | null;
  const media = clip && mediaOf(clip);
  if (!clip || media?.kind !== 'video' || media.missing) {
    showToast('Select a video clip first.');
    return;
  }
  vPause();
  let found: Steadying;
  try {
    found = await analyse(clip);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't stabilise this clip.", 'warn');
    return;
  }
  const { dx, dy, shake, zoom } = found;
  // The analysis takes a while, so the clip is looked up again by its id. If it is gone, nothing
  // is changed and no message appears.
  const done = editInFrame(() => {
    const now = findPictureClip(clip.id)?.item;
    if (!now) return false;
    // Value `k` belongs to the source time `t0 + k / fps`, which is why the start of the analysed
    // stretch is stored too.
    now.stab = { on: true, t0: clip.in, fps: STEADY_RATE, dx: keepSeries(dx), dy: keepSeries(dy), zoom };
    return true;
  });
  if (!done) return;
  // A zoom of 1.05 reads as 5%. The result is stored for a steady clip as well; only the message
  // differs.
  const enlarged = `Stabilised (zoomed in ${Math.round((zoom - 1) * 100)}% to hide the edges)`;
  showToast(shake < STEADY ? 'This clip was already steady.' : enlarged, '', UNDO_ACTION);
}
