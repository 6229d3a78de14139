/** What the pointer does on the timeline. Every drag is a gesture; this runs the one that is under way. */
import {
  awaitFinger,
  byId,
  type Close,
  capturePointer,
  closePopup,
  holdKeys,
  isAppleSystem,
  listen,
  listenToPinch,
  STILL_PX,
  scrollTurn,
  zoomTurn,
} from '../../../shell';
import { removeMarker } from '../edit/markers';
import { toolDragStart } from '../edit/tools';
import { typeInText } from '../edit/type-in-text';
import { type TimelineGesture, vPause } from '../operations';
import { vSeek } from '../playhead';
import { beforeEachStep } from '../project/undo';
import { isSelected, selAll, vSelect, vToggleSel } from '../selection';
import { volumeDragStart } from '../sound/volume-line';
import type { SoundItem } from '../types';
import { VX } from '../vx';
import { lanesInWindow, SCROLL_ZONE, scrollStep } from './edge-scroll';
import { held } from './held';
import { onItemKey } from './item-keys';
import { type FoundItem, itemUnder } from './item-under';
import { timelineLanes } from './lanes';
import { openTimelineMenu } from './menu';
import { moveGroup, moveItem } from './move-items';
import { pressEmpty, scrub } from './select-box';
import { trimItem } from './trim';
import { drawScrolled } from './view';
import { zoomBy } from './zoom';

/** Until the pointer has moved this far, it may still be a click. */
const CLICK = 5;

interface Drag {
  gesture: TimelineGesture;
  pointerId: number;
  pressed: PointerEvent;
  last: PointerEvent;
  moved: boolean;
  /** A finger has rested so long that the item's menu is open. It may still drag the item. */
  menu: boolean;
  /** Gestures that measure in the window can't have the timeline scroll under them. */
  scrolls: boolean;
  /** The next step is on its way. */
  scrolling: boolean;
  view: ReturnType<typeof lanesInWindow>;
  /** Sounds that follow clips, as they were: a move that takes their head is made good by the next one. */
  linked: readonly { sound: SoundItem; start: number; in: number; out: number }[];
  stop: Close[];
}

let drag: Drag | null = null;

function close(): Drag | null {
  const closed = drag;
  drag = null;
  held.lanes = null;
  held.width = 0;
  for (const stop of closed?.stop ?? []) stop();
  return closed;
}

function move(event: PointerEvent): void {
  if (!drag) return;
  for (const { sound, ...before } of drag.linked) Object.assign(sound, before);
  drag.gesture.move(event);
}

/** How far beyond one of two limits a value lies. What was pressed there already has to go further first. */
function beyond(value: number, pressed: number, low: number, high: number): number {
  return Math.max(0, value - Math.max(high, pressed)) + Math.min(0, value - Math.min(low, pressed));
}

/** Goes on while the pointer rests at an edge; above and below, only outside of the timeline. */
function scrollAtEdge(): void {
  if (!drag) return;
  const { last, pressed, view } = drag;
  drag.scrolling = false;
  const x = beyond(last.clientX, pressed.clientX, view.left + SCROLL_ZONE, view.right - SCROLL_ZONE);
  const y = beyond(last.clientY, pressed.clientY, view.top, view.bottom);
  if (x === 0 && y === 0) return;
  if (scrollStep(x, y)) move(last);
  drag.scrolling = true;
  requestAnimationFrame(scrollAtEdge);
}

/** The browser would scroll with what a finger has taken up after a rest. */
function stayWhileDragging(event: Event): void {
  if (drag && event.cancelable) event.preventDefault();
}

/** Hands the pointer over to a gesture. */
function begin(gesture: TimelineGesture, event: PointerEvent, scrolls = true): void {
  const mine = (handler: (now: PointerEvent) => void) => (now: PointerEvent) => {
    if (now.pointerId === drag?.pointerId) handler(now);
  };
  held.lanes = timelineLanes();
  held.width = byId('vInner').offsetWidth;
  drag = {
    gesture,
    pointerId: event.pointerId,
    pressed: event,
    last: event,
    moved: false,
    menu: false,
    scrolls,
    scrolling: false,
    view: lanesInWindow(),
    linked: VX.audio
      .filter(({ link }) => link !== undefined)
      .map((sound) => ({ sound, start: sound.start, in: sound.in, out: sound.out })),
    stop: [
      listen(window, 'pointermove', mine(onMove)),
      listen(window, 'pointerup', mine(release)),
      listen(window, 'pointercancel', mine(onCancel)),
      holdKeys(cancelDrag),
      // On another lane an item gets a new box, and the touch stays with the old one.
      listen(event.target as Element, 'touchmove', stayWhileDragging, { passive: false }),
    ],
  };
}

function onMove(event: PointerEvent): void {
  if (!drag) return;
  // Another window lay over the page when the button was released.
  if (event.pointerType === 'mouse' && event.buttons === 0) {
    letGo();
    return;
  }
  const { pressed } = drag;
  const travel = Math.hypot(event.clientX - pressed.clientX, event.clientY - pressed.clientY);
  if (drag.menu) {
    if (travel <= STILL_PX) return;
    drag.menu = false;
    closePopup();
  }
  if (!drag.moved && travel > CLICK) {
    drag.moved = true;
    // Not before, or the clicks of a double-click would miss what was pressed.
    capturePointer(byId('vInner'), event);
  }
  drag.last = event;
  move(event);
  if (drag.moved && drag.scrolls && !drag.scrolling) scrollAtEdge();
}

/** The system has taken the pointer away: what was dragged so far counts, a mere press doesn't. */
function onCancel(): void {
  const closed = close();
  if (closed?.moved) closed.gesture.end(closed.last);
  else closed?.gesture.cancel();
}

