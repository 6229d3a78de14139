/** Commands that change what lies on the timeline. */
import { operation } from '../../../shell';
import type { ItemKind, ItemOf, ItemRef, SoundItem, TextItem, TimelineClip } from '../types';

/**
 * Cuts an item in two at a timeline time and answers the second part; none when it can't be cut there. Takes no
 * undo step.
 */
export const splitItem =
  operation<<K extends ItemKind>(kind: K, item: ItemOf[K], t: number) => ItemOf[K] | null>('splitItem');
/** Cuts the selected item at the playhead, or every item. */
export const vSplit = operation<(all?: boolean) => void>('vSplit');
/** Adds a title at the playhead and selects it for typing. */
export const vAddText = operation<(more?: Partial<TextItem>) => void>('vAddText');
/** Puts two seconds of the frame at the playhead into the main track, as a photo. */
export const vFreeze = operation<() => Promise<void>>('vFreeze');

export const vDuplicateSel = operation<() => void>('vDuplicateSel');
export const vDeleteSel = operation<(closeGap?: boolean) => void>('vDeleteSel');
/** False when there was nothing to copy or paste, so that the platform may act on the keys. */
export const copySel = operation<() => boolean>('copySel');
export const pasteClipboard = operation<() => boolean>('pasteClipboard');

/** Moves what follows the empty stretch at this time on a lane up to it. */
export const vCloseGap =
  operation<(kind: 'ovl' | 'text' | 'audio', lane: number, t: number) => void>('vCloseGap');

/** Puts a clip's sound on a lane of its own, linked to the clip. */
export const vDetachAudio = operation<(ref?: ItemRef | null) => void>('vDetachAudio');
export const unlinkSound = operation<(sound: SoundItem) => void>('unlinkSound');

export const vMarker = operation<() => void>('vMarker');
/** Asks for the title of a marker, by its place in the list. */
export const vRenameMarker = operation<(index: number) => void>('vRenameMarker');

/** Parts of main-track clips that are to go, in timeline seconds from the start of each clip. */
export interface CutPlan {
  it: TimelineClip;
  /** Where the clip starts on the timeline. */
  start: number;
  r: readonly (readonly [from: number, to: number])[];
}

/**
 * Cuts these parts out and moves everything after them up: captions with their words, overlays, sounds, markers.
 * Ramped and reversed clips are left whole. Answers the seconds removed; takes no undo step.
 */
export const applyCutPlan = operation<(plans: readonly CutPlan[]) => number>('applyCutPlan');
