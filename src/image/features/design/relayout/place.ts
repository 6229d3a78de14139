/** Gives stacks their place on a page of another shape, as large as there is room for. */
import { type Box, imLayoutText, noteHeight, scaleLengths, type TextLayer, typeOf } from '../../../core';
import { evenLines } from '../../../templates';
import { type Block, inkOf, isFreeText, type Stack } from './blocks';
import { around, bottom, fitFactor, type Ground, overlap, right, type Size, shareWithin } from './boxes';

/** Text takes no more of the width. */
const WIDEST = 0.92;

type Align = 'left' | 'center' | 'right';

function scaleText(text: TextLayer, factor: number, { after, across }: Ground): void {
  const { align = 'center' } = text;
  noteHeight(text);
  const [x, end, middle] = [across(text.x), across(right(text)), across(text.x + text.w / 2)];
  scaleLengths(text, factor);
  const most = WIDEST * after.w;
  const wanted = Math.max(end - x, text.w * factor);
  const w = Math.min(wanted, align === 'left' ? Math.min(most, right(after) - x) : most);
  text.w = w;
  text.x = { left: x, center: middle - w / 2, right: end - w }[align];
  typeOf(text)?.layOut?.(text);
  evenLines(text, imLayoutText(text));
}

/** To which edge a block keeps: the one that most others of its stack share, else the nearer one. */
function alignOf({ ink }: Block, { blocks }: Stack, { before }: Ground): Align {
  const slip = 0.02 * before.w;
  const sharing = (edge: (box: Box) => number) =>
    blocks.filter((other) => Math.abs(edge(other.ink) - edge(ink)) < slip).length;
  const shared = {
    center: sharing((box) => box.x + box.w / 2),
    left: sharing((box) => box.x),
    right: sharing(right),
  };
  const most = Math.max(...Object.values(shared));
  if (most > 1) return (['center', 'left', 'right'] as const).find((edge) => shared[edge] === most)!;
  const [left, rest] = [ink.x - before.x, right(before) - right(ink)];
  if (Math.abs(left - rest) < 2 * slip || Math.min(left, rest) > 0.25 * before.w) return 'center';
  return left < rest ? 'left' : 'right';
}

/** Letters don't grow quite evenly, so a line that just had room may need a little more. */
function scaleLines(text: TextLayer, factor: number): void {
  const lines = imLayoutText(text).length;
  text.w *= factor;
  scaleLengths(text, factor);
  for (let more = 0; imLayoutText(text).length > lines && more < 5; more++) {
    text.x -= 0.01 * text.w;
    text.w *= 1.02;
  }
}

function scaleBlock(block: Block, stack: Stack, factor: number, page: Ground): void {
  const { ink, layers } = block;
  const { before, after } = page;
  const w = ink.w * factor;
  const left = ink.x - before.x;
  const rest = right(before) - right(ink);
  const x = {
    left: left < 0 ? after.x + left * factor : page.across(ink.x),
    center: page.across(ink.x + ink.w / 2) - w / 2,
    right: (rest < 0 ? right(after) - rest * factor : page.across(right(ink))) - w,
  }[alignOf(block, stack, page)];
  for (const layer of layers) {
    layer.x = x + (layer.x - ink.x) * factor;
    layer.y = ink.y + (layer.y - ink.y) * factor;
    if (layer.type === 'text') scaleLines(layer, factor);
    else {
      layer.w *= factor;
      layer.h *= factor;
      scaleLengths(layer, factor);
    }
  }
}