function release(event: PointerEvent): void {
  const closed = close();
  if (closed?.menu) closed.gesture.cancel();
  else closed?.gesture.end(event);
}

/** As if the pointer had been released where it is. */
function letGo(): void {
  if (drag) release(drag.last);
}

export function cancelDrag(): void {
  close()?.gesture.cancel();
}

function pressItem({ item, ...ref }: FoundItem, event: PointerEvent): void {
  const { kind } = ref;
  const handle = (event.target as Element).closest('.vh');
  const side = handle && (handle.classList.contains('l') ? 'l' : 'r');
  const among = isSelected(kind, ref.id);

  if (kind !== 'text') {
    const volume = volumeDragStart(event, kind, item as SoundItem);
    if (volume) {
      if (!among) vSelect(ref);
      begin(volume, event, false);
      return;
    }
  }
  if (!side && (event.shiftKey || event.ctrlKey || event.metaKey)) {
    vToggleSel(ref);
    return;
  }
  const tool = toolDragStart(kind, item, event);
  const group = !tool && !side && among && selAll().length > 1 ? moveGroup(ref, event) : null;
  if (!group) vSelect(ref);
  begin(tool ?? group ?? (side ? trimItem(kind, item, side, event) : moveItem(kind, item, event)), event);
}

/**
 * The button on a cut covers the edges beside it: a press chooses the transition, a drag trims the clip on whose side it
 * began.
 */
function pressCut(button: HTMLElement, pressed: PointerEvent): TimelineGesture {
  const id = Number(button.dataset['tr']);
  const { left, width } = button.getBoundingClientRect();
  const byFinger = pressed.pointerType === 'touch';
  // A finger covers both halves: it means the clip that is selected.
  const edge = byFinger ? button.dataset['edge'] : undefined;
  const side = edge === 'l' || (!edge && pressed.clientX >= left + width / 2) ? 'l' : 'r';
  let trimming: TimelineGesture | null = null;
  return {
    move(event) {
      if (!trimming && Math.abs(event.clientX - pressed.clientX) > (byFinger ? STILL_PX : CLICK)) {
        const clip = VX.v1[VX.v1.findIndex((one) => one.id === id) + (side === 'l' ? 1 : 0)];
        if (!clip) return;
        vPause();
        vSelect({ kind: 'v1', id: clip.id });
        trimming = toolDragStart('v1', clip, pressed) ?? trimItem('v1', clip, side, pressed);
      }
      trimming?.move(event);
    },
    end(event) {
      if (trimming) trimming.end(event);
      else vSelect({ kind: 'tr', id });
    },
    cancel: () => trimming?.cancel(),
  };
}

function press(event: PointerEvent): void {
  const target = event.target as Element;
  const transition = target.closest<HTMLElement>('.vcut');
  if (transition) {
    begin(pressCut(transition, event), event);
    return;
  }
  vPause();
  const marker = target.closest<HTMLElement>('.vmk');
  if (marker) {
    vSeek(VX.markers[Number(marker.dataset['mk'])] ?? VX.time);
    return;
  }
  const found = itemUnder(target);
  if (found) pressItem(found, event);
  else if (target.closest('#vRuler')) begin(scrub(event), event);
  else if (!target.closest('.vitem')) begin(pressEmpty(event), event);
}

export function onTimelinePointerDown(event: PointerEvent): void {
  // With Ctrl, a Mac's button opens the menu.
  if (event.button !== 0 || drag || (event.ctrlKey && isAppleSystem())) return;
  const found = itemUnder(event.target);
  const isHeld = found
    ? isSelected(found.kind, found.id)
    : (event.target as Element).closest('#vRuler, [data-edge]');
  if (event.pointerType !== 'touch' || isHeld) {
    press(event);
    return;
  }
  // While it plays, the timeline would scroll back to the playhead.
  vPause();
  awaitFinger(event, {
    tap(lifted) {
      press(event);
      release(lifted);
    },
    ...(found && { rest: () => press(event) }),
  });
}

function onDoubleClick(event: MouseEvent): void {
  const marker = (event.target as Element).closest<HTMLElement>('.vmk');
  if (marker) removeMarker(Number(marker.dataset['mk']));
  else if (itemUnder(event.target)?.kind === 'text') typeInText('follows');
}

function onWheel(event: WheelEvent): void {
  const scroller = byId('vScroll');
  if (event.ctrlKey || event.metaKey) {
    event.preventDefault();
    // What is being dragged is measured in pixels.
    if (!drag) zoomBy(Math.exp(-0.01 * zoomTurn(event)), event);
  } else if (scroller.scrollHeight <= scroller.clientHeight) {
    // With all lanes in view, a wheel has nowhere to go but along the timeline.
    event.preventDefault();
    scroller.scrollLeft += scrollTurn(event);
  }
}

export function initTimelineInput(): void {
  const inner = byId('vInner');
  const scroller = byId('vScroll');
  beforeEachStep(letGo);
  listen(inner, 'pointerdown', onTimelinePointerDown);
  listen(inner, 'dblclick', onDoubleClick);
  listen(inner, 'keydown', onItemKey);
  listen(inner, 'contextmenu', (event) => {
    if (drag?.pressed.pointerType === 'touch' && !drag.moved && itemUnder(event.target)) drag.menu = true;
    else cancelDrag();
    openTimelineMenu(event as MouseEvent);
  });
  // Browsers ask only where they know beforehand that somebody may answer.
  listen(inner, 'touchmove', stayWhileDragging, { passive: false });
  listen(scroller, 'scroll', drawScrolled, { passive: true });
  // The page would be enlarged otherwise.
  listen(scroller, 'wheel', onWheel, { passive: false });
  listenToPinch(inner, (factor, clientX) => {
    cancelDrag();
    zoomBy(factor, { clientX });
  });
}
