/** Begins designs from templates. */
import { byId, withBusy } from '../../../shell';
import {
  type BuiltPage,
  type DesignTemplate,
  editDesign,
  IM,
  imAll,
  imStartDoc,
  imTplBuild,
  loadTemplates,
  pageReady,
  scheduleDesignSave,
  uncoverPage,
} from '../../core';
import { fillFramesWithPhotos } from './frames';

/** Built twice: lines break where they should only once the fonts are there. */
async function buildReady(template: DesignTemplate): Promise<BuiltPage> {
  const [, , w, h] = template;
  await pageReady(imTplBuild(template, w, h));
  return imTplBuild(template, w, h);
}

const PREPARING_SHOWN_MS = 300;

/** Of two presses in a row the second counts, unless both were meant as one. */
let latest: { readonly index: number } | null = null;

/** An empty page of that size, which the user looks at, takes the template; else it begins a design. */
async function putInPlace([name, , w, h]: DesignTemplate, { bg, layers }: BuiltPage): Promise<boolean> {
  const { doc } = IM;
  const isFree = doc?.layers.length === 0 && doc.w === w && doc.h === h && !byId('imEditor').hidden;
  if (isFree) {
    // Several pages have a name of their own by now.
    const isWhole = (doc.pages?.length ?? 1) < 2;
    return editDesign((open) => Object.assign(open, { bg, layers }, isWhole && { name }));
  }
  // The open design is saved first, and stays when that can't be done.
  if (!(await imStartDoc(w, h, name)) || !IM.doc) return false;
  Object.assign(IM.doc, { bg, layers });
  imAll();
  scheduleDesignSave();
  return true;
}

export async function useTemplate(index: number): Promise<void> {
  if (latest?.index === index) return;
  const own = { index };
  latest = own;
  try {
    await begin(index, () => latest === own);
  } finally {
    if (latest === own) latest = null;
  }
}

async function begin(index: number, isWanted: () => boolean): Promise<void> {
  const template = (await loadTemplates())[index];
  if (!template) return;
  const page = await withBusy('Preparing the template', () => buildReady(template), {
    after: PREPARING_SHOWN_MS,
  });
  if (!isWanted() || !(await putInPlace(template, page))) return;
  uncoverPage();
  const frames = page.layers.filter(({ type }) => type === 'frame').map(({ id }) => id);
  // Meanwhile the design can be edited.
  void fillFramesWithPhotos(template, frames);
}
