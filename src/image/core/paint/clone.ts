/** The clone stamp: paints with what lies somewhere else on the page. */
import { isTouchScreen, showToast } from '../../../shell';
import { docToScreen } from '../geometry';
import { imDraw } from '../operations';
import { IM } from '../state';
import { typeOf } from '../tables/layer-types';
import type { Gesture, StagePoint } from '../tables/tools';
import type { Drawable, PixelLayer } from '../types';
import { FrozenPage } from './frozen-page';
import { firstPixelLayer, paintLayer } from './layer-pixels';
import { boxOfDabs, brushRadius, strokeGesture } from './stroke';

/**
 * What is painted with. The layer that gets it will show it with its own sliders, opacity and mask, and so will the
 * layers that change what lies below them: they must not be in it already.
 */
function sourceFor({ id }: PixelLayer, page: Drawable): Drawable {
  const layers = page.layers
    .filter((layer) => !typeOf(layer)?.above)
    .map((layer) =>
      layer.id === id
        ? { ...layer, adj: undefined, opacity: 1, blend: undefined, mask: null, fx: undefined, shadow: null }
        : layer,
    );
  return { ...page, layers };
}

/** The next press says where to copy from, as one with Alt does. */
let isChoosing = false;

export function chooseCloneSource(): void {
  isChoosing = true;
}

export function pressClone(from: StagePoint): Gesture | null {
  const { opt, doc } = IM;
  if (from.event.altKey || isChoosing) {
    isChoosing = false;
    opt.cloneSrc = { p: [from.x, from.y] };
    showToast('Source set. Now paint where you want to copy it.');
    imDraw();
    return null;
  }
  const { cloneSrc: source } = opt;
  const layer = firstPixelLayer();
  if (!source || !layer || !doc) {
    showToast(
      source
        ? 'Select a photo or drawing to paint on.'
        : isTouchScreen()
          ? 'Press “Choose the source” first.'
          : 'Alt-click (Option-click) to choose where to copy from first.',
    );
    return null;
  }
  return strokeGesture(from, () => {
    const painting = paintLayer(layer);
    if (!painting) return null;
    const { toPixels } = painting;
    const page = new FrozenPage(sourceFor(layer, doc), Math.hypot(toPixels.a, toPixels.b));
    const before = { ...source };
    if (!opt.aligned || !source.off) source.off = [source.p[0] - from.x, source.p[1] - from.y];
    const [dx, dy] = source.off;
    const radius = brushRadius();
    return {
      step: radius / 4,
      dabs(places) {
        const box = boxOfDabs(places);
        // Where it is painted may be copied from later.
        page.keep(box);
        const { canvas, toPage } = page.pictureOf({ ...box, x: box.x + dx, y: box.y + dy });
        painting.draw(box, (context) => {
          const pattern = context.createPattern(canvas, 'no-repeat')!;
          pattern.setTransform(new DOMMatrix([1, 0, 0, 1, -dx, -dy]).multiply(toPage));
          context.fillStyle = pattern;
          context.globalAlpha = IM.brush.op;
          for (const [x, y] of places) {
            context.beginPath();
            context.arc(x, y, radius, 0, 2 * Math.PI);
            context.fill();
          }
        });
        const [x, y] = places.at(-1)!;
        source.cur = [x + dx, y + dy];
      },
      end() {
        painting.end();
        delete source.cur;
      },
      undone: () => Object.assign(source, { off: undefined }, before),
    };
  });
}

/** A cross where it is copied from. */
export function drawCloneSource(context: CanvasRenderingContext2D): void {
  const { cloneSrc: source } = IM.opt;
  if (IM.tool !== 'clone' || !source) return;
  const [x, y] = docToScreen(source.cur ?? source.p);
  for (const [width, colour] of [
    [3.5, 'rgba(0,0,0,.5)'],
    [1.5, '#fff'],
  ] as const) {
    context.lineWidth = width;
    context.strokeStyle = colour;
    context.beginPath();
    context.moveTo(x - 8, y);
    context.lineTo(x + 8, y);
    context.moveTo(x, y - 8);
    context.lineTo(x, y + 8);
    context.stroke();
  }
}
