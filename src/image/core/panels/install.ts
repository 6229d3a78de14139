/** What the panels at both sides begin with. Other folders of the editor add theirs between these. */
import { leftSections, leftTabs, moreRows, photoActions, rightSections } from '../tables/panels';
import { designKeys } from '../tables/tools';
import { ADJUST_LAYER } from './adjust-layer';
import { ARRANGE } from './arrange';
import { ELEMENTS } from './elements';
import { LAYER_STYLES } from './layer-styles';
import { LAYERS } from './layers';
import { PAGE } from './page';
import { PHOTO, PHOTO_ACTIONS } from './photo';
import { PHOTOS } from './photos';
import { SHAPE } from './shape';
import { SHORTCUTS_KEY, SHORTCUTS_ROW } from './shortcuts';
import { TEXT } from './text';

export function installPanels(): void {
  // These ids are what sections name in their `tab`: "design" in `ELEMENTS`, "layers" in `LAYERS`.
  // Changing one here means changing it there, too.
  leftTabs.add(
    { id: 'design', order: 100, icon: 'shape', label: 'Elements' },
    { id: 'photos', order: 200, icon: 'image', label: 'Photos' },
    { id: 'layers', order: 300, icon: 'group', label: 'Layers' },
  );
  // Lists are spread and single sections are passed as they are; `PHOTOS` is one section, `PHOTO`
  // in the right panel a list.
  leftSections.add(...ELEMENTS, PHOTOS, ...LAYERS);
  photoActions.add(...PHOTO_ACTIONS);
  // Which of these show depends on the selection, through their `when`.
  rightSections.add(...ARRANGE, ...PAGE, ...TEXT, ...SHAPE, ...PHOTO, ...ADJUST_LAYER, LAYER_STYLES);
  designKeys.add(SHORTCUTS_KEY);
  moreRows.add(SHORTCUTS_ROW);
}
