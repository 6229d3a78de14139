/*
 * Hooks masks and photo cropping into the editor's shared tables: panel sections, a photo action,
 * a press taker, keys and an overlay. The cropping entries stay registered and ask isFrameCropping
 * or the cropped layer whether they apply.
 */
import { TONES } from '../panels/curve-editor';
import { overlays } from '../tables/drawing';
import { photoActions, rightSections } from '../tables/panels';
import { designKeys, pressTakers } from '../tables/tools';
import {
  drawFrameCrop,
  endFrameCrop,
  frameCropPanel,
  frameCropTaker,
  isFrameCropping,
  startFrameCrop,
} from './frame-crop';
import { MASK } from './panel';

export function installMasks(): void {
  rightSections.add(...TONES, MASK, {
    id: 'frame crop',
    order: -100,
    alone: true,
    when: isFrameCropping,
    body: frameCropPanel,
  });
  photoActions.add({
    id: 'imFrameCrop',
    order: 100,
    label: 'Crop photo',
    shown: ({ type }) => type === 'image',
    run: startFrameCrop,
  });
  pressTakers.add(frameCropTaker);
  // Outside cropping the condition is false, which leaves enter and escape to other rows.
  designKeys.add({
    id: 'end frame crop',
    order: -30,
    keys: ['enter', 'escape'],
    label: 'End cropping a photo',
    when: isFrameCropping,
    run: endFrameCrop,
  });
  overlays.add({ id: 'frame crop', order: 50, draw: drawFrameCrop });
}
