/** Captions, voices and automatic cuts. */
import { operation } from '../../../shell';
import type { TimelineClip } from '../types';

export const captionsMenu = operation<(anchor: HTMLElement) => void>('captionsMenu');
export const vAutoCaptions = operation<() => void>('vAutoCaptions');

export const recordVoiceover = operation<() => Promise<void>>('recordVoiceover');
/** Asks for a text and adds it, spoken, at the playhead. */
export const vTts = operation<() => void>('vTts');

export const vRemovePauses = operation<() => void>('vRemovePauses');
/** Splits a clip wherever the shot changes: the given one, the selected one, or the one at the playhead. */
export const vSplitScenes = operation<(clip?: TimelineClip) => Promise<void>>('vSplitScenes');
