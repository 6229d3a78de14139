/** The pointer on the grid: the mouse draws at once, a finger scrolls until it taps or rests, two fingers zoom. */
import { awaitFinger, byId, type Close, capturePointer, clamp, holdKeys, listen } from '../../../shell';
import { ksDrawGrid, ksSyncUi } from '../operations';
import { ksPushUndo, ksSave } from '../song';
import { currentPart, KS } from '../state';
import { type GridGesture, pressGrid } from './gestures';
import { fitCell, ksHitTest, type Point, stepToX } from './grid';
import { fitSong, gridWindow } from './window';

interface Drag {
  gesture: GridGesture;
  pointerId: number;
  last: PointerEvent;
  scrolling: boolean;
  stop: Close[];
}

/** How far the grid scrolls in a frame when something is dragged beyond it, at most. */
const FASTEST = 24;

let drag: Drag | null = null;

export function isDragged(): boolean {
  return drag !== null;
}

/** The place on the grid, whatever part of it shows. */
function placeOf({ clientX, clientY }: { clientX: number; clientY: number }): Point {
  const box = byId('ksGrid').getBoundingClientRect();
  const { left, top } = gridWindow();
  return { x: clientX - box.left + left, y: clientY - box.top + top };
}

function close(): GridGesture | undefined {
  const closed = drag;
  drag = null;
  for (const stop of closed?.stop ?? []) stop();
  return closed?.gesture;
}

/** Goes on while the pointer rests outside. */
function scrollAlong(): void {
  if (!drag) return;
  const { clientX, clientY } = drag.last;
  const box = byId('ksGrid').getBoundingClientRect();
  const beyond = (value: number, low: number, high: number) =>
    clamp((value - clamp(value, low, high)) / 2, -FASTEST, FASTEST);
  const x = beyond(clientX, box.left, box.right);
  const y = beyond(clientY, box.top, box.bottom);
  drag.scrolling = x !== 0 || y !== 0;
  if (!drag.scrolling) return;
  byId('ksScroll').scrollBy(x, y);
  drag.gesture.move(placeOf(drag.last));
  requestAnimationFrame(scrollAlong);
}

function onMove(event: PointerEvent): void {
  if (!drag || event.pointerId !== drag.pointerId) return;
  drag.last = event;
  drag.gesture.move(placeOf(event));
  if (!drag.scrolling) scrollAlong();
}

function begin(event: PointerEvent, select = event.shiftKey): void {
  const add = event.ctrlKey || event.metaKey;
  const touch = event.pointerType === 'touch';
  const gesture = pressGrid({ at: placeOf(event), touch, select, add });
  if (!gesture) return;
  const grid = byId('ksGrid');
  capturePointer(grid, event);
  const mine = (end: () => void) => (now: PointerEvent) => {
    if (now.pointerId === event.pointerId) end();
  };
  drag = {
    gesture,
    pointerId: event.pointerId,
    last: event,
    scrolling: false,
    stop: [
      listen(grid, 'pointermove', onMove),
      listen(
        grid,
        'pointerup',
        mine(() => close()?.end()),
      ),
      listen(
        grid,
        'pointercancel',
        mine(() => close()?.end()),
      ),
      holdKeys(() => close()?.cancel()),
    ],
  };
}

function onPress(event: PointerEvent): void {
  if (event.button !== 0 || drag) return;
  if (event.pointerType !== 'touch') {
    begin(event);
    return;
  }
  const { note } = ksHitTest(placeOf(event), true);
  if (note && KS.sel.has(note)) {
    begin(event);
    return;
  }
  awaitFinger(event, {
    tap() {
      begin(event);
      close()?.end();
    },
    // There is no Shift: beside the notes, a finger that has rested draws a box.
    rest() {
      // It shows that it has been taken up, and follows at once next time.
      if (note) KS.sel = new Set([note]);
      begin(event, !note);
    },
  });
}

function showCursor(event: PointerEvent): void {
  if (drag || event.pointerType === 'touch') return;
  const { note, edge } = ksHitTest(placeOf(event));
  byId('ksGrid').style.cursor = edge ? 'ew-resize' : note ? 'grab' : 'crosshair';
}

/** The right button deletes. A finger that rests has something else in mind. */
function onMenu(event: MouseEvent): void {
  event.preventDefault();
  const part = currentPart();
  const { note } = ksHitTest(placeOf(event));
  const byFinger = !event.isTrusted || (event as PointerEvent).pointerType === 'touch';
  if (drag || byFinger || !part || !note) return;
  ksPushUndo();
  const gone = KS.sel.has(note) ? new Set(KS.sel) : new Set([note]);
  part.notes = part.notes.filter((other) => !gone.has(other));
  KS.sel.clear();
  ksSyncUi();
  ksSave();
}

/** Changes how wide a step is. What lies so many pixels from the left of the grid stays there. */
export function zoomTo(width: number, at = gridWindow().width / 2): void {
  const step = (gridWindow().left + at) / KS.cellW;
  KS.cellW = fitCell(width);
  fitSong();
  byId('ksScroll').scrollLeft = stepToX(step) - at;
  ksDrawGrid();
}

function onWheel(event: WheelEvent): void {
  if (!event.ctrlKey && !event.metaKey) return;
  event.preventDefault();
  if (drag) return;
  zoomTo(
    KS.cellW * Math.exp(-0.004 * event.deltaY),
    event.clientX - byId('ksGrid').getBoundingClientRect().left,
  );
}

let pinch: { distance: number; width: number } | null = null;

function onTouchMove(event: TouchEvent): void {
  const [one, two] = event.touches;
  // The browser would scroll with what a finger has taken up after a rest.
  if ((drag || two) && event.cancelable) event.preventDefault();
  if (!one || !two) return;
  close()?.cancel();
  const distance = Math.max(1, Math.hypot(one.clientX - two.clientX, one.clientY - two.clientY));
  pinch ??= { distance, width: KS.cellW };
  const middle = (one.clientX + two.clientX) / 2;
  zoomTo((pinch.width * distance) / pinch.distance, middle - byId('ksGrid').getBoundingClientRect().left);
}

/** For the markup. The browser waits for the last two, which may take a scroll or a zoom of the page for themselves. */
export const gridEvents = {
  press: onPress,
  move: showCursor,
  menu: onMenu,
  release() {
    pinch = null;
  },
  touch: { handleEvent: onTouchMove, passive: false },
  wheel: { handleEvent: onWheel, passive: false },
};
