/** Fonts must be there before the first title is drawn, or it is drawn in another one. */
import { listen } from '../../../shell';
import { redrawSoon } from '../playhead';
import { TEXT_FONTS } from '../tables';
import type { VideoDocument } from '../types';
import { forgetTextWidths } from './text-layout';

/** The program's own, which come with the page but are fetched only when something is set in them. */
const OWN = ['700 40px "Bricolage Grotesque"', '600 40px "Instrument Sans"', '700 40px "JetBrains Mono"'];

export async function loadFonts(project: VideoDocument): Promise<void> {
  const used = new Set(project.texts.map((item) => item.font));
  const loads = [...used].map((font) => TEXT_FONTS.find(font)?.load?.());
  // Rarer letters have files of their own.
  const letters = [...new Set(project.texts.map((item) => item.text).join(''))].join('') || undefined;
  // A font that can't be had is replaced by the next of its families.
  await Promise.allSettled([...OWN.map((font) => document.fonts.load(font, letters)), ...loads]);
  forgetTextWidths();
}

export function watchFonts(): void {
  listen(document.fonts, 'loadingdone', () => {
    forgetTextWidths();
    redrawSoon();
  });
}
