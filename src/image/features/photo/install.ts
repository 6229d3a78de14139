/** More for photos: filters that stack. */
import { publish } from '../../../shell';
import { adjustSteps, rightSections } from '../../core';
import { FILTERS_OF_PHOTO } from './filter-panel';
import { FILTER_STEPS, imApplyFilter } from './filters';

export function installPhotoTools(): void {
  adjustSteps.add(...FILTER_STEPS);
  rightSections.add(FILTERS_OF_PHOTO);
  publish('__velmoranImage', { imApplyFilter });
}
