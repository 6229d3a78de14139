/** Follows areas through a clip or through the frame: the page decodes the next picture while a thread searches the last. */
import { fmtPercent, isCancel, showToast, withProgress } from '../../../shell';
import { type AnyItem, findPictureClip, itemDur, itemStart, type TimelineClip, VX, vPause } from '../../core';
import { tracker } from './away';
import { clipPictures, type GreyPictures } from './grey-pictures';
import type { PathPoint } from './path';
import type { Area, Followed, Grey, Manner } from './search';

/** Pictures a second. */
const RATE = 15;
/** The very end belongs to what follows. */
const BEFORE_END = 0.01;
const SHORTEST = 0.2;
/** Pictures that wait for the thread. */
const MOST_BEHIND = 4;

/** One moment: seconds from the clip's start, and the centre of each area as parts of the picture, 0 to 1. */
export interface Moment {
  t: number;
  places: readonly (readonly [x: number, y: number])[];
}

interface Task {
  /** Of the dialog that tells how far it is. */
  title: string;
  /** What is said when it can't be done. */
  failed: string;
  /** Where it happens, opened under the dialog. */
  open(): Promise<GreyPictures>;
  /** Seconds from the clip's start. */
  from: number;
  to: number;
  /** Centres and sizes as parts of the picture. */
  areas: readonly Area[];
  manner: Manner;
}

/** The seconds of a clip that can be followed, from the playhead on. The user is told when too few are left. */
export function stretchToFollow(clip: TimelineClip): { from: number; to: number } | null {
  const found = findPictureClip(clip.id);
  const to = itemDur(clip);
  const from = found ? Math.max(0, VX.time - itemStart(found.kind, found.item as AnyItem)) : to;
  if (to - from >= SHORTEST) return { from, to };
  showToast('Move the playhead to where tracking should start.');
  return null;
}

async function search(
  pictures: GreyPictures,
  { from, to, areas, manner }: Task,
  onProgress: (fraction: number) => void,
  signal: AbortSignal,
): Promise<Moment[]> {
  const { width, height } = pictures;
  const inPixels = areas.map(({ x, y, w, h }) => ({
    x: x * width,
    y: y * height,
    w: w * width,
    h: h * height,
  }));
  const path: { t: number; found: Promise<Followed[]> }[] = [];
  const found = (t: number, places: Promise<Followed[]>) => {
    // What fails is heard when it is waited for.
    places.catch(() => {});
    path.push({ t, found: places });
  };
  const begin = async (grey: Promise<Grey>) =>
    tracker.run('begin', { grey: await grey, areas: inPixels, manner }, { signal });
  const goOn = async (before: Promise<Followed[]>, grey: Promise<Grey>) =>
    tracker.run('follow', { grey: await grey, last: await before }, { signal });

  const first = await pictures.at(from);
  let shown = first.since;
  found(from, begin(first.grey));
  const steps = Math.ceil((to - from) * RATE);
  for (let step = 1; step <= steps; step++) {
    const next = await pictures.at(Math.min(to - BEFORE_END, from + step / RATE));
    if (next.since > shown) {
      shown = next.since;
      found(shown, goOn(path.at(-1)!.found, next.grey));
    }
    await path.at(-MOST_BEHIND)?.found;
    signal.throwIfAborted();
    if (step % 3 === 0) onProgress(step / steps);
  }
  return Promise.all(
    path.map(async (moment) => ({
      t: moment.t,
      places: (await moment.found).map(({ x, y }) => [x / width, y / height] as const),
    })),
  );
}

/** The way of each area, from the first picture on. None when it was cancelled or failed, which the user has been told. */
export async function followAreas(task: Task): Promise<Moment[] | null> {
  vPause();
  try {
    return await withProgress(task.title, async (dialog, signal) => {
      const pictures = await task.open();
      try {
        return await search(pictures, task, (done) => dialog.set(done, fmtPercent(done)), signal);
      } finally {
        pictures.close();
      }
    });
  } catch (error) {
    if (!isCancel(error)) showToast(task.failed, 'warn');
    return null;
  }
}

const WIDTH = 320;
export const AREA_MANNER: Manner = { most: 64, reach: 16, reachPart: 0.35, leap: 0.3, change: 0.12 };
export const AREA_TASK = { title: 'Following the movement', failed: "Couldn't follow this area." } as const;

/**
 * Follows an area of a clip's own picture from the playhead to the clip's end: the path of its centre, on which no effect,
 * movement or crop of the clip has any influence. None when there is no path; the user has been told why.
 * `clipTransform` and its `inverse` lead between these places and the frame.
 */
export async function followInClip(clip: TimelineClip, area: Area): Promise<PathPoint[] | null> {
  const stretch = stretchToFollow(clip);
  if (!stretch) return null;
  const open = () => clipPictures(clip, WIDTH);
  const path = await followAreas({ ...AREA_TASK, ...stretch, open, areas: [area], manner: AREA_MANNER });
  return path?.map(({ t, places: [[x, y] = [0, 0]] }) => ({ t, x, y })) ?? null;
}
