/** Photoshop and SVG files of the page that is edited. */
import { later } from '../../../shell';
import { makeFile } from '../export/make-file';
import { endOpenDesignGestures } from '../history/undo';
import { IM } from '../state';
import type { DesignExportFormat } from '../tables/files';
import type { DesignDocument } from '../types';
import { needsLargeFormat } from './psd/large-format';

/**
 * A missing page list counts as one page, so the addition appears only from two pages on.
 */
const ofPage = (doc: DesignDocument) => ((doc.pages?.length ?? 1) > 1 ? ', this page' : '');
/**
 * The import stands inside a function, so loading this module does not by itself load the SVG
 * writer; make awaits it first.
 */
const svg = later(() => import('./svg/save'));
const psd = later(() => import('./psd/save'));

const SVG: DesignExportFormat = {
  id: 'svg',
  order: 500,
  title: 'Making the SVG',
  failed: () => "Couldn't make the SVG.",
  label: (doc) => `SVG (scalable${ofPage(doc)})`,
  fields: [],
  info: () => 'Text and simple shapes stay sharp at any size. Photos are embedded',
  make: async (doc, name, _, tools) => ({
    name: `${name}.svg`,
    blob: await (await svg()).svgOf(doc, tools),
  }),
};

const PSD: DesignExportFormat = {
  id: 'psd',
  order: 600,
  title: 'Making the Photoshop file',
  failed: () => "Couldn't make the Photoshop file.",
  label: (doc) => `PSD for Photoshop (layers${ofPage(doc)})`,
  fields: [],
  info: () => 'Every layer becomes its own Photoshop layer. Text and shapes become pixel layers',
  // psdJobs.write asks needsLargeFormat too, for its psb option. Both answers have to agree, or
  // the extension would not fit the contents.
  make: async (doc, name, _, tools) => ({
    name: `${name}.${needsLargeFormat(doc) ? 'psb' : 'psd'}`,
    blob: await (await psd()).psdOf(doc, tools),
  }),
};

export const LAYERED_FORMATS = [SVG, PSD];

async function save(format: DesignExportFormat, doc: DesignDocument | null): Promise<void> {
  endOpenDesignGestures();
  if (!doc) return;
  // Just the current page is taken, or the first when none is set. Only a background of exactly
  // null makes the file transparent; an undefined one does not.
  const choices = { pages: [doc.cur ?? 0], scale: 1, quality: 1, transparent: doc.bg === null };
  await makeFile(doc, format, choices);
}

/**
 * The default is looked up at each call, so it is the design open at that moment. An explicit null
 * is not replaced, and save then ends without a file.
 */
export const imSavePsd = (doc = IM.doc) => save(PSD, doc);
export const imSaveSvg = (doc = IM.doc) => save(SVG, doc);
