/** On a page that has become wide, a picture stands beside the words that it stood above or below. */
import { type Block, hasText } from './blocks';
import { around, type Box, bottom, type Ground, ground, type Size, shareWithin } from './boxes';

export interface Column {
  readonly blocks: readonly Block[];
  readonly ground: Ground;
}

/** Wider pages have both columns near their middle, as a share of the height. */
const WIDEST = 2.6;
const PICTURE_SHARE = 0.42;

const aspect = ({ w, h }: Size) => w / h;

/** None unless all words stand on one side of the picture, and nothing else fills a part of the page. */
export function columnsFor(
  blocks: readonly Block[],
  areas: readonly { readonly was: Box }[],
  { before, after }: Ground,
): readonly Column[] | null {
  if (aspect(after) < 1.4 || aspect(after) < 1.5 * aspect(before)) return null;
  if (areas.some(({ was }) => shareWithin(before, was) < 0.8)) return null;
  const [picture] = blocks
    .filter((block) => !hasText(block))
    .toSorted((a, b) => b.ink.w * b.ink.h - a.ink.w * a.ink.h);
  const words = blocks.filter((block) => block !== picture);
  if (!picture || picture.ink.h < 0.15 * before.h || words.length === 0) return null;
  if ([picture, ...words].some(({ ink }) => shareWithin(ink, before) < 0.98)) return null;

  const rest = around(words.map(({ ink }) => ink));
  const isFirst = bottom(picture.ink) <= rest.y;
  if (!isFirst && bottom(rest) > picture.ink.y) return null;
  const w = Math.min(after.w, WIDEST * after.h);
  const x = after.x + (after.w - w) / 2;
  const split = w * (isFirst ? PICTURE_SHARE : 1 - PICTURE_SHARE);
  /** Each stands in the middle of its column. */
  const column = (own: readonly Block[], ink: Box, from: number, width: number): Column => {
    const margin = Math.min(ink.y - before.y, bottom(before) - bottom(ink));
    const band = { ...before, y: ink.y - margin, h: ink.h + 2 * margin };
    return { blocks: own, ground: ground(band, { ...after, x: x + from, w: width }) };
  };
  return isFirst
    ? [column([picture], picture.ink, 0, split), column(words, rest, split, w - split)]
    : [column(words, rest, 0, split), column([picture], picture.ink, split, w - split)];
}
