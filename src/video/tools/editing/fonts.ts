/** Fonts for titles. They ship with the site and are fetched when a title uses them. */
import { FONT_CATALOGUE, loadStyles } from '../../../shell';
import { prepareRender, TEXT_FONTS, type TextFont } from '../../core';

/**
 * A font's rules are imported only when this is called, so listing a family costs no download.
 */
type Sheet = () => Promise<unknown>;

/** Family, the weight that a title gets, its rules, and those of other weights in which ready-made titles are set. */
const SHIPPED: readonly (readonly [family: string, weight: number, sheet: Sheet, ...others: Sheet[]])[] = [
  [
    'Inter',
    800,
    () => import('@fontsource/inter/800.css'),
    () => import('@fontsource/inter/300.css'),
    () => import('@fontsource/inter/600.css'),
    () => import('@fontsource/inter/700.css'),
  ],
  [
    'Montserrat',
    800,
    () => import('@fontsource/montserrat/800.css'),
    () => import('@fontsource/montserrat/700.css'),
    () => import('@fontsource/montserrat/900.css'),
  ],
  [
    'Poppins',
    700,
    () => import('@fontsource/poppins/700.css'),
    () => import('@fontsource/poppins/600.css'),
    () => import('@fontsource/poppins/800.css'),
  ],
  ['Roboto', 900, () => import('@fontsource/roboto/900.css')],
  ['Manrope', 700, () => import('@fontsource/manrope/700.css')],
  ['Anton', 400, () => import('@fontsource/anton/400.css')],
  ['Bebas Neue', 400, () => import('@fontsource/bebas-neue/400.css')],
  ['Oswald', 700, () => import('@fontsource/oswald/700.css'), () => import('@fontsource/oswald/600.css')],
  ['Archivo Black', 400, () => import('@fontsource/archivo-black/400.css')],
  ['Space Grotesk', 700, () => import('@fontsource/space-grotesk/700.css')],
  ['Orbitron', 700, () => import('@fontsource/orbitron/700.css'), () => import('@fontsource/orbitron/800.css')],
  ['Rubik', 700, () => import('@fontsource/rubik/700.css')],
  ['Kanit', 700, () => import('@fontsource/kanit/700.css')],
  ['Fredoka', 700, () => import('@fontsource/fredoka/700.css')],
  ['Nunito', 800, () => import('@fontsource/nunito/800.css')],
  ['Raleway', 800, () => import('@fontsource/raleway/800.css')],
  ['Barlow Condensed', 700, () => import('@fontsource/barlow-condensed/700.css')],
  ['Teko', 600, () => import('@fontsource/teko/600.css'), () => import('@fontsource/teko/700.css')],
  ['Playfair Display', 700, () => import('@fontsource/playfair-display/700.css')],
  ['DM Serif Display', 400, () => import('@fontsource/dm-serif-display/400.css')],
  ['Abril Fatface', 400, () => import('@fontsource/abril-fatface/400.css')],
  ['Cinzel', 700, () => import('@fontsource/cinzel/700.css')],
  ['Cormorant Garamond', 700, () => import('@fontsource/cormorant-garamond/700.css')],
  ['Lora', 700, () => import('@fontsource/lora/700.css'), () => import('@fontsource/lora/600.css')],
  ['Merriweather', 700, () => import('@fontsource/merriweather/700.css')],
  ['Roboto Slab', 700, () => import('@fontsource/roboto-slab/700.css')],
  ['Permanent Marker', 400, () => import('@fontsource/permanent-marker/400.css')],
  ['Caveat', 700, () => import('@fontsource/caveat/700.css')],
  ['Dancing Script', 700, () => import('@fontsource/dancing-script/700.css')],
  ['Great Vibes', 400, () => import('@fontsource/great-vibes/400.css')],
  ['Pacifico', 400, () => import('@fontsource/pacifico/400.css')],
  ['Lobster', 400, () => import('@fontsource/lobster/400.css')],
  ['Comic Neue', 700, () => import('@fontsource/comic-neue/700.css')],
  ['Bangers', 400, () => import('@fontsource/bangers/400.css')],
  ['Creepster', 400, () => import('@fontsource/creepster/400.css')],
  ['Righteous', 400, () => import('@fontsource/righteous/400.css')],
  ['Monoton', 400, () => import('@fontsource/monoton/400.css')],
  ['Comfortaa', 700, () => import('@fontsource/comfortaa/700.css')],
  ['Courier Prime', 700, () => import('@fontsource/courier-prime/700.css')],
  ['Special Elite', 400, () => import('@fontsource/special-elite/400.css')],
  ['Space Mono', 700, () => import('@fontsource/space-mono/700.css')],
  ['Press Start 2P', 400, () => import('@fontsource/press-start-2p/400.css')],
];

