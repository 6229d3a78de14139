/** Every press on the stage goes to the first who takes it: what lies over the page, then the tool. */
import { type Close, closePopup, holdKeys, listen } from '../../../shell';
import { screenToDoc } from '../geometry';
import { imDraw } from '../operations';
import { IM } from '../state';
import { designTools, type Gesture, pressTakers, type StagePoint } from '../tables/tools';
import { viewCanvas } from '../view/stage';
import { hasMoved } from './design-gesture';

function stagePoint(event: PointerEvent): StagePoint {
  const { left, top } = viewCanvas().getBoundingClientRect();
  const [sx, sy] = [event.clientX - left, event.clientY - top];
  const [x, y] = screenToDoc(sx, sy);
  return { sx, sy, x, y, event };
}

/** The browser tells of one movement a frame, and of all the places in between when it is asked. */
export function placesOf({ event }: StagePoint): StagePoint[] {
  const events = event.type === 'pointermove' ? (event.getCoalescedEvents?.() ?? []) : [];
  return (events.length > 0 ? events : [event]).map(stagePoint);
}

let cancelOpen: Close = () => {};
let isChanging = false;

/** Something is being dragged or painted: no menu comes in between. */
export const isDragging = () => isChanging;

/** Puts back what the gesture under way has changed: for a second finger, or whatever else takes the pointer away. */
export function cancelGesture(): void {
  cancelOpen();
}

function takePress(at: StagePoint): Gesture | null {
  for (const taker of pressTakers.rows()) {
    const gesture = taker.press(at);
    if (gesture) return gesture;
  }
  return designTools.find(IM.tool)?.press?.(at) ?? null;
}

function follow(pressed: PointerEvent, gesture: Gesture): void {
  const canvas = viewCanvas();
  canvas.setPointerCapture(pressed.pointerId);
  IM.drag = gesture;
  // All other tools begin with the press.
  isChanging = IM.tool !== 'move';
  const from = stagePoint(pressed);
  const move = (event: PointerEvent): void => {
    const at = stagePoint(event);
    if (!isChanging && hasMoved(from, at)) {
      isChanging = true;
      // A finger may have rested first.
      closePopup();
    }
    gesture.move(at);
  };
  const end = (): void => {
    for (const close of stop) close();
    IM.drag = null;
    isChanging = false;
    IM.guides = [];
    cancelOpen = () => {};
  };
  const mine = (handler: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === pressed.pointerId) handler(event);
  };
  const cancel = (): void => {
    end();
    gesture.cancel();
    imDraw();
  };
  const stop: Close[] = [
    listen(canvas, 'pointermove', mine(move)),
    listen(
      canvas,
      'pointerup',
      mine((event) => {
        end();
        gesture.release(stagePoint(event));
        imDraw();
      }),
    ),
    listen(canvas, 'pointercancel', mine(cancel)),
    holdKeys(cancel),
  ];
  cancelOpen = cancel;
}

function cursorAt(at: StagePoint): string {
  for (const taker of pressTakers.rows()) {
    const cursor = taker.cursor?.(at);
    if (cursor) return cursor;
  }
  const tool = designTools.find(IM.tool);
  if (tool?.circle) return 'none';
  return (typeof tool?.cursor === 'function' ? tool.cursor(at) : tool?.cursor) ?? 'default';
}

/** What is typed into a field of the panels counts before the press draws them anew. */
function leaveField(): void {
  const field = document.activeElement;
  if (field instanceof HTMLElement && field.closest('#imLeft, #imRight')) field.blur();
}

export function installGestures(): void {
  const canvas = viewCanvas();
  listen(canvas, 'pointerdown', (event) => {
    if (!IM.doc || IM.drag || event.button === 2) return;
    leaveField();
    const gesture = takePress(stagePoint(event));
    if (gesture) follow(event, gesture);
  });
  listen(canvas, 'pointermove', (event) => {
    if (!IM.doc) return;
    const at = stagePoint(event);
    IM.cursor = { x: at.sx, y: at.sy };
    if (!IM.drag) canvas.style.cursor = cursorAt(at);
    imDraw();
  });
  listen(canvas, 'pointerleave', () => {
    IM.cursor = null;
    IM.hover = null;
    imDraw();
  });
  listen(canvas, 'dblclick', (event) => {
    if (IM.doc) designTools.find(IM.tool)?.doublePress?.(stagePoint(event as PointerEvent));
  });
}
