/*
 * Hooks tracking into the rest of the editor: corner pinning is installed first, then blurring an
 * area joins the text menu, and five functions are published under one name.
 */
import { publish } from '../../../shell';
import { textMenu } from '../../core';
import { vBlurArea } from './blur-area';
import { vStabilise, vTrack } from './index';
import { maskRect } from './mask-place';
import { installCornerPin } from './pin/install';
import { shiftBetween } from './shift';

export function installTracking(): void {
  installCornerPin();
  textMenu.add({
    id: 'blur',
    order: 510,
    group: 'layer',
    icon: 'target',
    label: 'Blur an area…',
    run: vBlurArea,
  });
  publish('__velmoran', { maskRect, shiftBetween, vBlurArea, vStabilise, vTrack });
}
