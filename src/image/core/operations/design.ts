/** The open design as a whole: begun, saved, opened, undone. Later rooms add their work to each. */
import { operation } from '../../../shell';
import type { BitmapId, DesignDocument, GradientFill } from '../types';

/** Saves the open design and answers whether it is safe; also when there was nothing to save. */
export const imSaveNow = operation<() => Promise<boolean>>('imSaveNow');
/** Saves soon after the last change, and now and then while changes go on. */
export const scheduleDesignSave = operation<() => void>('scheduleDesignSave');
/** Opens a saved design in place of the open one; false when that one stays. */
export const imOpenProject = operation<(id: string) => Promise<boolean>>('imOpenProject');
/** Saves the open design, then begins one. `null` is a transparent page. False when the open one stays. */
export const imStartDoc =
  operation<(w: number, h: number, name?: string, bg?: GradientFill | null) => Promise<boolean>>('imStartDoc');
/**
 * Makes a finished design the open one, with its files by their ids. The one before is kept; the user is asked only when
 * it can't be. False: they stay with it, and nothing has changed.
 */
export const replaceDesign =
  operation<(made: DesignDocument, files: Readonly<Record<BitmapId, Blob>>) => Promise<boolean>>(
    'replaceDesign',
  );
/** The editor, or the start screen. */
export const showDesignEditor = operation<(on: boolean) => void>('showDesignEditor');
export const renderStartScreen = operation<() => Promise<void>>('renderStartScreen');
/** Where saved designs lie, in the words of "removed from …". */
export const placesOfDesigns = operation('placesOfDesigns', () => 'this browser');
export const imUndo = operation<() => void>('imUndo');
export const imRedo = operation<() => void>('imRedo');
/** Shows the pages one by one over the whole screen. Provided by the room that makes them move. */
export const imPresent = operation<(from?: number) => void>('imPresent');
