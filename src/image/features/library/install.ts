/** Fonts, icons, emoji, photos and illustrations from the catalogues. */
import { FONT_LIST, leftSections, openFontPicker } from '../../core';
import { showFontPicker } from './font-picker';
import { ICONS_AND_EMOJI } from './icons';
import { PHOTO_SEARCH } from './photos';

export function installDesignLibrary(): void {
  if (!FONT_LIST.includes('Fraunces')) FONT_LIST.push('Fraunces');
  openFontPicker.provide(showFontPicker);
  leftSections.add(ICONS_AND_EMOJI, PHOTO_SEARCH);
}
