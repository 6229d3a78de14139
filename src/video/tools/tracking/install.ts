import { publish } from '../../../shell';
import { textMenu } from '../../core';
import { vBlurArea } from './blur-area';
import { vTrack } from './index';
import { maskRect } from './mask-place';
import { shiftBetween } from './shift';

export function installTracking(): void {
  textMenu.add({
    id: 'blur',
    order: 510,
    group: 'layer',
    icon: 'target',
    label: 'Blur an area…',
    run: vBlurArea,
  });
  publish('__velmoran', { maskRect, shiftBetween, vBlurArea, vTrack });
}
