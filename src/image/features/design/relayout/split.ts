/**
 * A picture and words that stood above each other stand side by side on a page that has become wide, and the other way
 * round on one that has become tall.
 */
import { around, type Box, bottom, type Ground, ground, right, shareWithin } from './boxes';

export interface Piece {
  readonly ink: Box;
  readonly isPicture: boolean;
}

/** Where the picture goes, and where all others go. */
export interface Split<P extends Piece> {
  readonly picture: P;
  readonly forPicture: Ground;
  readonly forOthers: Ground;
}

/** From here on a page counts as wide or tall, and as another kind of page than before. */
const WIDE = 1.4;
const TALL = 1.05;
const CHANGED = 1.5;
/** On wider pages both parts stay near the middle, as a share of the height. */
const WIDEST = 2.6;
const LEAST_SHARE = 0.4;
const MOST_SHARE = 0.55;
/** Words may reach a little into the picture, as a share of it. */
const SLIP = 0.12;

const aspect = ({ w, h }: Box) => w / h;

/** Along the side on which the parts stood one after the other. */
interface Span {
  readonly from: number;
  readonly to: number;
}

/** None unless all others stand on one side of the picture. */
export function splitFor<P extends Piece>(pieces: readonly P[], { before, after }: Ground): Split<P> | null {
  const change = aspect(after) / aspect(before);
  const toWide = aspect(after) > WIDE && change > CHANGED;
  const toTall = aspect(after) < TALL && change < 1 / CHANGED;
  if (!toWide && !toTall) return null;

  const [picture] = pieces
    .filter(({ isPicture }) => isPicture)
    .toSorted((a, b) => b.ink.w * b.ink.h - a.ink.w * a.ink.h);
  const others = pieces.filter((piece) => piece !== picture);
  if (!picture || others.length === 0) return null;
  if (pieces.some(({ ink }) => shareWithin(ink, before) < 0.97)) return null;

  const spanOf = (box: Box): Span =>
    toWide ? { from: box.y, to: bottom(box) } : { from: box.x, to: right(box) };
  const page = spanOf(before);
  const seen = spanOf(picture.ink);
  const rest = spanOf(around(others.map(({ ink }) => ink)));
  const length = seen.to - seen.from;
  if (length < 0.15 * (page.to - page.from)) return null;
  const isFirst = seen.to - SLIP * length <= rest.from;
  if (!isFirst && rest.to - SLIP * length > seen.from) return null;

  /** Each stands in the middle of its part; a picture that reaches the page's edges still does. */
  const band = ({ from, to }: Span): Box => {
    const margin = Math.max(0, Math.min(from - page.from, page.to - to));
    const [start, size] = [from - margin, to - from + 2 * margin];
    return toWide ? { ...before, y: start, h: size } : { ...before, x: start, w: size };
  };
  const share = Math.min(MOST_SHARE, Math.max(LEAST_SHARE, length / (page.to - page.from)));
  const reachesEdge = seen.from <= page.from || seen.to >= page.to;
  const w = toWide && !reachesEdge ? Math.min(after.w, WIDEST * after.h) : after.w;
  const whole = { ...after, x: after.x + (after.w - w) / 2, w };
  const part = (from: number, size: number): Box =>
    toWide
      ? { ...whole, x: whole.x + from * w, w: size * w }
      : { ...whole, y: whole.y + from * whole.h, h: size * whole.h };
  return {
    picture,
    forPicture: ground(band(seen), part(isFirst ? 0 : 1 - share, share)),
    forOthers: ground(band(rest), part(isFirst ? share : 0, 1 - share)),
  };
}
