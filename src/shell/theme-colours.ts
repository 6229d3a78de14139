/** The colours of the page's style, for everything that is drawn on a canvas. */

const PROPERTIES = {
  panel: '--panel',
  panel2: '--panel-2',
  deep: '--deep',
  line: '--line',
  line2: '--line-2',
  grid: '--grid',
  fg: '--fg',
  muted: '--muted',
  faint: '--faint',
  wave: '--wave',
  waveDim: '--wave-dim',
  sel: '--sel',
  selEdge: '--sel-edge',
  clip: '--k-video-2',
  head: '--head',
  brass: '--brass',
  ok: '--ok',
  warn: '--warn',
  rec: '--rec',
} as const;

export type ThemeColour = keyof typeof PROPERTIES;

/** Filled once at start; empty texts until then. */
export const THEME = Object.fromEntries(Object.keys(PROPERTIES).map((key) => [key, ''])) as Record<
  ThemeColour,
  string
>;

/** Completes when the page has its style: when it is loaded anew, Safari starts the program before that. */
export async function styleSheetRead(): Promise<void> {
  const link = document.querySelector<HTMLLinkElement>('link[rel="stylesheet"]');
  if (!link || link.sheet) return;
  await new Promise((resolve) => {
    for (const type of ['load', 'error']) link.addEventListener(type, resolve, { once: true });
  });
}

export function readThemeColours(): void {
  const style = getComputedStyle(document.documentElement);
  for (const key of Object.keys(PROPERTIES) as ThemeColour[]) {
    THEME[key] = style.getPropertyValue(PROPERTIES[key]).trim();
  }
}
