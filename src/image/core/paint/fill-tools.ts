/** Filling an area, or the page with a gradient: each makes a drawing of its own. */
import { toHexColor } from '../content/colours';
import { followPage } from '../document';
import { docToScreen } from '../geometry';
import { editDesign } from '../history/undo';
import { imDraw } from '../operations';
import { imWand, selectionContains } from '../select/selection';
import { IM } from '../state';
import type { Gesture, StagePoint } from '../tables/tools';
import { inTurn } from './away';
import { addDrawing } from './layer-pixels';

/**
 * Multiplies the alpha of what is drawn already by that of the area, so soft edges of a selection
 * stay soft. It has to come after the drawing; with no area everything stays.
 */
function keepOnly(context: CanvasRenderingContext2D, area: HTMLCanvasElement | null): void {
  if (!area) return;
  context.globalCompositeOperation = 'destination-in';
  context.drawImage(area, 0, 0);
}

/** A drawing in one colour, on top, where the area is. */
export function addFill(area: HTMLCanvasElement): void {
  // `addDrawing` takes no undo step of its own, so this makes the new layer one.
  editDesign((doc) => {
    addDrawing('Fill', (context) => {
      context.fillStyle = IM.brush.color;
      context.fillRect(0, 0, doc.w, doc.h);
      keepOnly(context, area);
    });
  });
}

export function pressFill({ x, y }: StagePoint): null {
  const { selMask, opt } = IM;
  // Taken at the press, because the turn may come later and `imWand` takes time too: the page is
  // checked before and after it, so that a fill never lands on another one.
  const isSamePage = followPage();
  void inTurn(async () => {
    if (!isSamePage()) return;
    const isSelected = selMask && selectionContains(selMask, x, y);
    // A press inside the selection fills all of it; anywhere else the selection is ignored and the
    // wand finds the area.
    const area = isSelected ? selMask : await imWand(x, y, opt.tol, opt.contig);
    if (isSamePage()) addFill(area);
  });
  return null;
}

/** A drag shorter than this is a mistake. */
const LEAST_DRAG_PX = 4;

/**
 * Set while a gradient is being dragged, and read by `drawGradientLine` on each redraw.
 */
let line: { from: StagePoint; to: StagePoint } | null = null;

function addGradient(from: StagePoint, to: StagePoint): void {
  const { brush, opt, selMask } = IM;
  const first = toHexColor(brush.color);
  editDesign(({ w, h }) => {
    addDrawing('Gradient', (context) => {
      const fill =
        opt.gradType === 'radial'
          ? context.createRadialGradient(
              from.x,
              from.y,
              0,
              from.x,
              from.y,
              Math.hypot(to.x - from.x, to.y - from.y),
            )
          : context.createLinearGradient(from.x, from.y, to.x, to.y);
      fill.addColorStop(0, first);
      // Canvas gradients mix colour and alpha separately, and `transparent` is black without
      // alpha, which would darken the middle. From `#ff0000` it goes to `#ff000000` instead, red
      // all the way.
      fill.addColorStop(1, opt.grad2 === 'transparent' ? `${first}00` : opt.grad2);
      context.fillStyle = fill;
      context.fillRect(0, 0, w, h);
      keepOnly(context, selMask);
    });
  });
}

export function pressGradient(from: StagePoint): Gesture {
  const end = () => {
    line = null;
  };
  return {
    move(to) {
      line = { from, to };
      imDraw();
    },
    release(to) {
      end();
      // Measured in `sx` and `sy`, not in page coordinates: 3 across and 2 down is about 3.6, and
      // adds nothing.
      if (Math.hypot(to.sx - from.sx, to.sy - from.sy) >= LEAST_DRAG_PX) addGradient(from, to);
    },
    cancel: end,
  };
}

export function drawGradientLine(context: CanvasRenderingContext2D): void {
  if (!line) return;
  const ends = [line.from, line.to].map(({ x, y }) => docToScreen([x, y]));
  context.strokeStyle = context.fillStyle = '#fff';
  context.shadowColor = 'rgba(0,0,0,.6)';
  context.shadowBlur = 3;
  context.lineWidth = 2;
  context.beginPath();
  // On an empty path the first `lineTo` only sets the starting point.
  for (const end of ends) context.lineTo(...end);
  context.stroke();
  for (const end of ends) {
    context.beginPath();
    context.arc(...end, 4, 0, 2 * Math.PI);
    context.fill();
  }
}
