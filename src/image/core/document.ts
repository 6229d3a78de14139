/** Designs, their layers, and what a new layer gets by default. */
import { newId } from './ids';
import { IM } from './state';
import { layerTypes } from './tables/layer-types';
import type { DesignDocument, DesignLayer, Drawable, GradientFill, LayerId, NewLayer } from './types';

export function newDesignDocument(
  w: number,
  h: number,
  name?: string,
  bg: GradientFill | null = '#ffffff',
): DesignDocument {
  return { name: name || 'Untitled design', w: Math.round(w), h: Math.round(h), bg, layers: [], v: 1 };
}

/** Puts a layer on top of the page that is edited. Takes no undo step. */
export function addLayer<L extends NewLayer>(
  layer: L,
  select = true,
): Extract<DesignLayer, { type: L['type'] }> {
  const added = layer as unknown as DesignLayer;
  added.id ??= newId('l');
  added.opacity ??= 1;
  added.blend ||= 'source-over';
  added.rot ??= 0;
  added.name ||= layerTypes.find(added.type)?.name ?? '';
  IM.doc?.layers.push(added);
  if (select) IM.sel = [added.id];
  return added as Extract<DesignLayer, { type: L['type'] }>;
}

export function layerById(id: LayerId | null | undefined): DesignLayer | undefined {
  return id ? IM.doc?.layers.find((layer) => layer.id === id) : undefined;
}

/** For work that takes a while: finds the layer again, unless it or its design has gone by then. */
export function followLayer({ id }: Pick<DesignLayer, 'id'>): () => DesignLayer | undefined {
  const { pid } = IM;
  return () => (IM.pid === pid ? layerById(id) : undefined);
}

/** For work on what the page shows: tells whether the same page is still being edited, in the same size. */
export function followPage(): () => boolean {
  const shown = () => {
    const { cur = 0, pages, w, h } = IM.doc ?? {};
    // Others may put pages before it, where several edit the design.
    return [IM.pid, pages?.[cur]?.id ?? cur, w, h].join();
  };
  const page = shown();
  return () => IM.doc !== null && shown() === page;
}

/** In the order in which they were selected. */
export function selectedLayers(): DesignLayer[] {
  return IM.sel.map(layerById).filter((layer) => layer !== undefined);
}

/** Where a box of that size lies in the middle of the page. */
export function centerBox(w: number, h: number, page: Pick<Drawable, 'w' | 'h'>): { x: number; y: number } {
  return { x: (page.w - w) / 2, y: (page.h - h) / 2 };
}

/** Every layer of every page: the open page as it stands, the others from their records. */
export function allLayers(doc: DesignDocument): DesignLayer[] {
  const others = (doc.pages ?? []).filter((_, i) => i !== (doc.cur ?? 0));
  return [...doc.layers, ...others.flatMap(({ layers }) => layers)];
}

let last: DesignDocument | null = null;

/**
 * The open design, also while `IM.doc` is null because somebody wants the next picture to begin one: until that has
 * happened, this one must not get lost.
 */
export function openDesign(): DesignDocument | null {
  if (IM.doc) last = IM.doc;
  else if (IM.pid === null) last = null;
  return last;
}

/** After a picture that was to begin a design couldn't be read. */
export function bringBackDesign(): void {
  IM.doc ??= openDesign();
}
