/** The video editor's keyboard. */
import { html } from 'lit-html';
import {
  belongsToControl,
  byId,
  closeSheet,
  giveKeysBack,
  isCovered,
  isTyping,
  listen,
  openDialog,
  shortcutKey,
} from '../../../shell';
import { vAddText } from '../edit/add-text';
import { copySel, pasteClipboard, vDuplicateSel } from '../edit/clipboard';
import { vFreeze } from '../edit/freeze';
import { vDetachAudio } from '../edit/links';
import { vMarker } from '../edit/markers';
import { vSplit } from '../edit/split';
import { vSetTool } from '../edit/tools';
import { vOpenExport } from '../export/install';
import { renderTimeline, shortcutsDialog, vPause } from '../operations';
import { vSeek } from '../playhead';
import { endGesture, takeSnapshot, vRedo, vUndo } from '../project/undo';
import { selectEverything, vSelect } from '../selection';
import { type VideoKey, videoKeys } from '../tables';
import { vDuration } from '../time';
import { switchSnapping } from '../timeline/heads';
import { deleteByKey } from '../timeline/item-keys';
import { zoomBy, zoomToFit } from '../timeline/zoom';
import { isCoveredByPage } from '../view/pages';
import { goToStart, nextEditPoint, previousEditPoint, ZOOM_STEP } from '../view/tools';
import { frameRate, VX } from '../vx';
import { vPlay } from './playback';

/**
 * Pauses first: while playing, each display frame sets the time from the audio clock and would
 * undo the move.
 */
function moveBy(seconds: number): void {
  vPause();
  vSeek(VX.time + seconds, true);
}

/**
 * The snapshot has to be taken before the change, as endGesture is given the state from before.
 * The timeline is drawn again only if that reports true.
 */
function setRange(change: () => void): void {
  const before = takeSnapshot();
  change();
  if (endGesture(before)) renderTimeline();
}

/**
 * A row without `help` works but isn't listed; often its partner's line explains both, as "Up /
 * Down" does. These rows get no `shownIn`, so they work whatever page covers the timeline.
 */
const PLAY_KEYS: readonly VideoKey[] = [
  { id: 'play', keys: [' '], press: () => void vPlay(), help: ['Play', 'Space or K', 'Play or pause'] },
  { id: 'pause', keys: ['k'], press: () => (VX.playing ? vPause() : undefined) },
  {
    id: 'playOn',
    keys: ['l'],
    // vPlay pauses what is playing, so it must not be called then. The key still counts as used,
    // because only a result of false passes it on.
    press: () => (VX.playing ? undefined : void vPlay()),
    help: ['Play', 'L', 'Play'],
  },
  { id: 'back', keys: ['j'], press: () => moveBy(-1), help: ['Play', 'J', 'Back 1 second'] },
  {
    id: 'step',
    keys: ['arrowleft', 'arrowright'],
    // At 25 frames a second, Right moves by 1 / 25 = 0.04 s and Shift+Left by -1 s.
    press: ({ key, shiftKey }) => moveBy((key === 'ArrowLeft' ? -1 : 1) * (shiftKey ? 1 : 1 / frameRate())),
    help: ['Play', 'Left / Right', 'One frame (Shift: 1 second)'],
  },
  {
    id: 'previousEdit',
    keys: ['arrowup'],
    press: previousEditPoint,
    help: ['Play', 'Up / Down', 'Previous or next edit point'],
  },
  { id: 'nextEdit', keys: ['arrowdown'], press: nextEditPoint },
  { id: 'start', keys: ['home'], press: goToStart, help: ['Play', 'Home / End', 'Start or end'] },
  {
    id: 'end',
    keys: ['end'],
    press() {
      vPause();
      vSeek(vDuration(), true);
    },
  },
];

/**
 * Rows with empty `keys` never match an event; they are here for their line in the list.
 * listenToKeys adds `shownIn` to all of these.
 */
