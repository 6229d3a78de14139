/** More for photos: filters that stack, refined edges, objects to click on, looks of one's own, and the contents of smart objects. */
import { publish } from '../../../shell';
import {
  adjustSteps,
  imRemoveBg,
  refreshHeader,
  refreshSelectionOutline,
  rightSections,
  selectModes,
} from '../../core';
import { FILTERS_OF_PHOTO } from './filter-panel';
import { FILTER_STEPS, imApplyFilter } from './filters';
import { imGuided } from './guided';
import { LOOK_ACTIONS, readMyLooks } from './my-looks';
import { CLICK_OBJECTS, endObject, imObjSelect } from './objects';
import { imRefineMask, REFINE_EDGES, refineRemoved } from './refine-edges';
import { SMART_OBJECT, showSmartObjectBar } from './smart-objects';

export function installPhotoTools(): void {
  // The two steps exclude each other by `suits`: one takes lists with oil, the other those
  // without.
  adjustSteps.add(...FILTER_STEPS);
  rightSections.add(SMART_OBJECT, FILTERS_OF_PHOTO, LOOK_ACTIONS, REFINE_EDGES);
  selectModes.add(CLICK_OBJECTS);
  // After each refresh the next click begins a new object. `select` stores its points only after
  // `imSetSel`, so a refresh during that call can't erase them.
  refreshSelectionOutline.extend('objects', (next) => () => {
    next();
    endObject();
  });
  // Puts the stored looks into `PHOTO_LOOKS`, the list that `my-looks.ts` searches and extends.
  readMyLooks();
  refreshHeader.extend('smart objects', (next) => () => {
    next();
    showSmartObjectBar();
  });
  imRemoveBg.extend('refined edges', refineRemoved);
  publish('__velmoranImage', { imApplyFilter, imGuided, imObjSelect, imRefineMask });
}
