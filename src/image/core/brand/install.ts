/** Colours, fonts and logos that a person uses again and again. */
import { byId, listen } from '../../../shell';
import { fontFaceCss, imOpenProject, refreshPanels } from '../operations';
import { leftSections } from '../tables/panels';
import { FONT_NAME, IM_MY_FONTS, imUploadFonts, loadOwnFonts, ownFontCss } from './fonts';
import { showLogos } from './logos';
import { BRAND_SECTIONS } from './panel';

export function installBrand(): void {
  leftSections.add(...BRAND_SECTIONS);
  fontFaceCss.extend('own fonts', (next) => async (family, styles, text) => {
    const own = IM_MY_FONTS[family];
    return own ? ownFontCss(family, own) : next(family, styles, text);
  });
  // Texts are measured while a design is opened.
  imOpenProject.extend('own fonts', (next) => async (id) => {
    await loadOwnFonts();
    return next(id);
  });
}

export function startBrand(): void {
  void loadOwnFonts().then(refreshPanels);
  void showLogos();
  // Whatever else is dropped together with fonts stays out of the design.
  const takeFonts = (event: DragEvent) => {
    const fonts = [...(event.dataTransfer?.files ?? [])].filter(({ name }) => FONT_NAME.test(name));
    if (fonts.length === 0) return;
    event.preventDefault();
    void imUploadFonts(fonts);
  };
  listen(byId('view-image'), 'drop', takeFonts, { capture: true });
}
