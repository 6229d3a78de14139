/** What tools do once their file is in the video editor. */
import { byId, isTouchScreen, showToast } from '../shell';
import { type TimelineClip, vAutoCaptions, vRemovePauses } from './core';
import { vGifDialog, vThumbnail } from './finish';
import {
  slowMotionMenu,
  upscaleMenu,
  vBlurArea,
  vDub,
  vFindFaces,
  vRemoveBg,
  vSounds,
  vStabilise,
} from './tools';

/** Each gets the clip that the file became. */
const TASKS = {
  // Only gives a hint: the clip is already in the editor, and trimming is done by hand.
  vcut: () =>
    showToast(
      isTouchScreen()
        ? 'Drag the ends of the clip to trim it, or tap the scissors to split it at the playhead.'
        : 'Drag the ends of the clip to trim it, or press S to split it at the playhead.',
    ),
  // Wrapped so that the clip from startTask isn't passed on as an argument, as also in the other
  // entries without a parameter.
  captions: () => vAutoCaptions(),
  pauses: () => vRemovePauses(),
  addmusic: () => vSounds('music'),
  bg: vRemoveBg,
  blur: vFindFaces,
  blurarea: () => vBlurArea(),
  stab: vStabilise,
  slowmo: (clip: TimelineClip | null) => slowMotionMenu(clip, byId('vPrev')),
  upscale: (clip: TimelineClip | null) => upscaleMenu(clip, byId('vPrev')),
  dub: () => vDub(),
  gif: vGifDialog,
  thumb: vThumbnail,
} as const;

/**
 * Taken from the table's keys, so a new task also needs a title in the table of rows.ts, or that
 * file no longer compiles.
 */
export type VideoTask = keyof typeof TASKS;

export async function startTask(task: VideoTask, clip: TimelineClip | null): Promise<void> {
  // A task that fails rejects here, and the caller gets the error.
  await TASKS[task](clip);
}
