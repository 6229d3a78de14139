/** Fonts must be there before the first title is drawn, or it is drawn in another one. */
import { listen } from '../../../shell';
import { redrawSoon } from '../playhead';
import { TEXT_FONTS } from '../tables';
import type { VideoDocument } from '../types';
import { fontOf, forgetTextWidths, shownText } from './text-layout';

/** The program's own, which come with the page but are fetched only when something is set in them. */
const OWN = ['700 40px "Bricolage Grotesque"', '600 40px "Instrument Sans"', '700 40px "JetBrains Mono"'];

export async function loadFonts(project: VideoDocument): Promise<void> {
  const { texts } = project;
  const used = new Set(texts.map((item) => item.font));
  await Promise.allSettled([...used].map((font) => TEXT_FONTS.find(font)?.load?.()));
  // Rarer letters have files of their own.
  const said = texts.flatMap((item) => [item.text, shownText({ ...item, upper: true }, project)]).join('');
  const letters = [...new Set(said)].join('') || undefined;
  const fonts = new Set([...OWN, ...texts.map((item) => fontOf(item, 40))]);
  // A font that can't be had is replaced by the next of its families.
  await Promise.allSettled([...fonts].map((font) => document.fonts.load(font, letters)));
  forgetTextWidths();
}

export function watchFonts(): void {
  listen(document.fonts, 'loadingdone', () => {
    forgetTextWidths();
    redrawSoon();
  });
}
