/** The tools that work on pixels, as page scripts use them: by places on the page. */
import { docToScreen } from '../geometry';
import { imDraw } from '../operations';
import { designTools, type Gesture, type StagePoint } from '../tables/tools';
import { viewCanvas } from '../view/stage';

const TOOLS = ['select', 'fill', 'gradient', 'clone', 'heal', 'retouch', 'magic'] as const;

/** Tools look at the event again, for the places that it went by, so it gets the right one. */
function pointAt(type: string, x: number, y: number, event: PointerEventInit = {}): StagePoint {
  const [sx, sy] = docToScreen([x, y]);
  const { left, top } = viewCanvas().getBoundingClientRect();
  const { altKey, ctrlKey, metaKey, pointerType = 'mouse', pressure = 0.5, shiftKey } = event;
  const keys = { altKey, ctrlKey, metaKey, shiftKey };
  const place = { clientX: left + sx, clientY: top + sy };
  return { sx, sy, x, y, event: new PointerEvent(type, { ...keys, ...place, pointerType, pressure }) };
}

let gesture: Gesture | null = null;
let last: StagePoint | null = null;

export const IM_TOOLS2 = Object.fromEntries(
  TOOLS.map((id) => [
    id,
    {
      down(x: number, y: number, event?: PointerEventInit) {
        last = pointAt('pointerdown', x, y, event);
        gesture = designTools.find(id)?.press?.(last) ?? null;
      },
      move(x: number, y: number, event?: PointerEventInit) {
        last = pointAt('pointermove', x, y, event);
        gesture?.move(last);
      },
      up() {
        if (last) gesture?.release(last);
        gesture = null;
        imDraw();
      },
    },
  ]),
);
