/** The menu under a track's dots. */
import { type ContextMenuItem, showContextMenu } from '../../shell';
import {
  chooseTake,
  chooseVoice,
  dropOtherTakes,
  duplicateTrack,
  heardChange,
  removeTrack,
  toggleVolumeLine,
} from './commands';
import { openTrackInEditor } from './mixdown';
import type { MixTrack } from './state';
import { openTrackEffects } from './track-effects';

/** A fade that the menu sets, in seconds. */
const FADE = 2;
const BELOW_BUTTON = 4;

/**
 * Switches between no fade and 2 seconds. A fade of any other length, such as 0.5, counts as set,
 * so the first choice removes it and only the next one sets 2. The label is worked out when the
 * menu is built, the new value when the row is chosen.
 */
function fadeRow(track: MixTrack, key: 'fin' | 'fout'): ContextMenuItem {
  const side = key === 'fin' ? 'in' : 'out';
  const label = track[key] ? `Remove fade ${side}` : `Fade ${side} (${FADE} s)`;
  const change = () => {
    track[key] = track[key] ? 0 : FADE;
    heardChange();
  };
  return [`fx_fade${side}`, label, '', change, true];
}

/**
 * Without takes the list is empty, and so the leading null goes too and leaves no second one
 * beside the null that follows in trackMenu.
 */
function takeRows(track: MixTrack): ContextMenuItem[] {
  if (!track.takes) return [];
  return [
    null,
    ...track.takes.map((_, index): ContextMenuItem => {
      // Takes count from 0 and labels from 1: with track.take at 0, the first row reads "Using
      // take 1" and gets false as its last entry.
      const used = index === track.take;
      const label = `${used ? 'Using' : 'Use'} take ${index + 1}`;
      return ['mic', label, '', () => chooseTake(track, index), !used];
    }),
    ['del', 'Delete the other takes', '', () => dropOtherTakes(track), true],
  ];
}

export function trackMenu(track: MixTrack): ContextMenuItem[] {
  const editLine = track.envShow ? 'Done editing volume line' : 'Edit volume line';
  // Removes the points only; envShow stays, so a line that is being edited remains in editing.
  const resetLine = () => {
    track.env = null;
    heardChange();
  };
  const voice = track.voice ? 'Voice track for auto-duck' : 'Use as voice track for auto-duck';
  return [
    fadeRow(track, 'fin'),
    fadeRow(track, 'fout'),
    ['fx_eq', 'Effects and group…', '', () => openTrackEffects(track), true],
    ['fx_amplify', editLine, '', () => toggleVolumeLine(track), true],
    ['undo', 'Reset volume line', '', resetLine, Boolean(track.env?.length)],
    ...takeRows(track),
    null,
    ['mic', voice, '', () => void chooseVoice(track), !track.voice],
    null,
    ['open', 'Open this track in the editor', '', () => void openTrackInEditor(track), true],
    ['copy', 'Duplicate', '', () => void duplicateTrack(track), true],
    ['del', 'Remove track', 'Del', () => removeTrack(track), true],
  ];
}

/**
 * Builds the rows afresh at each opening, so the labels match the track as it is now.
 */
export function openTrackMenu(track: MixTrack, button: HTMLElement): void {
  const { left, bottom } = button.getBoundingClientRect();
  showContextMenu(trackMenu(track), left, bottom + BELOW_BUTTON);
}
