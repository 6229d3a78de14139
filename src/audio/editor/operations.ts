/** The editor's operations that its own files call across each other and that later rooms extend. */
import { operation } from '../../shell';
import type { Channels, SampleRange } from '../dsp';
import type { MarkerNames, Markers } from './remap-markers';

export interface SetAudioOptions {
  example?: boolean;
  markers?: Markers;
  mnames?: MarkerNames;
  credits?: readonly string[] | undefined;
  /** The saved project that the clip comes from. The editor only passes it on, to links of `setAudio`. */
  projectId?: string;
}

/** Puts a new clip into the editor. Whoever gives it keeps no right to change its arrays. */
export const setAudio =
  operation<(ch: Channels, sr: number, name: string, options?: SetAudioOptions) => void>('setAudio');

/**
 * Takes new channels as one undo step. When not given, the selection is left as it is and the cursor stays at its sound;
 * `null` clears the selection.
 */
export const commitEdit =
  operation<(ch: Channels, label: string, sel?: SampleRange | null, cursor?: number) => void>('commitEdit');

/** Brings every control of the view in line with the state, then draws. */
export const updateUI = operation<() => void>('updateUI');

/** Asks for one drawing on the next frame. */
export const render = operation<() => void>('render');

/** Keeps the clip in the browser soon; every change asks for it anew. */
export const scheduleSave = operation<() => void>('scheduleSave');

/** Keeps the clip now; answers whether it is kept. */
export const keepClip = operation<() => Promise<boolean>>('keepClip');

/** What "New" does: an empty editor. */
export const startFresh = operation<() => void>('startFresh');

/** Goes on with the clip of the last visit. */
export const resumeLastClip = operation<() => Promise<void>>('resumeLastClip');

/** Opens one file as the clip; answers whether it is open now. */
export const openAudioFile = operation<(file: File) => Promise<boolean>>('openAudioFile');

/** The canvases, in the order of a frame. */
export const drawRuler = operation<() => void>('drawRuler');
export const drawWave = operation<() => void>('drawWave');
export const drawOverview = operation<() => void>('drawOverview');
