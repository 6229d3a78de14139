/** The picture and playing it. `vSeek` and `redrawSoon` lie in `playhead.ts`. */
import { operation, optionalOperation } from '../../../shell';
import type { MediaId, VideoDocument } from '../types';

/**
 * The project as the preview shows and plays it. What only the preview has (a grade that is switched off for the moment,
 * the camera that is looked through) stands in this copy: it is neither undone, nor saved, nor exported.
 */
export const previewDocument = operation<() => VideoDocument>('previewDocument');

/** Draws the frame at the playhead, then every row of `previewLayers`. */
export const vDraw = optionalOperation<() => void>('vDraw');
/** Shows the handles of what is selected in the picture, or hides them. */
export const placeGizmo = optionalOperation<() => void>('placeGizmo');

/** Stops playing and whatever is being prepared for it; does nothing when all is still. */
export const vPause = optionalOperation<() => void>('vPause');

/** A player that shows a clip in the preview. */
export interface PooledVideo {
  el: HTMLVideoElement;
  /** None while it is silent: most clips are heard without their players. */
  gain: GainNode | null;
  mediaId: MediaId;
  /** The source time of the picture that it shows, where the platform tells. */
  shown?: number;
}

export const shortcutsDialog = operation<() => void>('shortcutsDialog');
