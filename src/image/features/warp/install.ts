/** Layers of every type that are bent or seen from the side. */
import { publish } from '../../../shell';
import { layerEffects, rightSections } from '../../core';
import { installPointEdit } from '../paths/point-edit';
import { cornerEdit } from './corners';
import { imWarpFn } from './mappings';
import { warpEffect } from './mesh';
import { WARP_FIELDS } from './panel';

export function installWarp(): void {
  layerEffects.add(warpEffect);
  installPointEdit(cornerEdit);
  rightSections.add(WARP_FIELDS);
  publish('__velmoranImage', { imWarpFn });
}
