/** A mask's opaque places are what of its layer shows. */
import { newCanvas } from '../pixels/canvas';
import { IMB } from '../state';
import type { LayerEffect } from '../tables/drawing';
import { maskMatrix } from './matrices';

/** Without its bitmap the mask counts as absent. */
export const maskEffect: LayerEffect = {
  id: 'mask',
  order: 200,
  fields: ['mask', 'maskRaw', 'refine'],
  suits: ({ mask }) => Boolean(mask && IMB.has(mask)),
  apply({ cv, x, y }, layer, toTarget) {
    const mask = IMB.get(layer.mask!)!.cv;
    const cut = newCanvas(cv.width, cv.height);
    const context = cut.getContext('2d')!;
    context.drawImage(cv, 0, 0);
    context.globalCompositeOperation = 'destination-in';
    context.setTransform(
      new DOMMatrix([1, 0, 0, 1, -x, -y])
        .multiply(toTarget)
        .multiply(maskMatrix(layer, mask.width, mask.height)),
    );
    context.drawImage(mask, 0, 0);
    return { cv: cut, x, y };
  },
};
