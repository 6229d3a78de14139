/** The picture and playing it. `vSeek` and `redrawSoon` lie in `playhead.ts`. */
import { operation, optionalOperation } from '../../../shell';
import type { Frames, MediaId, TimelineClip } from '../types';

/** Draws the frame at the playhead, then every row of `previewLayers`. */
export const vDraw = optionalOperation<() => void>('vDraw');
/** Gives the picture the size that the window and the project's shape allow, then draws it. */
export const fitPreview = optionalOperation<() => void>('fitPreview');
/** Shows the handles of what is selected in the picture, or hides them. */
export const placeGizmo = optionalOperation<() => void>('placeGizmo');

/** Plays, or pauses when playing. */
export const vPlay = operation<() => Promise<void>>('vPlay');
/** Stops playing and whatever is being prepared for it; does nothing when all is still. */
export const vPause = optionalOperation<() => void>('vPause');

/** The pictures of the clips visible at a time, as far as their players have them by now. */
export const previewFrames = operation<(t: number) => Frames>('previewFrames');

/** A player that shows a clip in the preview. */
export interface PooledVideo {
  el: HTMLVideoElement;
  /** None where the platform refused to route its sound. */
  gain: GainNode | null;
  mediaId: MediaId;
}

export const pooledVideo = operation<(clip: TimelineClip) => PooledVideo>('pooledVideo');
/** Lets go of the players of a media, or of all, so that the next frame opens what it should play now. */
export const releasePlayers = optionalOperation<(media?: MediaId) => void>('releasePlayers');

/** Saves the frame at the playhead as a picture, from the original files. */
export const saveFramePng = operation<() => Promise<void>>('saveFramePng');
export const shortcutsDialog = operation<() => void>('shortcutsDialog');
