/** Lays a design out again for a page of another shape. */
import { centreOf, type DesignDocument, type DesignLayer, imSyncPage, scaleLengths } from '../../../core';
import { coversPage, isArea, placeArea } from './areas';
import { type Block, blocksOf, hasText, type Stack, stacksOf } from './blocks';
import { type Box, fitFactor, type Ground, ground, type Size, shareWithin } from './boxes';
import { crowds, placeStack, reachesOut, staysWhole } from './place';
import { type Piece, splitFor } from './split';

/** Sizes that are tried, largest first, each as a share of the one before. */
const STEP = 0.95;
/** Another order must make things so much better: less where a picture goes beside its words than for two columns. */
const WORTH = { picture: 1.05, columns: 1.2 };
/** Bars and lines are narrower, as a share of the page. */
const THIN = 0.08;

interface Area extends Piece {
  readonly layer: DesignLayer;
}

type Part = Area | (Block & Piece);

interface Placed {
  readonly stack: Stack;
  readonly ground: Ground;
}

interface Attempt {
  readonly layers: readonly DesignLayer[];
  readonly factor: number;
  /** By how many pixels things stand in each other's way. */
  readonly trouble: number;
}

const copyOf = (stack: Stack): Stack => ({
  ...stack,
  blocks: stack.blocks.map((block): Block => ({ ...block, layers: structuredClone(block.layers) })),
});

function attempt(placed: readonly Placed[], areas: readonly Area[], page: Ground, factor: number): Attempt {
  const copies = placed.map(({ stack }) => copyOf(stack));
  let trouble = 0;
  const parts = placed.flatMap(({ stack, ground: own }, i) => {
    const copy = copies[i]!;
    const boxes = placeStack(copy, factor, own);
    trouble += staysWhole(stack, copy);
    return stack.blocks.map(({ ink }, k) => ({ was: ink, now: boxes[k]!, own }));
  });
  for (const [i, { was, now, own }] of parts.entries()) {
    trouble += reachesOut(was, now, own);
    // An area may itself reach over the edge.
    if (shareWithin(own.after, page.after) < 1) trouble += reachesOut(was, now, page);
    const others = [...areas.map(({ ink, layer }) => ({ was: ink, now: layer })), ...parts.slice(0, i)];
    for (const other of others) trouble += crowds([was, other.was], [now, other.now], page);
  }
  return { layers: copies.flatMap(({ blocks }) => blocks.flatMap((block) => block.layers)), factor, trouble };
}

/** As large as there is room for, and no larger than the page has grown. */
function fitted(placed: readonly Placed[], areas: readonly Area[], page: Ground): Attempt {
  const { before, after } = page;
  const least = 0.6 * fitFactor(before, after);
  let factor = Math.sqrt((after.w / before.w) * (after.h / before.h));
  let best = attempt(placed, areas, page, factor);
  while (best.trouble > 0 && factor > least) {
    factor *= STEP;
    const next = attempt(placed, areas, page, factor);
    if (next.trouble < best.trouble) best = next;
  }
  return best;
}

/** How much of its proportions an area keeps, 0 to 1. */
function likeness({ ink, layer }: Area): number {
  const change = (ink.w * layer.h) / (ink.h * layer.w);
  return Math.min(change, 1 / change);
}

function groundIn({ ink, layer: { x, y, w, h } }: Area): Ground {
  return ground(ink, { x, y, w, h });
}

/** The layers in their new places, and how good that is. */
function arrange(
  layers: readonly DesignLayer[],
  parts: readonly Part[],
  page: Ground,
  groundFor: (part: Part) => Ground,
) {
  const order = new Map(layers.map(({ id }, i) => [id, i]));
  const areas = parts.flatMap((part): Area[] => {
    if (!('layer' in part)) return [];
    const layer = structuredClone(part.layer);
    placeArea(layer, groundFor(part));
    return [{ ...part, layer }];
  });

  /** The smallest area that holds all of a block and lies below it. */
  const holderOf = ({ ink, layers: own }: Block): Area | undefined => {
    const lowest = Math.min(...own.map(({ id }) => order.get(id)!));
    return areas
      .filter((area) => order.get(area.layer.id)! < lowest && shareWithin(ink, area.ink) > 0.98)
      .filter((area) => !coversPage(area.ink, page.before))
      .toSorted((a, b) => a.ink.w * a.ink.h - b.ink.w * b.ink.h)[0];
  };
  const inAreas = new Map<Ground | Area, { ground: Ground; blocks: Block[] }>();
  for (const part of parts) {
    if ('layer' in part) continue;
    const holder = holderOf(part);
    const key = holder ?? groundFor(part);
    const known = inAreas.get(key);
    if (known) known.blocks.push(part);
    else inAreas.set(key, { ground: holder ? groundIn(holder) : groundFor(part), blocks: [part] });
  }
  const placed = [...inAreas.values()].flatMap(({ ground: own, blocks }) =>
    stacksOf(blocks, page.before).map((stack): Placed => ({ stack, ground: own })),
  );
  const best = fitted(placed, areas, page);
  const worst = Math.min(1, ...areas.filter(({ isPicture }) => isPicture).map(likeness));
  return {
    layers: [...areas.map(({ layer }) => layer), ...best.layers],
    trouble: best.trouble,
    worth: (placed.length > 0 ? best.factor : 1) * Math.sqrt(worst),
  };
}

