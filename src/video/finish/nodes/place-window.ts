/** Where a node's window lies: by a click on the picture, or by two sliders. */
import { html, type TemplateResult } from 'lit-html';
import { byId, type Close, clamp, hintText, listen, showToast } from '../../../shell';
import {
  beforeEachStep,
  clipTransform,
  editClip,
  endGesture,
  fmtPercent,
  inspected,
  inspectedClip,
  inverse,
  type NodeWindow,
  openStep,
  redrawSoon,
  renderInspector,
  sliderField,
  type TimelineClip,
  through,
} from '../../core';
import { setWindow, shiftWindow } from './edits';
import { trackedWindowAt } from './model';

/**
 * Holds the way out of the placing in progress, and does nothing when there is none. A window's
 * centre can be set in two ways. A press on the picture gives an absolute spot and drops the
 * window's path, while a slider shifts window and path together by the difference.
 */
let stopPlacing: Close = () => {};

/** The next press on the picture says where the window's centre is; Escape or another edit gives it up. */
export function placeNodeWindow({ id }: TimelineClip, place: number): void {
  stopPlacing();
  const stage = byId('vPrevWrap');
  const press = (event: PointerEvent) => {
    // Placing ends before anything is checked, so a press that misses the clip uses up the mode
    // too.
    stopPlacing();
    const { item, local } = inspected();
    const layer = byId('vGz');
    const { left, top, width, height } = layer.getBoundingClientRect();
    // The inspected clip may have changed since placing began. Without a match the press isn't
    // swallowed and reaches the picture's other handlers.
    const way = item?.id === id ? clipTransform(item as TimelineClip, local, width, height) : null;
    if (!way) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // Goes back from screen pixels to fractions of the clip, held within 0 to 1: 1.2 becomes 1,
    // and 0.33349 becomes 0.333.
    const [x, y] = through(inverse(way), event.clientX - left, event.clientY - top).map(
      (part) => Math.round(1000 * clamp(part, 0, 1)) / 1000,
    ) as [number, number];
    editClip((clip) => setWindow(clip, place, (win) => ({ ...win, x, y, trk: null })));
  };
  const giveUp = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.stopImmediatePropagation();
    stopPlacing();
  };
  const stop = [
    listen(stage, 'pointerdown', press, { capture: true }),
    listen(window, 'keydown', giveUp, { capture: true }),
    beforeEachStep(() => stopPlacing()),
  ];
  stage.classList.add('vplacing');
  stopPlacing = () => {
    // Reset first, so that a second call during the clean-up does nothing.
    stopPlacing = () => {};
    stage.classList.remove('vplacing');
    for (const close of stop) close();
  };
  showToast(hintText('Click the spot in the picture.'));
}

const sliding = openStep((before) => void endGesture(before));

/** Moves a window together with its path; until the slider is let go, that is one step to undo. */
function slide(event: Event, place: number, side: 'x' | 'y', local: number): void {
  event.stopPropagation();
  const clip = inspectedClip();
  if (!clip) return;
  sliding.begin();
  const to = Number((event.target as HTMLInputElement).value);
  setWindow(clip, place, (win) => {
    // The slider shows where the path stands at `local`, so only the difference is added: from 0.4
    // to 0.55 shifts everything by 0.15.
    const [x, y] = trackedWindowAt(win, local);
    return side === 'x' ? shiftWindow(win, to - x, 0) : shiftWindow(win, 0, to - y);
  });
  renderInspector();
  redrawSoon();
}

export function positionSlider(
  place: number,
  win: NodeWindow,
  side: 'x' | 'y',
  label: string,
  local: number,
): TemplateResult {
  const value = trackedWindowAt(win, local)[side === 'x' ? 0 : 1];
  const field = sliderField(`nodes.${place}.win.${side}`, label, 0, 1, 0.005, value, fmtPercent(value));
  const settle = (event: Event) => {
    event.stopPropagation();
    sliding.end();
  };
  // Only a window with a path needs `slide`; otherwise the plain field is enough.
  return win.trk?.length
    ? html`<div class="vmoving" @input=${(event: Event) => slide(event, place, side, local)} @change=${settle}>${field}</div>`
    : field;
}
