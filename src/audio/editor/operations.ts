/** The editor's operations that its own files call across each other and that later rooms extend. */
import { operation } from '../../shell';
import type { Channels, EffectValues, SampleRange } from '../dsp';
import type { MarkerNames, Markers } from './state';

export interface SetAudioOptions {
  example?: boolean;
  markers?: Markers;
  mnames?: MarkerNames;
}

/** Puts a new clip into the editor. Whoever gives it keeps no right to change its arrays. */
export const setAudio =
  operation<(ch: Channels, sr: number, name: string, options?: SetAudioOptions) => void>('setAudio');

/**
 * Takes new channels as one undo step. Selection and cursor after the step are left as they are when not given;
 * `null` clears the selection.
 */
export const commitEdit =
  operation<(ch: Channels, label: string, sel?: SampleRange | null, cursor?: number) => void>('commitEdit');

/** Brings every control of the view in line with the state, then draws. */
export const updateUI = operation<() => void>('updateUI');

/** Asks for one drawing on the next frame. */
export const render = operation<() => void>('render');

/** Backs the clip up soon; every change asks for it anew. */
export const scheduleSave = operation<() => void>('scheduleSave');

export const undo = operation<() => Promise<void>>('undo');
export const redo = operation<() => Promise<void>>('redo');

/** Opens one file as the clip. */
export const openAudioFile = operation<(file: File) => Promise<void>>('openAudioFile');

/** Stops the clip's playback; `keepFrame` leaves out the drawing after it. */
export const stopPlayback = operation<(keepFrame?: boolean) => void>('stopPlayback');

/** The canvases, in the order of a frame. */
export const drawRuler = operation<() => void>('drawRuler');
export const drawWave = operation<() => void>('drawWave');
export const drawOverview = operation<() => void>('drawOverview');
export const drawMeter = operation<() => void>('drawMeter');

/** Opens an effect's dialog on the clip, or applies it at once when it has no settings. */
export const openFx = operation<(id: string) => void>('openFx');

/** Runs an effect on the selection, or on the whole clip, as one undo step. */
export const applyFx = operation<(id: string, values: EffectValues) => Promise<void>>('applyFx');

/** The dialog that inserts silence at the cursor. */
export const openAddSilence = operation<() => void>('openAddSilence');