/**
 * One promise for each family, shared by all titles that ask for it, whether it is still under way
 * or done.
 */
const loads = new Map<string, Promise<void>>();

/**
 * The rules have to be there first: document.fonts.load finds only faces that the page already
 * knows, and would otherwise complete with none. A sheet that can't be had makes this fail, while
 * a weight that doesn't load is let pass. The size is there because the font shorthand needs one.
 */
async function settle(family: string, weights: readonly number[], ...sheets: Sheet[]): Promise<void> {
  await Promise.all(sheets.map((sheet) => sheet()));
  await Promise.allSettled(weights.map((weight) => document.fonts.load(`${weight} 48px "${family}"`)));
}

/**
 * A family with a space, such as “Open Sans”, is asked for as “Open+Sans”.
 */
const catalogued = (styles: string) =>
  loadStyles(`${FONT_CATALOGUE}?family=${styles.replaceAll(' ', '+')}&display=swap`);

/** Completes when titles can be set in the family, or when it can't be had. */
export function ensureFont(family: string): Promise<void> {
  let load = loads.get(family);
  if (!load) {
    const shipped = SHIPPED.find(([name]) => name === family);
    // Of a shipped family all sheets are brought in, but only the title's weight is waited for:
    // Oswald gets the rules for 700 and 600 and waits for 700. Other families come from the
    // catalogue in 400 and 700, or, if that request fails, by their name alone.
    const work = shipped
      ? settle(family, [shipped[1]], ...(shipped.slice(2) as Sheet[]))
      : settle(family, [400, 700], () => catalogued(`${family}:wght@400;700`).catch(() => catalogued(family)));
    // The failure ends here, so those who wait go on without the font instead of failing.
    load = work.catch(() => {
      // The next title that uses it tries again.
      loads.delete(family);
    });
    // This runs before the catch above can, as promise callbacks come later. A failed load is
    // therefore removed after it was stored and doesn't stay behind.
    loads.set(family, load);
  }
  return load;
}

/** The weight of a text's font; none for the program's own. */
export function fontWeight(font: string): number | undefined {
  // “g:Teko” gives 600 from the list, a family that isn't listed gives 700, and an id without “g:”
  // gives undefined.
  const family = /^g:(.+)$/.exec(font)?.[1];
  return family ? (SHIPPED.find(([name]) => name === family)?.[1] ?? 700) : undefined;
}

export function installFonts(): void {
  // The ids carry the “g:” that fontWeight and the step before rendering look for; an id without
  // it would be passed over by both.
  TEXT_FONTS.add(
    ...SHIPPED.map(
      ([family, weight]): TextFont => ({
        id: `g:${family}`,
        order: 100,
        label: family,
        families: `"${family}", "Bricolage Grotesque", sans-serif`,
        weight,
        load: () => ensureFont(family),
      }),
    ),
  );
  // Families that no list offers: from the catalogue, for projects that bring them.
  prepareRender.extend('fonts from the catalogue', (next) => async (project) => {
    // Names with a quote or a backslash are passed over, since settle puts the name between quotes
    // in a font string. Fonts that the list knows are left out here. Several texts in one family
    // share a single load.
    const others = project.texts.flatMap(({ font }) => {
      const family = /^g:([^"\\]+)$/.exec(font)?.[1];
      return family && !TEXT_FONTS.find(font) ? [ensureFont(family)] : [];
    });
    // The rest of the preparation waits for the fonts, so that text isn't measured or drawn in a
    // fallback while they are still loading. One that can't be had doesn't stop it, because
    // ensureFont completes all the same.
    await Promise.all(others);
    await next(project);
  });
}
