/** What the multitrack's own files call across each other, and what later rooms extend. */
import { operation, optionalOperation } from '../../shell';

/** Draws the track rows and every button anew, and the lanes on the next frame. */
export const renderMixRows = operation<() => void>('renderMixRows');

/** Draws the lanes and the ruler on the next frame. */
export const drawMix = operation<() => void>('drawMix');

/** Draws what moves while the mix plays, and keeps the playhead in view. */
export const mixFrame = operation<() => void>('mixFrame');

/** Saves the mix soon; every change asks for it anew. */
export const saveMixSoon = operation<() => void>('saveMixSoon');

/**
 * Brings the saved mix into the mixer, once per page. What takes its place restores by `restoreMix`, not by `mxAdd`,
 * which waits for the loading to end.
 */
export const mxLoad = operation<() => Promise<void>>('mxLoad');

/** There is one mix for all tabs: takes over what another one has made of it since. */
export const catchUpMix = optionalOperation<() => Promise<void>>('catchUpMix');

let loading: Promise<void> | null = null;

/**
 * Completes when the saved mix is in the mixer, or can't be read. Everything that adds tracks waits for it, and tries
 * again where it failed: what is saved then takes the old mix's place.
 */
export async function mixReady(): Promise<void> {
  loading ??= mxLoad().catch(() => {
    loading = null;
  });
  await loading;
  await catchUpMix();
}

/** Empties the mixer; its toast brings the tracks back. */
export const newMix = operation<() => void>('newMix');
