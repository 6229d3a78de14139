/** The four corners of a pinned picture over the preview, to be dragged or moved by arrow keys. */
import { html, nothing, render } from 'lit-html';
import { byId, capturePointer, clamp, fmtPercent } from '../../../../shell';
import {
  dragStep,
  findItem,
  gizmoTarget,
  keyStep,
  type OverlayClip,
  placeGizmo,
  redrawSoon,
  VX,
} from '../../../core';
import { type Corner, type Corners, eachCorner, pinCornersAt } from './corners';

/** How far outside the frame a corner may lie. */
const [LEAST, MOST] = [-0.5, 1.5];
const KEY_STEP = 0.002;
const ARROWS: Readonly<Record<string, Corner>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** The selected overlay and its corners, while they can be seen and moved. */
function shown(): { clip: OverlayClip; corners: Corners } | null {
  const target = VX.playing ? null : gizmoTarget();
  if (target?.kind !== 'ovl') return null;
  const clip = target.it as OverlayClip;
  const corners = pinCornersAt(clip, target.local);
  return corners && { clip, corners };
}

/** Moves one corner, from where it was at the press; with a track, along the whole of it. */
function mover(i: number): ((dx: number, dy: number) => void) | null {
  const found = shown();
  if (!found) return null;
  const { id, pin } = found.clip;
  const start = (pin?.trk ? pin.off : pin?.p) ?? eachCorner(() => [0, 0]);
  return (dx, dy) => {
    // Undo may have put another object in its place.
    const now = findItem('ovl', id);
    if (!now?.pin) return;
    const moved = eachCorner((k) => {
      const [x, y] = start[k];
      if (k !== i) return [x, y];
      return pin?.trk ? [x + dx, y + dy] : [clamp(x + dx, LEAST, MOST), clamp(y + dy, LEAST, MOST)];
    });
    now.pin = { ...now.pin, [pin?.trk ? 'off' : 'p']: moved };
    redrawSoon();
    showPinHandles();
  };
}

function press(event: PointerEvent, i: number): void {
  const move = mover(i);
  if (!move || event.button !== 0) return;
  // What lies below would be chosen.
  event.stopPropagation();
  capturePointer(event.currentTarget as Element, event);
  const { clientWidth, clientHeight } = byId('vGz');
  dragStep(event, ({ clientX, clientY }) =>
    move((clientX - event.clientX) / clientWidth, (clientY - event.clientY) / clientHeight),
  );
}

function pressKey(event: KeyboardEvent, i: number): void {
  const arrow = ARROWS[event.key];
  const move = arrow && mover(i);
  if (!move) return;
  event.stopPropagation();
  keyStep(event);
  const step = event.shiftKey ? 5 * KEY_STEP : KEY_STEP;
  move(arrow[0] * step, arrow[1] * step);
}

function showPinHandles(): void {
  const layer = byId('vGz');
  let place = layer.querySelector<HTMLElement>('.vpin');
  const found = shown();
  if (!place && !found) return;
  if (!place) {
    place = document.createElement('div');
    place.className = 'vpin';
    layer.append(place);
  }
  const handle = ([x, y]: Corner, i: number) => html`<i role="slider" tabindex="0" aria-label="Corner ${i + 1}"
    aria-valuenow=${Math.round(100 * x)} aria-valuetext="${fmtPercent(x)} across, ${fmtPercent(y)} down"
    style="left:${100 * x}%;top:${100 * y}%" @pointerdown=${(event: PointerEvent) => press(event, i)}
    @keydown=${(event: KeyboardEvent) => pressKey(event, i)}></i>`;
  render(found ? found.corners.map(handle) : nothing, place);
}

/** The box with which overlays are moved and sized means nothing to a pinned one. */
export function addPinHandles(): void {
  placeGizmo.extend('corner pin', (next) => () => {
    next();
    if (shown()) byId('vGzBox').hidden = true;
    showPinHandles();
  });
}