const TIMELINE_KEYS: readonly VideoKey[] = [
  {
    id: 'split',
    keys: ['s'],
    press: ({ shiftKey }) => vSplit(shiftKey),
    help: ['Edit', 'S', 'Split selected (Shift+S: every track)'],
  },
  {
    id: 'delete',
    keys: ['delete', 'backspace'],
    // Shift needs no row of its own, since isFor accepts "delete" with or without it. The result
    // is passed on, so a false would leave the key to the next fitting row or the browser.
    press: ({ shiftKey }) => deleteByKey(shiftKey),
    help: ['Edit', 'Delete', 'Delete'],
  },
  { id: 'ripple', keys: [], help: ['Edit', 'Shift+Delete', 'Delete and close the gap'] },
  { id: 'duplicate', keys: ['ctrl+d'], press: () => vDuplicateSel(), help: ['Edit', 'Ctrl+D', 'Duplicate'] },
  {
    id: 'copy',
    keys: ['ctrl+c'],
    press: () => copySel(),
    help: ['Edit', 'Ctrl+C / Ctrl+V', 'Copy and paste at the playhead'],
  },
  { id: 'paste', keys: ['ctrl+v'], press: () => pasteClipboard() },
  {
    id: 'all',
    keys: ['ctrl+a'],
    press: () => selectEverything(),
    help: ['Edit', 'Ctrl+A', 'Select everything'],
  },
  { id: 'addToSelection', keys: [], help: ['Edit', 'Shift or Ctrl+click', 'Add to the selection'] },
  { id: 'freeze', keys: ['f'], press: () => void vFreeze(), help: ['Edit', 'F', 'Freeze frame'] },
  { id: 'text', keys: ['t'], press: () => vAddText(), help: ['Edit', 'T', 'Add text'] },
  {
    id: 'detach',
    keys: ['a'],
    press: () => vDetachAudio(),
    help: ['Edit', 'A', 'Detach sound from the selected clip'],
  },

  { id: 'select', keys: ['v'], press: () => vSetTool('select'), help: ['Tools', 'V', 'Select and move'] },
  { id: 'roll', keys: ['r'], press: () => vSetTool('roll'), help: ['Tools', 'R', 'Roll'] },
  { id: 'slip', keys: ['y'], press: () => vSetTool('slip'), help: ['Tools', 'Y', 'Slip'] },
  { id: 'slide', keys: ['u'], press: () => vSetTool('slide'), help: ['Tools', 'U', 'Slide'] },
  {
    id: 'noSnapping',
    keys: [],
    help: ['Tools', 'Alt while dragging', 'No snapping; trim picture without its sound'],
  },

  { id: 'marker', keys: ['m'], press: () => vMarker(), help: ['Timeline', 'M', 'Marker'] },
  {
    id: 'in',
    keys: ['i'],
    // Keeps the in point before the out point: with out at 3, setting in at 5 clears out. Equal
    // times clear it too, so no empty range is left. Both changes lie within one setRange and so
    // share one snapshot.
    press: () =>
      setRange(() => {
        VX.inPt = VX.time;
        if (VX.outPt !== null && VX.outPt <= VX.time) VX.outPt = null;
      }),
    help: ['Timeline', 'I / O', 'Set in and out'],
  },
  {
    id: 'out',
    keys: ['o'],
    // The mirror image: an in point at or after the new out point is cleared.
    press: () =>
      setRange(() => {
        VX.outPt = VX.time;
        if (VX.inPt !== null && VX.inPt >= VX.time) VX.inPt = null;
      }),
  },
  {
    id: 'clearRange',
    keys: ['x'],
    press: () =>
      setRange(() => {
        VX.inPt = VX.outPt = null;
      }),
    help: ['Timeline', 'X', 'Clear in and out'],
  },
  { id: 'snapping', keys: ['n'], press: switchSnapping, help: ['Timeline', 'N', 'Snapping on or off'] },
  {
    id: 'zoomIn',
    keys: ['+', '='],
    // On many keyboards "+" is Shift and "=", so both are accepted. Zooming out uses the
    // reciprocal, so that one step each way cancels out.
    press: () => zoomBy(ZOOM_STEP),
    help: ['Timeline', '+ / −', 'Zoom'],
  },
  { id: 'zoomOut', keys: ['-'], press: () => zoomBy(1 / ZOOM_STEP) },
  { id: 'fit', keys: ['0'], press: () => zoomToFit(), help: ['Timeline', '0', 'Fit'] },
];

