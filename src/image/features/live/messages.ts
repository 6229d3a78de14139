/** Designs as they travel between people, and how those that arrive are put into the open one. */
import * as v from 'valibot';
import {
  type DesignDocument,
  type DesignLayer,
  type DesignPage,
  IM,
  nameOfText,
  readDesign,
  readLayers,
  refreshSelectionOutline,
  type SharedDesign,
  sameValue,
  settleBitmaps,
  sharedPart,
  typeOf,
} from '../../core';

/** The fields in which somebody's edit took the place of another one, unseen. */
export const Clashes = v.fallback(v.array(v.string()), []);

/** With the first page as the one that is edited, as everybody takes it who opens it anew. */
export function documentOf(design: SharedDesign): DesignDocument {
  const { layers, bg } = design.pages[0]!;
  return { ...design, pages: [...design.pages], cur: 0, layers, bg } as DesignDocument;
}

type Raw = Readonly<Record<string, unknown>>;

/** A design from outside. Layers that are known already aren't checked again. Fails for what is no design. */
export function readShared(raw: unknown, known: SharedDesign): SharedDesign {
  const { pages = [], ...fields } = raw as Raw;
  const old = new Map(known.pages.flatMap(({ layers }) => layers.map((layer) => [layer.id, layer])));
  const list = (pages as Raw[]).map((page) => ({ ...page, layers: [] }));
  const doc = readDesign({ ...fields, layers: [], pages: list });
  const read = (layers: unknown) =>
    (Array.isArray(layers) ? (layers as DesignLayer[]) : []).flatMap((layer) => {
      const same = old.get(layer?.id);
      return same && sameValue(same, layer) ? [same] : readLayers([layer]);
    });
  if (!doc.pages) throw new Error('A shared design has pages.');
  for (const [i, page] of doc.pages.entries()) page.layers = read((pages as Raw[])[i]!['layers']);
  return sharedPart({ ...doc, ...pick(doc.pages[0]!), cur: 0 }, known);
}

const pick = ({ layers, bg }: DesignPage) => ({ layers, bg });

/** Gives a record the fields of another one. Whoever holds on to it goes on with the same record. */
function become(record: object, fields: object, own: readonly string[] = []): void {
  const target = record as Record<string, unknown>;
  for (const key of Object.keys(target)) if (!(key in fields) && !own.includes(key)) delete target[key];
  Object.assign(target, structuredClone(fields));
}

const OWN_FIELDS = ['pages', 'cur', 'layers', 'bg', 'room', 'smartOf'];

/** Takes over a text that several people have written: it has other lines than each of them had. */
function becomeMixed(own: DesignLayer, layer: DesignLayer): void {
  const isNamedByWords = 'text' in own && own.name === nameOfText(own.text);
  become(own, layer);
  if (isNamedByWords && 'text' in own) own.name = nameOfText(own.text);
  typeOf(own)?.layOut?.(own);
}

/**
 * The open design becomes that one. The person stays on the page that is looked at, if there still is one. `mixed` are
 * the texts in which several people's edits have come together here.
 */
export function showShared(
  doc: DesignDocument,
  { pages, ...fields }: SharedDesign,
  mixed: ReadonlySet<string> = new Set(),
): void {
  const shown = doc.pages?.[doc.cur ?? 0]?.id;
  const isResized = doc.w !== fields.w || doc.h !== fields.h;
  const layers = (doc.pages ?? []).flatMap((page, i) => (i === doc.cur ? doc.layers : page.layers));
  const here = new Map(layers.map((layer) => [layer.id, layer]));
  const taken = (layer: DesignLayer): DesignLayer => {
    const own = here.get(layer.id);
    if (!own) return structuredClone(layer);
    if (mixed.has(layer.id)) becomeMixed(own, layer);
    else if (!sameValue(own, layer)) become(own, layer);
    return own;
  };
  become(doc, fields, OWN_FIELDS);
  doc.pages = pages.map(({ layers: all, ...page }) => ({ ...structuredClone(page), layers: all.map(taken) }));
  const found = pages.findIndex(({ id }) => id === shown);
  doc.cur = found >= 0 ? found : Math.min(doc.cur ?? 0, pages.length - 1);
  Object.assign(doc, pick(doc.pages[doc.cur]!));
  IM.sel = IM.sel.filter((id) => doc.layers.some((layer) => layer.id === id));
  settleBitmaps();
  if (!IM.selMask || (found >= 0 && !isResized)) return;
  // It belongs to a page that isn't there any more.
  IM.selMask = null;
  refreshSelectionOutline();
}
