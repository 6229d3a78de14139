/** Graphics, fonts, icons, emoji, photos and illustrations from the catalogues. */
import { publish } from '../../../shell';
import { layerTypes, leftSections, openFontPicker, rightSections } from '../../core';
import { showFontPicker } from './font-picker';
import { GRAPHIC } from './graphic-layer';
import { GRAPHIC_COLOUR, GRAPHICS, imLibAdd, imLibSearch } from './graphics';
import { ICONS_AND_EMOJI } from './icons';
import { PHOTO_SEARCH } from './photos';

/**
 * Hooks the library into the editor: the font picker, the layer type for drawings, and the
 * sections of both side panels. It also publishes the search and add functions of the graphics
 * library for use by name.
 */
export function installDesignLibrary(): void {
  openFontPicker.provide(showFontPicker);
  layerTypes.add(GRAPHIC);
  leftSections.add(ICONS_AND_EMOJI, GRAPHICS, PHOTO_SEARCH);
  rightSections.add(GRAPHIC_COLOUR);
  publish('__velmoranImage', { imLibSearch, imLibAdd });
}
