/** More for photos: filters that stack, refined edges, looks of one's own, and the contents of smart objects. */
import { publish } from '../../../shell';
import { adjustSteps, imRemoveBg, refreshHeader, rightSections } from '../../core';
import { FILTERS_OF_PHOTO } from './filter-panel';
import { FILTER_STEPS, imApplyFilter } from './filters';
import { imGuided } from './guided';
import { LOOK_ACTIONS, readMyLooks } from './my-looks';
import { imRefineMask, REFINE_EDGES, refineRemoved } from './refine-edges';
import { SMART_OBJECT, showSmartObjectBar } from './smart-objects';

export function installPhotoTools(): void {
  adjustSteps.add(...FILTER_STEPS);
  rightSections.add(SMART_OBJECT, FILTERS_OF_PHOTO, LOOK_ACTIONS, REFINE_EDGES);
  readMyLooks();
  refreshHeader.extend('smart objects', (next) => () => {
    next();
    showSmartObjectBar();
  });
  imRemoveBg.extend('refined edges', refineRemoved);
  publish('__velmoranImage', { imApplyFilter, imGuided, imRefineMask });
}
