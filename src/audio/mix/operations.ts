/** What the multitrack's own files call across each other, and what later rooms extend. */
import { operation } from '../../shell';

/** Draws the track rows and every button anew, and the lanes on the next frame. */
export const renderMixRows = operation<() => void>('renderMixRows');

/** Draws the lanes and the ruler on the next frame. */
export const drawMix = operation<() => void>('drawMix');

/** Draws what moves while the mix plays, and keeps the playhead in view. */
export const mixFrame = operation<() => void>('mixFrame');

/** Saves the mix soon; every change asks for it anew. */
export const saveMixSoon = operation<() => void>('saveMixSoon');

/** Brings the mix of the last visit into the mixer, once per page. */
export const mxLoad = operation<() => Promise<void>>('mxLoad');

let loading: Promise<void> | null = null;

/**
 * Completes when the saved mix is in the mixer, or can't be read. Everything that adds tracks waits for it, and tries
 * again where it failed.
 */
export async function mixReady(): Promise<void> {
  loading ??= mxLoad().catch(() => {
    loading = null;
  });
  await loading;
}

/** Empties the mixer for a new mix. */
export const newMix = operation<() => void>('newMix');
