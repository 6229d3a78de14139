/** More for photos: filters that stack, looks of one's own, and the contents of smart objects. */
import { publish } from '../../../shell';
import { adjustSteps, refreshHeader, rightSections } from '../../core';
import { FILTERS_OF_PHOTO } from './filter-panel';
import { FILTER_STEPS, imApplyFilter } from './filters';
import { LOOK_ACTIONS, readMyLooks } from './my-looks';
import { SMART_OBJECT, showSmartObjectBar } from './smart-objects';

export function installPhotoTools(): void {
  adjustSteps.add(...FILTER_STEPS);
  rightSections.add(SMART_OBJECT, FILTERS_OF_PHOTO, LOOK_ACTIONS);
  readMyLooks();
  refreshHeader.extend('smart objects', (next) => () => {
    next();
    showSmartObjectBar();
  });
  publish('__velmoranImage', { imApplyFilter });
}
