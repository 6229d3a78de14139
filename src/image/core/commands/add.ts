/** New texts and shapes, in the middle of the page. */
import { isDarkColor } from '../content/colours';
import { addLayer, centerBox } from '../document';
import { IM } from '../state';
import { shapeKinds } from '../tables/drawing';
import { typeOf } from '../tables/layer-types';
import { startTextEdit } from '../text/inline-edit';
import type { ShapeLayer, TextLayer } from '../types';
import { addToPage } from '../view/add-to-page';
import { layOutAgain } from './layers';

/** `x` and `y` count only without a text: then they are its middle, where the user has pressed to type one. */
export function imAddText(options: Partial<TextLayer> = {}): TextLayer | undefined {
  // Position and text are taken out here so that spreading the rest can't bring back a position
  // that doesn't count.
  const { x, y, text, ...given } = options;
  const isPressed = x !== undefined && y !== undefined && text === undefined;
  let added: TextLayer | undefined;
  addToPage((doc) => {
    // A size of 0 counts as none. A page 1080 wide gives 65, and one narrower than 400 gives 24.
    const size = given.size || Math.round(Math.max(24, doc.w * 0.06));
    // Used only when a size was given: nine letters at size 86 get about 426, and the page's width
    // limits it to nine tenths.
    const roomy = Math.max(200, size * Math.max(4, (text?.length ?? 0) * 0.55));
    // What the caller gives wins over the defaults before it; the size stands last so that the
    // fallback isn't overwritten by an empty one.
    const layer: Omit<TextLayer, 'id' | 'name'> & { name?: string } = {
      type: 'text',
      text: text ?? 'Your text',
      font: 'Inter',
      weight: 700,
      color: isDarkColor(doc.bg) ? '#ffffff' : '#111111',
      align: 'center',
      lh: 1.2,
      x: 0,
      y: 0,
      w: given.size ? Math.min(doc.w * 0.9, roomy) : Math.round(doc.w * 0.6),
      h: 0,
      ...structuredClone(given),
      size,
    };
    added = addLayer(layer);
    // The height starts at 0, so the layout has to run before the box is centred by its height.
    typeOf(added)?.layOut?.(added);
    Object.assign(
      added,
      isPressed ? { x: x - added.w / 2, y: y - added.h / 2 } : centerBox(added.w, added.h, doc),
    );
    layOutAgain(added);
  });
  // Editing begins once the layer is on the page; nothing was added if the callback never ran.
  if (added && isPressed) startTextEdit(added);
  return added;
}

export function imAddShape(kind: string): ShapeLayer | undefined {
  // An unknown kind still gives a shape: a filled square labelled "Shape".
  const row = shapeKinds.find(kind);
  let added: ShapeLayer | undefined;
  addToPage((doc) => {
    // A page of 1080 × 1920 gives a side of 378. A line gets that times its first proportion as
    // width, a height of 8 and a stroke of 9.
    const side = Math.round(Math.min(doc.w, doc.h) * 0.35);
    const [across, down] = row?.first ?? [1, 1];
    const [w, h] = [Math.round(side * across), row?.line ? 8 : Math.round(side * down)];
    added = addLayer({
      type: 'shape',
      kind,
      name: row?.label ?? 'Shape',
      w,
      h,
      ...centerBox(w, h, doc),
      fill: row?.line ? null : '#e3c58c',
      stroke: row?.line ? { w: Math.max(4, Math.round(side / 40)), c: '#111111' } : null,
      ...row?.fields?.(w),
    });
  });
  return IM.doc ? added : undefined;
}
