/** Bringing what is shown in line with the project. */
import { optionalOperation } from '../../../shell';

/** After every edit: buttons, bin, timeline, inspector, preview. Rooms add their own panels after it. */
export const vRefresh = optionalOperation<() => void>('vRefresh');

/** The view's own parts: buttons, names, lengths. */
export const drawVideoView = optionalOperation<() => void>('drawVideoView');

export const renderBin = optionalOperation<() => void>('renderBin');
/** Moves linked sounds with their clips, then shows lanes, items and ruler. */
export const renderTimeline = optionalOperation<() => void>('renderTimeline');
/**
 * Shows the settings of what is selected. With `keepWhileFocused`, not while something is typed there; with
 * `valuesOnly`, only position, size and rotation follow the playhead.
 */
export const renderInspector =
  optionalOperation<(keepWhileFocused?: boolean, valuesOnly?: boolean) => void>('renderInspector');
