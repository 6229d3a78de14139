/** Smudge and Liquify: they push the pixels of a photo or drawing along with the pointer. */
import { html } from 'lit-html';
import { showToast } from '../../../shell';
import {
  type Box,
  boxOfDabs,
  brushRadius,
  brushSlider,
  type DesignTool,
  firstPixelLayer,
  type Gesture,
  IM,
  IMB,
  newCanvas,
  type Point,
  paintLayer,
  type StagePoint,
  strokeGesture,
} from '../../core';
import { pressureOf } from './presets';
import { Liquid, type Push, type PushedPixels, smudge } from './push';

type PushKind = 'smudge' | 'liquify';

/** How far it is from push to push, in parts of the radius. A slow hand gets as many as a quick one. */
const SPACING: Readonly<Record<PushKind, number>> = { smudge: 0.1, liquify: 0.25 };
/** In pixels of the picture. */
const LEAST_RADIUS = 3;

type Work = (context: CanvasRenderingContext2D, box: Box, pushes: readonly Push[]) => void;

/**
 * Works on the box alone, so the pushes are moved into its coordinates: with the box at x 100, a
 * push at 130 lands at 30. They run in order on the same pixels, each smearing what the one before
 * has left.
 */
const smudging: Work = (context, box, pushes) => {
  const pixels = context.getImageData(box.x, box.y, box.w, box.h);
  for (const push of pushes) smudge(pixels, { ...push, x: push.x - box.x, y: push.y - box.y });
  context.putImageData(pixels, box.x, box.y);
};

/**
 * Keeps a copy of the picture as it is now, so this must be called before the stroke changes
 * anything. Pushes add up in `liquid`, and each drawing takes its pixels from the copy, not from
 * the last result; otherwise a long stroke would blur them again and again.
 */
function liquifying(picture: HTMLCanvasElement, radius: number): Work {
  const { width, height } = picture;
  const before = newCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  before.drawImage(picture, 0, 0);
  const liquid = new Liquid(width, height, radius);
  const first = (x: number, y: number, w: number, h: number): PushedPixels => before.getImageData(x, y, w, h);
  return (context, box, pushes) => {
    for (const push of pushes) liquid.push(push);
    // Starts out empty, and `putImageData` replaces what is there instead of blending, so `draw`
    // has to fill the whole box.
    const pixels = new ImageData(box.w, box.h);
    liquid.draw(pixels, [box.x, box.y], first);
    context.putImageData(pixels, box.x, box.y);
  };
}

function pressPush(kind: PushKind, from: StagePoint): Gesture | null {
  const layer = firstPixelLayer();
  if (!layer) {
    showToast('Select a photo or drawing first.');
    return null;
  }
  const { strength } = IM.brush;
  // Both live as long as the stroke: `last` joins one call of `dabs` to the next, and `work` stays
  // null until there is a first push.
  let last: Point | null = null;
  let work: Work | null = null;
  // Between 0.4 and 1 of the brush: half pressure gives 0.4 + 0.3 = 0.7 of the radius.
  const radiusAt = (at: StagePoint) => brushRadius() * (0.4 + 0.6 * pressureOf(at));
  const stroke = strokeGesture(from, () => {
    const painting = paintLayer(layer);
    if (!painting) return null;
    const { toPixels } = painting;
    // How many pixels of the picture one unit of the page takes. Using both `a` and `b` keeps it
    // right for a turned layer: 3 and 4 give 5.
    const scale = Math.hypot(toPixels.a, toPixels.b);
    // Smudging takes whole pixels, so its way must be one of whole pixels.
    const inPixels = ([px, py]: Point): Point => {
      const { x, y } = toPixels.transformPoint({ x: px, y: py });
      return kind === 'smudge' ? [Math.round(x), Math.round(y)] : [x, y];
    };
    return {
      step: SPACING[kind] * brushRadius(),
      stepAt: (at) => SPACING[kind] * radiusAt(at),
      dabs(places, at) {
        // Starts from where the previous call ended, or the stretch between two calls would get no
        // push. The very first place has nothing before it, so it is only remembered.
        const way = last ? [last, ...places] : places;
        last = places.at(-1)!;
        if (way.length < 2) return;
        const radius = Math.max(LEAST_RADIUS, radiusAt(at) * scale);
        // Made once per stroke, at its first push, because `liquifying` has to gather all pushes
        // from then on. It gets the radius at full pressure, while each push brings its own.
        work ??= kind === 'smudge' ? smudging : liquifying(IMB.get(layer.src)!.cv, brushRadius() * scale);
        const run = work;
        const points = way.map(inPixels);
        // Without the first point, index `i` in `points` is the one before: from [10, 5] to [14,
        // 5] makes a push at 14 with `dx` 4.
        const pushes = points.slice(1).map(([x, y], i) => {
          const [px, py] = points[i]!;
          return { x, y, dx: x - px, dy: y - py, radius, strength };
        });
        painting.drawPixels(boxOfDabs(points, radius), (context, box) => run(context, box, pushes));
      },
      end: painting.end,
    };
  });
  return (
    stroke && {
      ...stroke,
      // Nothing has changed before the pointer has moved.
      release: (at) => (work ? stroke.release(at) : stroke.cancel()),
    }
  );
}

const tool = (id: PushKind, order: number, name: string, key: string, text: string): DesignTool => ({
  id,
  order,
  icon: id,
  title: `${name} (${key.toUpperCase()})`,
  name,
  key,
  circle: true,
  press: (at) => pressPush(id, at),
  panel: () => html`<h3>${name}</h3><p class="note">${text} Works on the selected photo or drawing.</p>
    ${brushSlider('size', 'Size', [4, 600])}${brushSlider('strength', 'Strength', [0.05, 1, 0.05])}`,
});

export const PUSH_TOOLS: readonly DesignTool[] = [
  tool('smudge', 510, 'Smudge', 'u', 'Drag to smear colours like wet paint.'),
  tool('liquify', 520, 'Liquify', 'y', 'Drag to push pixels around: slim, reshape or bend things.'),
];
