/** Puts a made picture into the video. */
import { showToast } from '../../shell';
import {
  appendClip,
  edit,
  followClips,
  importMedia,
  isImageClip,
  newClip,
  UNDO_ACTION,
  VX,
  vPause,
} from '../../video/core';
import { applyFit, fitPlan, ownClips } from './fit';
import { audioLength } from './fit-to-audio';
import type { PictureShape } from './settings';

/**
 * The size that the slow zoom reaches at the end of the clip, from 1 at its start.
 */
const ZOOM = 1.1;

export interface MadePicture {
  image: Blob;
  /** What it is called: by its own name, else by the song's. */
  name: string;
}

function fileOf({ image, name }: MadePicture): File {
  const type = image.type || 'image/jpeg';
  return new File([image], `AI · ${name || 'Picture'}.${type === 'image/png' ? 'png' : 'jpg'}`, { type });
}

/**
 * The picture is imported before anything is edited, so when that fails the video stays as it was
 * and a message says so. All changes then happen in one edit, and the closing message offers to
 * undo them.
 */
export async function addAiPicture(
  made: MadePicture,
  { shape, zoom }: { shape: PictureShape; zoom: boolean },
): Promise<void> {
  const media = await importMedia(fileOf(made)).catch(() => null);
  if (!media) {
    showToast("Couldn't open the picture.", 'warn');
    return;
  }
  vPause();
  let told = 'Picture added to the video';
  edit(() => {
    // This has to be read before the clip is appended. Only an empty video takes on the shape of
    // the picture, and 'proj' leaves even that one as it is.
    const isEmpty = VX.v1.length + VX.ovl.length + VX.audio.length === 0;
    if (isEmpty && shape !== 'proj') VX.aspect = shape;
    VX.media.set(media.id, media);
    const clip = Object.assign(newClip(media, 'v1'), { mute: true, volume: 0 });
    if (zoom)
      clip.kf.scale = [
        { t: 0, v: 1 },
        { t: clip.out, v: ZOOM, e: 'linear' },
      ];
    appendClip(clip);
    VX.sel = { kind: 'v1', id: clip.id };
    VX.msel = [];
    const plan = fitPlan();
    const own = ownClips(VX);
    // Leaving here ends the edit early but keeps the picture, and the message stays the plain one.
    // One clip among them that is no image is enough to leave all lengths alone.
    if (!plan.ok || plan.mode !== 'stretch' || !own.every((one) => isImageClip(one))) return;
    // A short sound is no song that a single picture should be as long as.
    if (own.length === 1 && plan.target < clip.out) return;
    // This comes before applyFit changes the lengths, and the function it returns runs after.
    const follow = followClips({ sounds: 'stay' });
    applyFit(plan);
    follow();
    const time = audioLength(plan);
    told =
      own.length > 1
        ? `Picture added. The ${own.length} pictures share the song (${time})`
        : `Picture added, shown for the whole song (${time})`;
  });
  showToast(told, '', UNDO_ACTION);
}
