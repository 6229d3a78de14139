/** The menus of the waveform and of the ruler. */
import { byId, type ContextMenuItem, clamp, closePopup, listen, showContextMenu } from '../../../shell';
import { selectAll } from '../clip';
import {
  copySelection,
  cutSelection,
  deleteSelection,
  pasteClip,
  silenceSelection,
  trimToSelection,
} from '../commands';
import { addMarker, markerNear, removeAllMarkers, removeMarker, renameMarker } from '../markers';
import { pickAndInsert } from '../open';
import { updateUI } from '../operations';
import { stopPlayback, togglePlay } from '../playback';
import { openFx } from '../rack/dialog';
import { A, chosenPart } from '../state';
import { sampleToX, zoomToSelection } from '../zoom';
import { removeMarkers } from './ruler-pointer';
import { dropDrag, sampleAt } from './wave-pointer';

/**
 * Built anew for each opening, so the last value of a row, such as selected, fits the state at
 * that moment. The caller must settle selection and cursor first.
 */
function waveItems(sample: number): ContextMenuItem[] {
  const selected = A.sel !== null;
  const play = () => {
    // Without the stop, togglePlay would pause a running clip instead of starting it here. The
    // true spares a drawing in between.
    stopPlayback(true);
    togglePlay();
  };
  return [
    ['play', chosenPart() ? 'Play selection' : 'Play from here', 'Space', play, true],
    null,
    ['cut', 'Cut', 'Ctrl+X', () => void cutSelection(), selected],
    ['copy', 'Copy', 'Ctrl+C', () => void copySelection(), selected],
    ['paste', 'Paste', 'Ctrl+V', () => void pasteClip(), A.clip !== null],
    ['del', 'Delete', 'Del', () => void deleteSelection(), selected],
    null,
    ['trim', 'Trim to selection', 'T', () => void trimToSelection(), selected],
    ['silence', 'Make silent', '', () => void silenceSelection(), selected],
    ['zsel', 'Zoom to selection', '', zoomToSelection, selected],
    ['all', 'Select all', 'Ctrl+A', selectAll, true],
    null,
    ['flag', 'Add marker here', 'M', () => addMarker(sample), true],
    ['insfile', 'Insert file here…', '', () => void pickAndInsert(), true],
    null,
    ['fx_fadein', 'Fade in', '', () => openFx('fadein'), selected],
    ['fx_fadeout', 'Fade out', '', () => openFx('fadeout'), selected],
    ['fx_nr', 'Noise reduction…', '', () => openFx('nr'), true],
    ['fx_enhance', 'Enhance voice…', '', () => openFx('enhance'), true],
  ];
}

function rulerItems(sample: number, marker: number | null): ContextMenuItem[] {
  // Compared with null because 0 is a possible marker position and would count as false.
  const near = marker !== null;
  const rename = () => near && renameMarker(marker);
  const remove = () => near && removeMarkers('Marker removed', () => removeMarker(marker));
  const removeAll = () => removeMarkers('Markers removed', removeAllMarkers);
  return [
    ['flag', 'Add marker here', 'M', () => addMarker(sample), true],
    ['text', 'Rename this marker…', '', rename, near],
    ['del', 'Remove this marker', '', remove, near],
    ['del', 'Remove all markers', '', removeAll, A.markers.length > 0],
  ];
}

/** Where a menu belongs that was asked for at the pointer, or by a key: then at the cursor or selection. */
function placeOf(event: MouseEvent, canvas: HTMLElement): { x: number; left: number; top: number } {
  // Gives x within the canvas, for sampleAt and markerNear, but left and top within the window,
  // for the menu.
  const box = canvas.getBoundingClientRect();
  // A right click has button 2 and a long press comes as touch. What is neither counts as asked
  // for by key.
  const byPointer = event.button === 2 || (event as PointerEvent).pointerType === 'touch';
  const middle = A.sel ? (A.sel.a + A.sel.b) / 2 : A.cursor;
  // The middle may be scrolled out of view: an x of -300 becomes 0, so the menu still opens on the
  // canvas.
  const x = byPointer ? event.clientX - box.left : clamp(sampleToX(middle), 0, box.width);
  return { x, left: box.left + x, top: byPointer ? event.clientY : box.top + box.height / 2 };
}

export function installMenus(): void {
  const wave = byId('wave');
  const ruler = byId('ruler');
  listen(wave, 'contextmenu', (event) => {
    if (!A.ch || A.len === 0) return;
    event.preventDefault();
    closePopup();
    dropDrag();
    const { x, left, top } = placeOf(event, wave);
    const sample = sampleAt(x);
    // A spot outside the selection drops it, while its edges count as inside. With 1000 to 3000
    // selected, 3000 keeps it and 3500 clears it.
    if (A.sel && (sample < A.sel.a || sample > A.sel.b)) A.sel = null;
    // "Play from here" starts at the cursor, so it has to be moved before the menu opens. A part
    // selected by hand is played from its own start instead.
    if (!chosenPart()) A.cursor = sample;
    updateUI();
    showContextMenu(waveItems(sample), left, top);
  });
  // Unlike the waveform's menu, this one leaves selection and cursor alone. The marker is looked
  // up by pixels, so how near it must be does not depend on the zoom.
  listen(ruler, 'contextmenu', (event) => {
    if (!A.ch) return;
    event.preventDefault();
    const { x, left, top } = placeOf(event, ruler);
    showContextMenu(rulerItems(sampleAt(x), markerNear(x)), left, top);
  });
}
