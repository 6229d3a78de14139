/**
 * A picture and words that stood above each other stand side by side on a page that has become wide, and the other way
 * round on one that has become tall.
 */
import { around, type Box, bottom, type Ground, ground, right, shareWithin } from './boxes';

export interface Piece {
  readonly ink: Box;
  readonly isPicture: boolean;
}

/** Where the things on either side go. */
export interface Split<P extends Piece> {
  groundOf(piece: P): Ground;
}

/** From here on a page counts as wide or tall, and as another kind of page than before. */
const WIDE = 1.4;
const TALL = 1.05;
const CHANGED = 1.5;
/** On wider and taller pages both parts stay near the middle, as a share of the other side. */
const WIDEST = 2.6;
/** Words alone stay closer together. */
const TALLEST = { words: 1.35, picture: 1.6 };
/** Smaller ones stay with their words, as a share of the page's side. */
const LEAST_PICTURE = 0.15;
/** Of the new page, for the picture. */
const LEAST_SHARE = 0.4;
const MOST_SHARE = 0.55;
/** Lines of one list are about as high as each other. */
const ALIKE = 0.9;
/** Words may reach a little into the picture, as a share of it. */
const SLIP = 0.12;

const aspect = ({ w, h }: Box) => w / h;

/** Along the side on which the parts stood one after the other. */
interface Span {
  readonly from: number;
  readonly to: number;
}

const lengthOf = ({ from, to }: Span) => to - from;

/**
 * None where nothing divides the page. Only a picture leaves its place above or below for one beside the words: those
 * alone are read from top to bottom, unless they may stand in two columns.
 */
export function splitFor<P extends Piece>(
  pieces: readonly P[],
  { before, after }: Ground,
  { inColumns = false } = {},
): Split<P> | null {
  const change = aspect(after) / aspect(before);
  const toWide = aspect(after) > WIDE && change > CHANGED;
  const toTall = aspect(after) < TALL && change < 1 / CHANGED;
  if (!toWide && (inColumns || !toTall)) return null;
  if (pieces.some(({ ink }) => shareWithin(ink, before) < 0.97)) return null;

  const spanOf = (box: Box): Span =>
    toWide ? { from: box.y, to: bottom(box) } : { from: box.x, to: right(box) };
  const page = spanOf(before);
  const spanOfAll = (some: readonly P[]) => spanOf(around(some.map(({ ink }) => ink)));
  const areAlike = ({ ink: { h: one } }: P, { ink: { h: other } }: P) =>
    Math.min(one, other) >= ALIKE * Math.max(one, other);
  const inOrder = pieces.toSorted((a, b) => spanOf(a.ink).from - spanOf(b.ink).from);
  const cuts = inOrder.slice(1).flatMap((_, i) => {
    const [first, second] = [inOrder.slice(0, i + 1), inOrder.slice(i + 1)];
    const [one, other] = [spanOfAll(first), spanOfAll(second)];
    const pictures = [first, second].filter((side) => side.length === 1 && side[0]!.isPicture);
    const size = Math.max(0, ...pictures.map(([piece]) => lengthOf(spanOf(piece!.ink))));
    const isPicture = size >= LEAST_PICTURE * lengthOf(page);
    const isClear = one.to - SLIP * size <= other.from;
    // It gets a column of its own: no longer than all that follows, and no line of the same list.
    const isHeading = lengthOf(one) <= lengthOf(other) && !areAlike(first.at(-1)!, second[0]!);
    if (!isClear || !(isPicture || toTall || (inColumns && isHeading))) return [];
    const gap = other.from - one.to;
    // Of two columns, the longer one says how large their letters can be.
    const worth = inColumns ? gap - Math.max(lengthOf(one), lengthOf(other)) : gap;
    return { first, one, other, size, worth };
  });
  const [cut] = cuts.toSorted((a, b) => b.size - a.size || b.worth - a.worth);
  if (!cut) return null;
  const { first, one, other, size } = cut;

  /** Each side stands in the middle of its part; what reaches the page's edges still does. */
  const band = ({ from, to }: Span): Box => {
    const margin = Math.max(0, Math.min(from - page.from, page.to - to));
    const [start, length] = [from - margin, to - from + 2 * margin];
    return toWide ? { ...before, y: start, h: length } : { ...before, x: start, w: length };
  };
  const large = Math.min(MOST_SHARE, Math.max(LEAST_SHARE, size / lengthOf(page)));
  const isFirst = first.length === 1 && first[0]!.isPicture;
  const share = size === 0 ? 0.5 : isFirst ? large : 1 - large;
  const reachesEdge = one.from <= page.from || other.to >= page.to;
  const w = toWide && !reachesEdge ? Math.min(after.w, WIDEST * after.h) : after.w;
  const tallest = size > 0 ? TALLEST.picture : TALLEST.words;
  const h = toTall && !reachesEdge ? Math.min(after.h, tallest * after.w) : after.h;
  const whole = { x: after.x + (after.w - w) / 2, y: after.y + (after.h - h) / 2, w, h };
  const part = (from: number, portion: number): Box =>
    toWide
      ? { ...whole, x: whole.x + from * w, w: portion * w }
      : { ...whole, y: whole.y + from * whole.h, h: portion * whole.h };
  const isCentred = toTall && !reachesEdge;
  const grounds = [
    { ...ground(band(one), part(0, share)), isCentred },
    { ...ground(band(other), part(share, 1 - share)), isCentred },
  ] as const;
  return { groundOf: (piece) => grounds[first.includes(piece) ? 0 : 1] };
}
