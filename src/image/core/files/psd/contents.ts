/** What a Photoshop file holds, as a flat list from the bottom up. */
import type { AdjustmentLayer, Layer, LayerEffectsInfo, LayerTextData, Psd } from 'ag-psd';

/**
 * A layer without children, with what its groups do to it already worked in.
 */
export interface PsdLeaf {
  readonly name: string;
  /** Of its pixels; for adjustments the page. */
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
  /**
   * Multiplied through its groups: 0.5 in a group of 0.5 is 0.25.
   */
  readonly opacity: number;
  /**
   * Still the file's own name for it, not yet one of the canvas.
   */
  readonly blend: string | undefined;
  /**
   * Also true when a group around it, or the layer it is clipped to, is hidden.
   */
  readonly hidden: boolean;
  /** The number of its innermost group. */
  readonly group: number | null;
  readonly adjustment: AdjustmentLayer | undefined;
  readonly text: LayerTextData | undefined;
  readonly effects: LayerEffectsInfo | undefined;
  /** The file that a placed layer was made from, when it is in there. */
  readonly placed: { readonly name: string; readonly file: Blob | null } | undefined;
}

export interface PsdContents {
  readonly w: number;
  readonly h: number;
  /**
   * In the order of the sources that leavesOf returns; psdJobs.layer takes an index into this
   * list.
   */
  readonly leaves: readonly PsdLeaf[];
}

/**
 * Keeps the library's layer beside its leaf, because pixels and masks are read from it later.
 */
export interface PsdSource {
  readonly leaf: PsdLeaf;
  readonly layer: Layer;
  /** Its own mask and those of its groups. */
  readonly masked: readonly Layer[];
  /** It shows only where this other leaf has pixels. */
  readonly base: number | null;
}

const MOST_PLACED_BYTES = 60_000_000;

/**
 * What a group hands down to its children, gathered from all groups further out.
 */
interface Around {
  readonly opacity: number;
  readonly hidden: boolean;
  readonly group: number | null;
  readonly masked: readonly Layer[];
}

export const hasMask = ({ mask }: Layer) => Boolean(mask && !mask.disabled);

/**
 * Undefined when the layer isn't a placed one. A placed layer whose file is missing, empty or too
 * large still gets a name, with null for the file.
 */
function placedOf({ placedLayer }: Layer, { linkedFiles }: Psd): PsdLeaf['placed'] {
  if (!placedLayer) return undefined;
  const linked = linkedFiles?.find(({ id }) => id === placedLayer.id);
  const data = linked?.data;
  const isKept = data && data.length > 0 && data.length < MOST_PLACED_BYTES;
  return {
    name: linked?.name || 'Smart object',
    file: isKept ? new Blob([data as Uint8Array<ArrayBuffer>]) : null,
  };
}

/**
 * Walks the tree depth first and flattens it. Groups get no entry of their own; they live on in
 * their children's opacity, hidden, masked and group.
 */
export function leavesOf(psd: Psd): PsdSource[] {
  const sources: PsdSource[] = [];
  let groups = 0;
  const add = (layers: readonly Layer[], around: Around) => {
    // Starts anew in each list, so a layer in a group is never clipped to one outside it.
    let base: number | null = null;
    for (const layer of layers) {
      const masked = hasMask(layer) ? [...around.masked, layer] : around.masked;
      const below = layer.clipping && base !== null ? sources[base]!.leaf : null;
      const hidden = around.hidden || Boolean(layer.hidden) || Boolean(below?.hidden);
      const opacity = around.opacity * (layer.opacity ?? 1);
      if (layer.children) {
        // The number is taken before the children are walked, so an outer group has a lower one
        // than the groups inside it.
        add(layer.children, { opacity, hidden, masked, group: groups++ });
        continue;
      }
      const { left = 0, top = 0, right = 0, bottom = 0, adjustment } = layer;
      // An adjustment has no pixels to give it a box, so it gets the page. For others, crossed
      // edges give a size of 0 instead of a negative one.
      const box = adjustment
        ? { x: 0, y: 0, w: psd.width, h: psd.height }
        : { x: left, y: top, w: Math.max(0, right - left), h: Math.max(0, bottom - top) };
      const leaf: PsdLeaf = {
        name: layer.name ?? '',
        ...box,
        opacity,
        blend: layer.blendMode,
        hidden,
        group: around.group,
        adjustment,
        text: layer.text,
        effects: layer.effects,
        placed: placedOf(layer, psd),
      };
      sources.push({ leaf, layer, masked, base: layer.clipping ? base : null });
      // Clipped layers and adjustments leave the base as it is, so several clipped layers in a row
      // share the one below them.
      if (!layer.clipping && !adjustment) base = sources.length - 1;
    }
  };
  add(psd.children ?? [], { opacity: 1, hidden: false, group: null, masked: [] });
  return sources;
}