/** Dots that lie on the page itself, not on a card: nothing makes room for them. */
function isPattern(layer: DesignLayer, layers: readonly DesignLayer[], page: Size): boolean {
  if (layer.type !== 'shape' || layer.kind !== 'dots' || layer.group) return false;
  const holds = (other: DesignLayer) => shareWithin(layer, other) > 0.98 && !coversPage(other, page);
  return !isArea(layer, page, layers) && !layers.some((other) => other !== layer && holds(other));
}

function placePattern(pattern: DesignLayer, { before, after, across, down }: Ground): void {
  const [x, y] = centreOf(pattern);
  const factor = fitFactor(before, after);
  const [w, h] = [pattern.w * factor, pattern.h * factor];
  scaleLengths(pattern, factor);
  Object.assign(pattern, { x: across(x) - w / 2, y: down(y) - h / 2, w, h });
}

/** Changes the layers, which are copies already. */
export function relayLayers(all: readonly DesignLayer[], from: Size, to: Size): void {
  const page = ground({ x: 0, y: 0, ...from }, { x: 0, y: 0, ...to });
  const patterns = all.filter((layer) => isPattern(layer, all, from));
  const layers = all.filter((layer) => !patterns.includes(layer));
  const large = layers.filter((layer) => isArea(layer, from, layers));
  const blocks = blocksOf(
    layers.filter((layer) => !large.includes(layer)),
    page.before,
  );
  const words = blocks.filter(hasText);
  const isBar = ({ w, h }: Box) => Math.min(w / from.w, h / from.h) < THIN;
  const areas = large.map((layer): Area => {
    const ink: Box = { x: layer.x, y: layer.y, w: layer.w, h: layer.h };
    const hasWords = words.some((block) => shareWithin(block.ink, ink) > 0.85);
    const isPicture = !hasWords && !isBar(ink) && !coversPage(ink, from);
    return { layer, ink, isPicture };
  });
  const parts: Part[] = [...areas, ...blocks.map((block) => ({ ...block, isPicture: !hasText(block) }))];
  let best = arrange(layers, parts, page, () => page);

  // Backgrounds stay what they are, and so do bars along the edges.
  const movable = parts.filter(
    (part) => !('layer' in part) || !(coversPage(part.ink, from) || isBar(part.ink)),
  );
  /** A logo on a photo goes where the photo goes, and so does what was cut out of it. */
  const carrierOf = (part: Part): Part =>
    areas.find((area) => area.isPicture && shareWithin(part.ink, area.ink) > 0.85) ?? part;
  const alone = movable.filter((part) => carrierOf(part) === part);
  for (const inColumns of [false, true]) {
    const split = splitFor(alone, page, { inColumns });
    if (!split) continue;
    const other = arrange(layers, parts, page, (part) => {
      const carrier = carrierOf(part);
      return alone.includes(carrier) ? split.groundOf(carrier) : page;
    });
    const worth = inColumns ? WORTH.columns : WORTH.picture;
    if (other.trouble <= best.trouble + 1 && other.worth > worth * best.worth) best = other;
  }
  for (const copy of best.layers) Object.assign(layers.find(({ id }) => id === copy.id)!, copy);
  for (const pattern of patterns) placePattern(pattern, page);
}

/** A copy of the design for that page size. */
export function imRelayout(doc: DesignDocument, w: number, h: number): DesignDocument {
  const copy = structuredClone(doc);
  imSyncPage(copy);
  for (const { layers } of copy.pages ?? []) relayLayers(layers, doc, { w, h });
  return Object.assign(copy, { w, h });
}