/** Places a copy of the stack, and answers the boxes around its blocks. */
export function placeStack(stack: Stack, factor: number, page: Ground): Box[] {
  const { before, after } = page;
  const placed: { was: Box; now: Box }[] = [];
  for (const block of stack.blocks) {
    const [only] = block.layers;
    const was = block.ink;
    if (block.layers.length === 1 && isFreeText(only!)) scaleText(only, factor, page);
    else scaleBlock(block, stack, factor, page);
    const now = around(block.layers.map(inkOf));
    // As far below what stood above it as before.
    const above = placed.filter((other) => bottom(other.was) <= was.y + 0.3 * was.h);
    const last = above.toSorted((a, b) => bottom(b.was) - bottom(a.was))[0];
    const y = last
      ? bottom(last.now) + (was.y - bottom(last.was)) * factor
      : after.y + (was.y - stack.ink.y) * factor;
    for (const layer of block.layers) layer.y += y - now.y;
    placed.push({ was, now: { ...now, y } });
  }
  const now = around(placed.map((one) => one.now));
  const [top, rest] = [stack.ink.y - before.y, bottom(before) - bottom(stack.ink)];
  const free = after.h - now.h;
  let y = after.y + (top + rest > 0 ? (free * top) / (top + rest) : free / 2);
  if (top < 0) y = after.y + top * factor;
  else if (rest < 0) y = after.y + free - rest * factor;
  const down = y - now.y;
  const across = page.isCentred ? after.x + (after.w - now.w) / 2 - now.x : 0;
  for (const layer of stack.blocks.flatMap(({ layers }) => layers)) {
    layer.x += across;
    layer.y += down;
  }
  return placed.map((one) => ({ ...one.now, x: one.now.x + across, y: one.now.y + down }));
}

/** Margins and gaps that are left free wherever there were any, as shares of the shorter side. */
const LEAST_MARGIN = 0.09;
const LEAST_GAP = 0.05;

/** How far something reaches out of what held it, in shares of its own size. */
export function reachesOut(was: Box, now: Box, { before, after }: Ground): number {
  if (shareWithin(was, before) < 0.98) return 0;
  const margin = LEAST_MARGIN * Math.min(after.w, after.h);
  const gaps = (box: Box, holder: Box) => [
    box.x - holder.x,
    box.y - holder.y,
    right(holder) - right(box),
    bottom(holder) - bottom(box),
  ];
  const old = gaps(was, before);
  const scale = fitFactor(before, after);
  return gaps(now, after).reduce(
    (sum, gap, i) => sum + Math.max(0, Math.min(margin, Math.max(0, old[i]! * scale)) - gap - 1),
    0,
  );
}

/** The space between two boxes, across or down; none when they meet. */
const between = (a: Box, b: Box): number =>
  Math.max(0, a.x - right(b), b.x - right(a), a.y - bottom(b), b.y - bottom(a));

/** How much two things lack of the space that was between them, or how much more they cover each other than before. */
export function crowds(was: readonly [Box, Box], now: readonly [Box, Box], { before, after }: Ground): number {
  const gap = between(...was);
  const factor = fitFactor(before, after);
  const depth = ({ w, h }: Size) => Math.min(w, h);
  const covered = depth(overlap(...now));
  if (gap === 0) {
    const share = depth(overlap(...was)) / Math.min(depth(was[0]), depth(was[1]));
    const usual = share * Math.min(depth(now[0]), depth(now[1]));
    // What lies well within the other is meant to.
    return share > 0.5 ? 0 : Math.max(0, covered - 1.2 * usual - 1);
  }
  const least = Math.min(gap * factor, LEAST_GAP * Math.min(after.w, after.h));
  return Math.max(0, 0.9 * least - between(...now)) + covered;
}

const linesOf = (text: TextLayer) => Math.round(text.h / (text.size * (text.lh || 1.2)));

/** Longer lines may break. */
const SHORT_LINE = 24;

/** A heading that stood on one line stays there. Answers how large those are that don't. */
export function staysWhole(was: Stack, now: Stack): number {
  const texts = ({ blocks }: Stack) => blocks.flatMap(({ layers }) => layers.filter(isFreeText));
  const after = texts(now);
  return texts(was).reduce((sum, text, i) => {
    const other = after[i]!;
    return sum + (text.text.length <= SHORT_LINE && linesOf(text) === 1 && linesOf(other) > 1 ? other.size : 0);
  }, 0);
}