const PROJECT_KEYS: readonly VideoKey[] = [
  {
    id: 'undo',
    keys: ['ctrl+z'],
    // Ctrl+Shift+Z also fits the plain "ctrl+z", so the direction is decided here.
    press: ({ shiftKey }) => (shiftKey ? vRedo() : vUndo()),
    help: ['Timeline', 'Ctrl+Z / Ctrl+Shift+Z', 'Undo and redo'],
  },
  { id: 'redo', keys: ['ctrl+y'], press: () => vRedo() },
  { id: 'export', keys: ['ctrl+s'], press: () => void vOpenExport(), help: ['Timeline', 'Ctrl+S', 'Export'] },
  { id: 'help', keys: ['?'], press: () => shortcutsDialog(), help: ['Timeline', '?', 'This list'] },
  {
    id: 'nothing',
    keys: ['escape'],
    // Goes back one step at a time: if a sheet was closed, the selection and the tool stay until
    // Escape is pressed again.
    press() {
      if (closeSheet()) return;
      VX.pick = null;
      byId('vPrev').style.cursor = '';
      vSelect(null);
      vSetTool('select');
    },
  },
];

/** Whether the row is for this key; "shift+f" comes with Shift only, "f" either way. */
function isFor({ keys }: VideoKey, event: KeyboardEvent): boolean {
  // Alt+F is looked up as "alt+f", from the code "KeyF". With Alt held, Ctrl and Shift aren't
  // looked at, and a plain "f" row doesn't fit.
  const { altKey, code, shiftKey, ctrlKey, metaKey } = event;
  // With Alt, many keyboards write something else than the letter.
  if (altKey) return keys.includes(`alt+${code.replace(/^Key/, '').toLowerCase()}`);
  // The Command key of a Mac counts as Ctrl, so rows name only "ctrl+".
  const ctrl = ctrlKey || metaKey ? 'ctrl+' : '';
  const name = shortcutKey(event);
  // With Shift+F, rows for "f" and for "shift+f" both fit; which one acts depends on their order
  // in the table and on what `press` returns.
  return keys.includes(ctrl + name) || (shiftKey && keys.includes(`${ctrl}shift+${name}`));
}

/**
 * The rows go into the shared table, which is read anew at each key press, so rows added there
 * later take part as well.
 */
export function listenToKeys(): void {
  const ofTimeline = TIMELINE_KEYS.map((row): VideoKey => ({ ...row, shownIn: ['tl', 'props'] }));
  videoKeys.add(...PLAY_KEYS, ...ofTimeline, ...PROJECT_KEYS);
  giveKeysBack(byId('view-video'));
  listen(document, 'keydown', (event) => {
    // Does nothing where another listener has already dealt with the key, the editor is hidden or
    // something covers it. Keys meant for a text field or a focused control stay with those.
    if (event.defaultPrevented || byId('view-video').hidden || isCovered()) return;
    if (isTyping(event.target) || belongsToControl(event)) return;
    // A row without `when` is available; one whose `when` returns false is passed over, as are
    // those that have no `press`.
    const fitting = videoKeys.rows().filter((row) => row.press && isFor(row, event) && row.when?.() !== false);
    // If every place named in `shownIn` is covered, the row does nothing yet counts as used, so
    // neither another row nor the browser acts on the key. Otherwise only false means "not mine";
    // undefined, which most handlers here return, means done.
    const press = (row: VideoKey) => row.shownIn?.every(isCoveredByPage) || row.press?.(event) !== false;
    // `some` stops at the first row that took the key, so at most one acts, and the browser keeps
    // what none of them took.
    if (fitting.some(press)) event.preventDefault();
  });
}

/** The lines of the list, under their headings. */
function explained(): Map<string, [keys: string, meaning: string][]> {
  // A Map keeps the order of insertion, so headings appear in the order in which the sorted rows
  // first name them.
  const lists = new Map<string, [string, string][]>();
  // What is looked at before the editor's own keys is still read after them.
  const read = videoKeys.rows().toSorted((a, b) => Math.abs(a.order ?? 0) - Math.abs(b.order ?? 0));
  for (const { help } of read) {
    if (!help) continue;
    const [heading, keys, meaning] = help;
    lists.set(heading, [...(lists.get(heading) ?? []), [keys, meaning]]);
  }
  return lists;
}

/**
 * The list is put together on each opening, from the same table that the keys are looked up in.
 */
export function showShortcuts(): void {
  openDialog({
    title: 'Keyboard shortcuts',
    width: 640,
    body: html`<div class="vkeys">${[...explained()].map(
      ([heading, rows]) =>
        html`<section><h4>${heading}</h4><dl>${rows.map(
          ([keys, meaning]) => html`<dt><kbd>${keys}</kbd></dt><dd>${meaning}</dd>`,
        )}</dl></section>`,
    )}</div>`,
    buttons: [{ label: 'Close', cls: 'primary', onClick: (close) => close() }],
  });
}
