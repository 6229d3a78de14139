/** Finds what belongs together on a page: a label on its button, an icon beside its words, lines below each other. */
import { type Box, boundsOf, type DesignLayer, lettersBox, type TextLayer } from '../../../core';
import { around, bottom, isUpright, overlap, right, type Size, shareWithin } from './boxes';

/** Keeps its inner order: it only changes its size. */
export interface Block {
  readonly layers: readonly DesignLayer[];
  /** Around all that shows of it. */
  readonly ink: Box;
}

/** Blocks below each other, top first. */
export interface Stack {
  readonly blocks: readonly Block[];
  readonly ink: Box;
}

/** Its lines may break elsewhere. */
export function isFreeText(layer: DesignLayer): layer is TextLayer {
  return layer.type === 'text' && !layer.curve && !layer.bgc && !layer.warp && isUpright(layer);
}

/** What shows of a layer: texts have boxes that are wider than their lines. */
export function inkOf(layer: DesignLayer): Box {
  return isFreeText(layer) ? { y: layer.y, h: layer.h, ...lettersBox(layer) } : boundsOf([layer]);
}

/** Groups things that are linked with each other, directly or through others. */
function linked<T>(things: readonly T[], areLinked: (a: T, b: T) => boolean): T[][] {
  const groups: T[][] = [];
  for (const thing of things) {
    const own = groups.filter((group) => group.some((other) => areLinked(thing, other)));
    for (const group of own) groups.splice(groups.indexOf(group), 1);
    groups.push([...own.flat(), thing]);
  }
  return groups;
}

interface Inked {
  readonly layer: DesignLayer;
  readonly ink: Box;
}

/** A label on a button, a word in a circle. */
function holds(holder: Inked, held: Inked): boolean {
  return holder.layer.type !== 'text' && shareWithin(held.ink, holder.ink) > 0.85;
}

/** An icon on the line of its words. What runs off the page is an ornament of its edge. */
function isBeside(sign: Inked, words: Inked, page: Box): boolean {
  if (sign.layer.type === 'text' || words.layer.type !== 'text') return false;
  if (sign.ink.h > 3 * words.layer.size || shareWithin(sign.ink, page) < 0.9) return false;
  const gap = Math.max(sign.ink.x - right(words.ink), words.ink.x - right(sign.ink));
  const shared = overlap({ ...sign.ink, x: 0, w: 1 }, { ...words.ink, x: 0, w: 1 }).h;
  return gap > 0 && gap < sign.ink.w && shared > 0.6 * Math.min(sign.ink.h, words.ink.h);
}

/** Photos in a pile. What reaches over the page's edge only lies behind things. */
function isPile(a: Inked, b: Inked, page: Box): boolean {
  if ([a, b].some(({ layer, ink }) => layer.type === 'text' || shareWithin(ink, page) < 0.99)) return false;
  return Math.max(shareWithin(a.ink, b.ink), shareWithin(b.ink, a.ink)) > 0.03;
}

function belong(a: Inked, b: Inked, page: Box): boolean {
  const isOneGroup = Boolean(a.layer.group) && a.layer.group === b.layer.group;
  return (
    isOneGroup ||
    holds(a, b) ||
    holds(b, a) ||
    isBeside(a, b, page) ||
    isBeside(b, a, page) ||
    isPile(a, b, page)
  );
}

export const hasText = ({ layers }: Block) => layers.some(({ type }) => type === 'text');

export function blocksOf(layers: readonly DesignLayer[], page: Box): Block[] {
  const inked = layers.map((layer): Inked => ({ layer, ink: inkOf(layer) }));
  return linked(inked, (a, b) => belong(a, b, page)).map((parts) => ({
    // In the order of the page.
    layers: layers.filter((layer) => parts.some((part) => part.layer === layer)),
    ink: around(parts.map(({ ink }) => ink)),
  }));
}

/** As far apart as lines of one thought may be, as a share of the page. */
const NEAR = 0.1;
/** Signs and small pictures stand with their words; larger ones stand by themselves. */
const SMALL = 0.2;

/** One stands above the other. */
const areInLine = (a: Box, b: Box) => overlap({ ...a, y: 0, h: 1 }, { ...b, y: 0, h: 1 }).w > 0;

export function stacksOf(blocks: readonly Block[], page: Size): Stack[] {
  const near = NEAR * Math.sqrt(page.w * page.h);
  const stands = (block: Block) =>
    hasText(block) ||
    (block.ink.w * block.ink.h < SMALL * page.w * page.h &&
      shareWithin(block.ink, { x: 0, y: 0, ...page }) > 0.99);
  const follows = (a: Block, b: Block): boolean => {
    const areTexts = hasText(a) && hasText(b);
    const gap = Math.max(a.ink.y - bottom(b.ink), b.ink.y - bottom(a.ink));
    // A row of texts; what else lies beside or behind one stays by itself.
    if (gap < 0) return areTexts;
    return (hasText(a) || hasText(b)) && stands(a) && stands(b) && gap < near && areInLine(a.ink, b.ink);
  };
  return linked(blocks, follows).map((own) => ({
    blocks: own.toSorted((a, b) => a.ink.y - b.ink.y),
    ink: around(own.map(({ ink }) => ink)),
  }));
}
