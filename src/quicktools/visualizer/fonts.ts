/** The letters of title and artist. They ship with the site. */
import { ensureFont } from '../../video/tools';

/** Completes when the texts can be drawn: rarer letters have files of their own. */
export async function titleFonts(title: string, artist: string): Promise<void> {
  try {
    await Promise.all([ensureFont('Montserrat'), import('@fontsource/montserrat/500.css')]);
    await Promise.all([
      document.fonts.load('800 40px Montserrat', title || ' '),
      document.fonts.load('500 40px Montserrat', artist || ' '),
    ]);
  } catch {
    // They are drawn with the program's own letters.
  }
}
