/** The user's own fonts: kept in this browser, on top of the list, and inside saved SVG files. */
import * as v from 'valibot';
import { asDataAddress, type ListEntry, recordFamily, Store, showToast } from '../../../shell';
import { FONT_LIST } from '../content/fonts';
import { refreshPanels, renderLeftPanel } from '../operations';
import { fontIsHere } from '../text/fonts';
import { keepBrandFile, tellBrandProblem } from './files';

export const FONT_NAME = /\.(ttf|otf|woff2?)$/i;
const LONGEST_NAME = 40;

const format = v.picklist(['ttf', 'otf', 'woff', 'woff2']);
type FontFormat = v.InferOutput<typeof format>;

interface OwnFontEntry extends ListEntry {
  fmt: FontFormat;
}

const files = recordFamily<OwnFontEntry>({
  prefix: 'ifont',
  idStart: 'f',
  newest: 'last',
  entry: v.looseObject({
    id: v.string(),
    name: v.string(),
    updated: v.fallback(v.number(), 0),
    fmt: format,
  }),
});

interface OwnFont {
  readonly id: string;
  readonly fmt: FontFormat;
}

/** Families that come from the user's own files. Any name may be one, "constructor" too. */
export const IM_MY_FONTS = Object.create(null) as Record<string, OwnFont>;

const faces = new Map<string, FontFace>();

/** Makes a file's letters known to the page. Fails when it is no font. */
async function registerOwnFont(name: string, file: Blob): Promise<(font: OwnFont) => void> {
  const face = await new FontFace(name, await file.arrayBuffer()).load();
  return (font) => {
    const before = faces.get(name);
    if (before) document.fonts.delete(before);
    document.fonts.add(face);
    faces.set(name, face);
    IM_MY_FONTS[name] = font;
    if (!FONT_LIST.includes(name)) FONT_LIST.unshift(name);
    fontIsHere(name);
  };
}

async function loadAll(): Promise<void> {
  for (const { id, name, fmt } of await files.list()) {
    const file = await Store.get(files.key(id)).catch(() => null);
    // One that doesn't load any more stays in the list: another browser may read it.
    if (file instanceof Blob)
      await registerOwnFont(name, file).then(
        (use) => use({ id, fmt }),
        () => {},
      );
  }
}

let loading: Promise<void> | null = null;

/** Completes when those that were kept can be drawn. */
export function loadOwnFonts(): Promise<void> {
  loading ??= loadAll().catch(() => {});
  return loading;
}

/** "my-brand_font.otf" is "my brand font". */
function familyOf(file: string): string {
  const plain = file
    .replace(FONT_NAME, '')
    .replace(/["'\\]/g, '')
    .replace(/[-_\s]+/g, ' ')
    .trim()
    .slice(0, LONGEST_NAME);
  let name = plain || 'My font';
  while (FONT_LIST.includes(name) && !IM_MY_FONTS[name]) name += ' (mine)';
  return name;
}

async function addFont(file: File, fmt: FontFormat): Promise<void> {
  const name = familyOf(file.name);
  const use = await registerOwnFont(name, file);
  const before = IM_MY_FONTS[name];
  const id = await keepBrandFile(files, file, { name, fmt });
  use({ id, fmt });
  // The same font again takes the place of the first one.
  if (before) await files.remove(before.id).catch(() => {});
}

export async function imUploadFonts(given: readonly File[]): Promise<void> {
  await loadOwnFonts();
  let added = 0;
  for (const file of given) {
    const fmt = FONT_NAME.exec(file.name)?.[1]?.toLowerCase();
    if (!fmt) {
      showToast(`${file.name} isn't a font file. Use TTF, OTF, WOFF or WOFF2.`, 'warn');
      continue;
    }
    try {
      await addFont(file, fmt as FontFormat);
      added++;
    } catch (error) {
      tellBrandProblem(file, error);
    }
  }
  if (added === 1) showToast('Added 1 font. It is at the top of the font list.');
  if (added > 1) showToast(`Added ${added} fonts. They are at the top of the font list.`);
  refreshPanels();
}

/** Texts that use it keep their look until the page is loaded again. */
export async function removeOwnFont(name: string): Promise<void> {
  const font = IM_MY_FONTS[name];
  if (!font) return;
  await files.remove(font.id);
  // A second press, or the same font given again, was quicker.
  if (IM_MY_FONTS[name] !== font) return;
  delete IM_MY_FONTS[name];
  FONT_LIST.splice(FONT_LIST.indexOf(name), 1);
  renderLeftPanel();
}

const KINDS: Readonly<Record<FontFormat, string>> = {
  ttf: 'truetype',
  otf: 'opentype',
  woff: 'woff',
  woff2: 'woff2',
};

/** The font itself, for a saved SVG file; empty when it can't be read. */
export async function ownFontCss(family: string, { id, fmt }: OwnFont): Promise<string> {
  try {
    const address = await asDataAddress(
      new Blob([(await Store.get(files.key(id))) as Blob], { type: `font/${fmt}` }),
    );
    return `@font-face{font-family:'${family.replaceAll("'", '')}';src:url(${address}) format('${KINDS[fmt]}');}`;
  } catch {
    return '';
  }
}
