/** Moving the view: with the hand, the space bar, the middle button, the wheel, or two fingers. */
import { listen, zoomTurn } from '../../../shell';
import { imDraw } from '../operations';
import { IM } from '../state';
import { type DesignTool, type Gesture, pressTakers, type StagePoint } from '../tables/tools';
import { fitNearlyFitted, viewCanvas, zoomAt } from '../view/stage';
import { cancelGesture } from './gestures';

/**
 * Takes screen pixels. The view has now been placed by hand, so it no longer counts as fitted.
 */
export function panBy(dx: number, dy: number): void {
  IM.autoFit = false;
  IM.ox += dx;
  IM.oy += dy;
  imDraw();
}

function pan(from: StagePoint): Gesture {
  let last = from;
  const [ox, oy] = [IM.ox, IM.oy];
  return {
    move(at) {
      // Measured on the screen, because page places shift along with the view while it moves.
      panBy(at.sx - last.sx, at.sy - last.sy);
      last = at;
    },
    release() {},
    cancel() {
      // Goes back by the whole distance from where the view was at the press.
      panBy(ox - IM.ox, oy - IM.oy);
    },
  };
}

export const handTool: DesignTool = {
  id: 'hand',
  order: 800,
  icon: 'hand',
  title: 'Move around (H or hold Space)',
  key: 'h',
  cursor: 'grab',
  press: pan,
};

/** Two fingers move and zoom the page; the first one's gesture is taken back. */
function installPinch(canvas: HTMLCanvasElement): void {
  // Touching fingers by pointer id, with their places on the canvas.
  const fingers = new Map<number, { x: number; y: number }>();
  const place = (event: PointerEvent) => {
    const { left, top } = canvas.getBoundingClientRect();
    return { x: event.clientX - left, y: event.clientY - top };
  };
  // Needs two fingers in the map, which its caller makes sure of.
  const measure = () => {
    const [a, b] = [...fingers.values()] as [{ x: number; y: number }, { x: number; y: number }];
    return { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2, apart: Math.hypot(a.x - b.x, a.y - b.y) };
  };
  // Capturing listeners come before the canvas's plain ones, so stopping an event here keeps it
  // from the gestures.
  const capture = { capture: true };
  listen(
    canvas,
    'pointerdown',
    (event) => {
      if (event.pointerType !== 'touch') return;
      fingers.set(event.pointerId, place(event));
      // A single finger passes on as an ordinary press.
      if (fingers.size < 2) return;
      cancelGesture();
      event.stopImmediatePropagation();
    },
    capture,
  );
  listen(
    canvas,
    'pointermove',
    (event) => {
      if (!fingers.has(event.pointerId)) return;
      if (fingers.size !== 2) {
        fingers.set(event.pointerId, place(event));
        return;
      }
      // Must be measured before the finger's new place is stored.
      const before = measure();
      fingers.set(event.pointerId, place(event));
      const after = measure();
      panBy(after.x - before.x, after.y - before.y);
      // Fingers going from 100 to 110 apart zoom by 1.1 around their middle. The minimum of 1
      // avoids dividing by zero.
      zoomAt(after.apart / Math.max(1, before.apart), after.x, after.y);
      event.stopImmediatePropagation();
    },
    capture,
  );
  for (const type of ['pointerup', 'pointercancel'] as const) {
    const lift = ({ pointerId }: PointerEvent) => {
      // Asked before the finger is deleted, while the count still tells that a pinch is ending.
      if (fingers.size === 2 && fingers.has(pointerId)) fitNearlyFitted();
      fingers.delete(pointerId);
    };
    listen(canvas, type, lift, capture);
  }
}

function turnWheel(event: WheelEvent): void {
  // Keeps the browser from scrolling or zooming by itself.
  event.preventDefault();
  if (!event.ctrlKey && !event.metaKey) {
    panBy(-event.deltaX, -event.deltaY);
    return;
  }
  const { left, top } = viewCanvas().getBoundingClientRect();
  // The exponential makes equal turns cancel out: 10 gives about 0.905, and -10 about 1.105.
  zoomAt(Math.exp(-0.01 * zoomTurn(event)), event.clientX - left, event.clientY - top);
}

export function installHand(): void {
  const isPan = ({ event }: StagePoint) => IM.space || event.button === 1;
  pressTakers.add({
    id: 'pan',
    order: -1000,
    // Taking the press here lets the view be moved whichever tool is chosen, since tools are asked
    // after the takers.
    press: (at) => (isPan(at) ? pan(at) : null),
    cursor: () => (IM.space ? 'grab' : null),
  });
}

export function startHand(): void {
  const canvas = viewCanvas();
  installPinch(canvas);
  // In a passive listener, preventDefault would have no effect.
  listen(canvas, 'wheel', turnWheel, { passive: false });
  listen(document, 'keyup', ({ key }) => {
    if (key === ' ') IM.space = false;
  });
  // A space bar let go in another window sends no keyup here, and the view would go on panning.
  listen(window, 'blur', () => {
    IM.space = false;
  });
}
