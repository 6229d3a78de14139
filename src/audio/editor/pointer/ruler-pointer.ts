/** The pointer on the ruler: it puts the cursor down, and markers away. */
import { byId, listen, showToast } from '../../../shell';
import { markerNear, removeMarker } from '../markers';
import { render, scheduleSave, updateUI } from '../operations';
import { restartIfPlaying } from '../playback';
import { A } from '../state';
import { sampleAt } from './wave-pointer';

export function rulerX(event: MouseEvent): number {
  return event.clientX - byId('ruler').getBoundingClientRect().left;
}

/** Markers are no undo steps, so the toast that tells of their end brings them back. */
export function removeMarkers(message: string, remove: () => void): void {
  const { ch, markers, mnames } = A;
  remove();
  showToast(message, '', {
    label: 'Undo',
    fn: () => {
      if (A.ch !== ch) return;
      Object.assign(A, { markers, mnames });
      render();
      scheduleSave();
    },
  });
}

export function installRulerPointer(): void {
  const ruler = byId('ruler');
  listen(ruler, 'click', (event) => {
    if (!A.ch) return;
    const x = rulerX(event);
    A.sel = null;
    A.cursor = markerNear(x) ?? sampleAt(x);
    updateUI();
    restartIfPlaying();
  });
  listen(ruler, 'dblclick', (event) => {
    const marker = markerNear(rulerX(event));
    if (marker !== null) removeMarkers('Marker removed', () => removeMarker(marker));
  });
}
