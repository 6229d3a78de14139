/** The video editor's keyboard. */
import { html } from 'lit-html';
import { byId, isCovered, isTyping, listen, openDialog } from '../../../shell';
import { vAddText } from '../edit/add-text';
import { copySel, pasteClipboard, vDuplicateSel } from '../edit/clipboard';
import { vFreeze } from '../edit/freeze';
import { vDetachAudio } from '../edit/links';
import { vMarker } from '../edit/markers';
import { vDeleteSel } from '../edit/remove';
import { vSplit } from '../edit/split';
import { vSetTool } from '../edit/tools';
import { renderTimeline, shortcutsDialog, vOpenExport, vPause, vPlay } from '../operations';
import { vSeek } from '../playhead';
import { endGesture, takeSnapshot, vRedo, vUndo } from '../project/undo';
import { selectEverything, vSelect } from '../selection';
import { vDuration } from '../time';
import { switchSnapping } from '../timeline/heads';
import { zoomBy, zoomToFit } from '../timeline/zoom';
import { closeSheet } from '../view/sheet';
import { goToStart, nextEditPoint, previousEditPoint, ZOOM_STEP } from '../view/tools';
import { VX } from '../vx';

/** What a key does; `false` leaves it to the platform. */
type KeyAction = (event: KeyboardEvent) => unknown;

function moveBy(seconds: number): void {
  vPause();
  vSeek(VX.time + seconds, true);
}

function setRange(change: () => void): void {
  const before = takeSnapshot();
  change();
  if (endGesture(before)) renderTimeline();
}

const WITH_CTRL: Readonly<Record<string, KeyAction>> = {
  z: ({ shiftKey }) => (shiftKey ? vRedo() : vUndo()),
  y: () => vRedo(),
  d: () => vDuplicateSel(),
  a: () => selectEverything(),
  s: () => void vOpenExport(),
  c: () => copySel(),
  v: () => pasteClipboard(),
};

const step: KeyAction = ({ key, shiftKey }) =>
  moveBy((key === 'ArrowLeft' ? -1 : 1) * (shiftKey ? 1 : 1 / VX.fps));
const remove: KeyAction = ({ shiftKey }) => vDeleteSel(shiftKey);

const PLAIN: Readonly<Record<string, KeyAction>> = {
  ' ': () => void vPlay(),
  k: () => (VX.playing ? vPause() : undefined),
  l: () => (VX.playing ? undefined : void vPlay()),
  j: () => moveBy(-1),
  s: ({ shiftKey }) => vSplit(shiftKey),
  t: () => vAddText(),
  f: () => void vFreeze(),
  m: () => vMarker(),
  n: switchSnapping,
  i: () =>
    setRange(() => {
      VX.inPt = VX.time;
      if (VX.outPt !== null && VX.outPt <= VX.time) VX.outPt = null;
    }),
  o: () =>
    setRange(() => {
      VX.outPt = VX.time;
      if (VX.inPt !== null && VX.inPt >= VX.time) VX.inPt = null;
    }),
  x: () =>
    setRange(() => {
      VX.inPt = VX.outPt = null;
    }),
  delete: remove,
  backspace: remove,
  a: () => vDetachAudio(),
  v: () => vSetTool('select'),
  r: () => vSetTool('roll'),
  y: () => vSetTool('slip'),
  u: () => vSetTool('slide'),
  '?': () => shortcutsDialog(),
  escape: () => {
    if (closeSheet()) return;
    VX.pick = null;
    byId('vPrev').style.cursor = '';
    vSelect(null);
    vSetTool('select');
  },
  home: goToStart,
  end: () => {
    vPause();
    vSeek(vDuration(), true);
  },
  arrowup: previousEditPoint,
  arrowdown: nextEditPoint,
  arrowleft: step,
  arrowright: step,
  '+': () => zoomBy(ZOOM_STEP),
  '=': () => zoomBy(ZOOM_STEP),
  '-': () => zoomBy(1 / ZOOM_STEP),
  '0': () => zoomToFit(),
};

/** Keys that a focused button or slider needs for itself. */
function belongsToControl({ key, target }: KeyboardEvent): boolean {
  if (!(target instanceof HTMLElement)) return true;
  if (target.matches('input[type=range]')) return /^(Arrow|Home|End|Page)/.test(key);
  return key === ' ' && target.matches(':is(button,input,summary,a[href]):focus-visible,[role=menuitem]');
}

export function listenToKeys(): void {
  // What was used with the pointer gives the keyboard back: Space plays and doesn't press a button again, and Home goes
  // to the start and doesn't take a slider to its lowest value.
  listen(byId('view-video'), 'click', ({ detail }) => {
    const { activeElement } = document;
    const pressed = activeElement?.matches('button,summary,input:is([type=range],[type=checkbox])');
    if (detail > 0 && pressed) (activeElement as HTMLElement).blur();
  });
  listen(document, 'keydown', (event) => {
    if (event.defaultPrevented || event.altKey || byId('view-video').hidden || isCovered()) return;
    if (isTyping(event.target) || belongsToControl(event)) return;
    const actions = event.ctrlKey || event.metaKey ? WITH_CTRL : PLAIN;
    const key = event.key.toLowerCase();
    if (!Object.hasOwn(actions, key) || actions[key]?.(event) === false) return;
    event.preventDefault();
  });
}

const SHORTCUTS: readonly [heading: string, rows: readonly [keys: string, meaning: string][]][] = [
  [
    'Play',
    [
      ['Space or K', 'Play or pause'],
      ['L', 'Play'],
      ['J', 'Back 1 second'],
      ['← →', 'One frame (Shift: 1 second)'],
      ['↑ ↓', 'Previous or next edit point'],
      ['Home / End', 'Start or end'],
    ],
  ],
  [
    'Edit',
    [
      ['S', 'Split selected (Shift+S: every track)'],
      ['Delete', 'Delete'],
      ['Shift+Delete', 'Delete and close the gap'],
      ['Ctrl+D', 'Duplicate'],
      ['Ctrl+C / Ctrl+V', 'Copy and paste at the playhead'],
      ['Ctrl+A', 'Select everything'],
      ['Shift or Ctrl+click', 'Add to the selection'],
      ['F', 'Freeze frame'],
      ['T', 'Add text'],
      ['A', 'Detach sound from the selected clip'],
    ],
  ],
  [
    'Tools',
    [
      ['V', 'Select and move'],
      ['R', 'Roll'],
      ['Y', 'Slip'],
      ['U', 'Slide'],
      ['Alt while dragging', 'No snapping; trim picture without its sound'],
    ],
  ],
  [
    'Timeline',
    [
      ['M', 'Marker'],
      ['I / O', 'Set in and out'],
      ['X', 'Clear in and out'],
      ['N', 'Snapping on or off'],
      ['+ / −', 'Zoom'],
      ['0', 'Fit'],
      ['Ctrl+Z / Ctrl+Shift+Z', 'Undo and redo'],
      ['Ctrl+S', 'Export'],
      ['?', 'This list'],
    ],
  ],
];

export function showShortcuts(): void {
  openDialog({
    title: 'Keyboard shortcuts',
    width: 640,
    body: html`<div class="vkeys">${SHORTCUTS.map(
      ([heading, rows]) =>
        html`<section><h4>${heading}</h4><dl>${rows.map(
          ([keys, meaning]) => html`<dt><kbd>${keys}</kbd></dt><dd>${meaning}</dd>`,
        )}</dl></section>`,
    )}</div>`,
    buttons: [{ label: 'Close', cls: 'primary', onClick: (close) => close() }],
  });
}
