/** Captions in the font and colours of the brand kit. */
import { TEXT_FONTS, type TextItem, type VideoDocument } from '../../../video/core';
import { brandGet, brandIsEmpty, type VideoBrandKit } from './kit';

/** Captions get the kit's font and colours; other texts keep theirs. */
export function brandCaptionStyle({ font, color, accent }: VideoBrandKit, texts: readonly TextItem[]): void {
  const { weight, load } = TEXT_FONTS.find(font) ?? {};
  void load?.();
  for (const text of texts) {
    if (!text.cap) continue;
    if (font) {
      text.font = font;
      if (weight) text.weight = weight;
      else delete text.weight;
    }
    text.color = color;
    if (text.hl) text.hl = accent;
  }
}

/** A kit without any files leaves no other trace in a video than its captions. */
function isBranded({ v1, ovl }: VideoDocument, { auto, logo, intro, outro }: VideoBrandKit): boolean {
  return [...v1, ...ovl].some(({ brand }) => brand) || (auto && !logo && !intro && !outro);
}

/** For captions that come later than the brand. */
export function brandNewCaptions(captions: readonly TextItem[], project: VideoDocument): void {
  const kit = brandGet();
  if (!brandIsEmpty(kit) && isBranded(project, kit)) brandCaptionStyle(kit, captions);
}
