/** Dragging on the overview moves the part that the waveform shows. */
import { byId, capturePointer, listen } from '../../../shell';
import { render } from '../operations';
import { A } from '../state';
import { clampView, waveWidth } from '../zoom';
import { movedView } from './pointing';

function centreOn(event: PointerEvent): void {
  const { left, width } = byId('ov').getBoundingClientRect();
  // The sample under the pointer less half of what shows. Halfway along a clip of 1,000,000
  // samples, with 1000 pixels of 100 samples each, that is 500,000 - 50,000 = 450,000. Near the
  // start it turns negative, hence clampView.
  A.viewStart = ((event.clientX - left) / width) * A.len - (waveWidth() * A.spp) / 2;
  clampView();
  movedView();
  render();
}

export function installOverviewPointer(): void {
  const overview = byId('ov');
  // The id of the pointer that drags, or null. Moves and releases of other pointers are ignored.
  let held: number | null = null;
  listen(overview, 'pointerdown', (event) => {
    if (event.button !== 0 || !A.ch) return;
    capturePointer(overview, event);
    overview.style.cursor = 'grabbing';
    held = event.pointerId;
    centreOn(event);
  });
  listen(overview, 'pointermove', (event) => {
    if (event.pointerId === held) centreOn(event);
  });
  // Losing the capture also follows an ordinary release; held is null by then, so the second event
  // does nothing.
  for (const type of ['pointerup', 'pointercancel', 'lostpointercapture'] as const) {
    listen(overview, type, (event) => {
      if (event.pointerId !== held) return;
      held = null;
      overview.style.cursor = '';
    });
  }
}
