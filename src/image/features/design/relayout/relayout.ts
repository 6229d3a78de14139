/** Lays a design out again for a page of another shape. */
import { type DesignDocument, type DesignLayer, imSyncPage } from '../../../core';
import { isArea, placeArea } from './areas';
import { type Block, blocksOf, type Stack, stacksOf } from './blocks';
import { type Box, fitFactor, type Ground, ground, type Size, shareWithin } from './boxes';
import { columnsFor } from './columns';
import { crowds, placeStack, reachesOut, staysWhole } from './place';

/** Sizes that are tried, largest first, each as a share of the one before. */
const STEP = 0.95;
/** Columns must make things so much larger to be worth another order. */
const WORTH = 1.2;

interface Area {
  readonly was: Box;
  readonly layer: DesignLayer;
}

interface Placed {
  readonly stack: Stack;
  readonly ground: Ground;
}

/** The smallest area that holds all of a stack and lies below it. */
function groundOf(stack: Stack, areas: readonly Area[], layers: readonly DesignLayer[], page: Ground): Ground {
  const own = stack.blocks.flatMap((block) => block.layers);
  const lowest = Math.min(...own.map((layer) => layers.indexOf(layer)));
  const holders = areas.filter(
    ({ was, layer }) => layers.indexOf(layer) < lowest && shareWithin(stack.ink, was) > 0.98,
  );
  const nearest = holders.toSorted((a, b) => a.was.w * a.was.h - b.was.w * b.was.h)[0];
  if (!nearest) return page;
  const { x, y, w, h } = nearest.layer;
  return ground(nearest.was, { x, y, w, h });
}

const copyOf = (stack: Stack): Stack => ({
  ...stack,
  blocks: stack.blocks.map((block): Block => ({ ...block, layers: structuredClone(block.layers) })),
});

interface Attempt {
  readonly layers: readonly DesignLayer[];
  readonly factor: number;
  /** By how many pixels things stand in each other's way. */
  readonly trouble: number;
}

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
    const others = [...areas.map((area) => ({ was: area.was, now: area.layer })), ...parts.slice(0, i)];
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

/** Changes the layers, which are copies already. */
export function relayLayers(layers: readonly DesignLayer[], from: Size, to: Size): void {
  const page = ground({ x: 0, y: 0, ...from }, { x: 0, y: 0, ...to });
  const areas = layers
    .filter((layer) => isArea(layer, from))
    .map((layer): Area => {
      const was = { x: layer.x, y: layer.y, w: layer.w, h: layer.h };
      placeArea(layer, page);
      return { was, layer };
    });
  const blocks = blocksOf(layers.filter((layer) => !areas.some((area) => area.layer === layer)));
  const stacks = stacksOf(blocks, from);
  const below = stacks.map((stack) => ({ stack, ground: groundOf(stack, areas, layers, page) }));
  let best = fitted(below, areas, page);

  const columns = columnsFor(blocks, areas, page);
  if (columns) {
    const beside = columns.flatMap((column) =>
      stacksOf(column.blocks, from).map((stack) => ({ stack, ground: column.ground })),
    );
    const other = fitted(beside, areas, page);
    if (other.trouble <= best.trouble && other.factor > WORTH * best.factor) best = other;
  }
  for (const copy of best.layers) Object.assign(layers.find(({ id }) => id === copy.id)!, copy);
}

/** A copy of the design for that page size. */
export function imRelayout(doc: DesignDocument, w: number, h: number): DesignDocument {
  const copy = structuredClone(doc);
  imSyncPage(copy);
  for (const { layers } of copy.pages ?? []) relayLayers(layers, doc, { w, h });
  return Object.assign(copy, { w, h });
}
