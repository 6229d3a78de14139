/** The editor's keys, and the dialog that lists them. */
import {
  belongsToControl,
  byId,
  giveKeysBack,
  isCovered,
  isSaveKey,
  isTyping,
  type ListedKeys,
  listen,
  shortcutKey,
  showShortcutList,
} from '../../shell';
import { openAudioExportDialog } from '../dsp';
import { selectAll } from './clip';
import { copySelection, cutSelection, deleteSelection, pasteClip, trimToSelection } from './commands';
import { redo, undo } from './history';
import { addMarker } from './markers';
import { pickAndOpen } from './open';
import { updateUI } from './operations';
import { goToEdge, toggleLoop, togglePlay } from './playback';
import { toggleSpec } from './pointer/spectral-bar';
import { recordMic } from './record';
import { nudge, setInOut } from './selection-keys';
import { A } from './state';
import { showWholeClip, zoomBy } from './zoom';

/**
 * Text for the dialog only. What a key does is set in `WITH_CTRL` and `PLAIN`, so a key changed
 * there has to be changed here by hand.
 */
const LISTED: readonly ListedKeys[] = [
  ['Play or pause', 'Space'],
  ['Go to start or end', 'Home / End'],
  ['Loop playback', 'L'],
  ['Select all', 'Ctrl+A'],
  ['Clear selection', 'Esc'],
  ['Cut, copy, paste', 'Ctrl+X / C / V'],
  ['Delete selection', 'Delete'],
  ['Trim to selection', 'T'],
  ['Undo / redo', 'Ctrl+Z / Ctrl+Shift+Z'],
  ['Zoom in / out', '+ / −'],
  ['Show whole clip', '0'],
  ['Zoom with mouse or trackpad', 'Ctrl+scroll'],
  ['Extend selection', 'Shift+click'],
  ['More actions', 'Right-click'],
  ['Move cursor or selection edge', 'Left / Right'],
  ['Bigger step', 'Shift+Left / Shift+Right'],
  ['Set start / end while listening', 'I / O'],
  ['Add marker', 'M'],
  ['Select between markers', 'Double-click'],
  ['Spectrogram', 'S'],
  ['Open a file', 'Ctrl+O'],
  ['Export', 'Ctrl+S'],
  ['Record', 'R'],
];

export const showShortcuts = () => showShortcutList(LISTED);

const clearSelection = () => {
  A.sel = null;
  updateUI();
};

/**
 * Looked up when Ctrl or the Command key is held. Shift plays no part in choosing the table, so
 * `z` reads it from the event to tell redo from undo.
 */
const WITH_CTRL: Readonly<Record<string, (event: KeyboardEvent) => void>> = {
  o: () => void pickAndOpen(),
  s: () => void openAudioExportDialog(),
  z: ({ shiftKey }) => void (shiftKey ? redo() : undo()),
  y: () => void redo(),
  a: selectAll,
  x: () => void cutSelection(),
  c: () => void copySelection(),
  v: () => void pasteClip(),
};

/**
 * Plus and equals share a key on many keyboards, as do minus and underscore; with both listed,
 * zooming works with or without Shift.
 */
const PLAIN: Readonly<Record<string, (event: KeyboardEvent) => void>> = {
  ' ': togglePlay,
  home: () => goToEdge(false),
  end: () => goToEdge(true),
  delete: () => void deleteSelection(),
  backspace: () => void deleteSelection(),
  escape: clearSelection,
  l: toggleLoop,
  t: () => void trimToSelection(),
  r: () => void recordMic(),
  '+': () => zoomBy(0.5),
  '=': () => zoomBy(0.5),
  '-': () => zoomBy(2),
  _: () => zoomBy(2),
  0: showWholeClip,
  '?': showShortcuts,
  m: () => addMarker(),
  s: () => toggleSpec(),
  i: () => setInOut(true),
  o: () => setInOut(false),
  arrowleft: (event) => nudge(-stepOf(event)),
  arrowright: (event) => nudge(stepOf(event)),
};

/** In seconds. */
function stepOf({ shiftKey, altKey }: KeyboardEvent): number {
  // Shift wins when Alt is held too. `nudge` rounds the step to whole samples: at 44,100 Hz, 0.01
  // gives 441 and 0.001 gives 44.
  if (shiftKey) return 1;
  return altKey ? 0.001 : 0.01;
}

export function installShortcuts(): void {
  giveKeysBack(byId('view-audio'));
  listen(document, 'keydown', (event) => {
    if (event.defaultPrevented || isCovered() || byId('view-audio').hidden) return;
    // The save key gets past this check, so Ctrl+S opens the export dialog even while somebody
    // types in a field.
    if (!isSaveKey(event) && (isTyping(event.target) || belongsToControl(event))) return;
    const key = shortcutKey(event);
    const withCtrl = event.ctrlKey || event.metaKey;
    // Without a selection, Ctrl+C copies whatever text is marked on the page.
    if (withCtrl && key === 'c' && !A.sel) return;
    const run = (withCtrl ? WITH_CTRL : PLAIN)[key];
    // Leaving before `preventDefault` lets the browser keep combinations that the chosen table
    // lacks: `r` is only in `PLAIN`, so Ctrl+R still reloads the page and records nothing.
    if (!run) return;
    event.preventDefault();
    run(event);
  });
}
