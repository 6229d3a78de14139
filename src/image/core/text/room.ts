/**
 * Words that take the place of a template's, or that are written by themselves, keep clear of what stands below them, and
 * inside the button that they stand on: long ones get smaller for that, and short ones as large again as they were.
 */
import type { Box } from '../geometry';
import { IM } from '../state';
import type { DesignDocument, DesignLayer, LayerId, TextLayer } from '../types';
import { lettersBox } from './lines';
import { retype } from './retype';

type Setting = Pick<TextLayer, 'size' | 'ls'>;

export interface TextRoom {
  readonly usual: Setting;
  /** Letters get no smaller than this part of their usual size. */
  readonly least: number;
  /** For the letters of its lines. */
  readonly w: number;
  readonly h: number;
}

const holds = (outer: Box, { x, y, w, h }: Box) =>
  outer.x <= x && outer.y <= y && outer.x + outer.w >= x + w && outer.y + outer.h >= y + h;

/** Of the page's height, for the last line. */
const FOOT = 0.97;
/** Of a button's width. */
const INSIDE = 0.88;
const LEAST = 0.25;
/** Of the page's size: large letters may come down to this. */
const READABLE = 0.025;
/** The cosine of 15 degrees. Texts that are turned further have nothing below them. */
const NEARLY_LEVEL = 0.966;

/** As the text stands there before anything is changed. */
export function roomFor(text: TextLayer, { layers, w: pageWidth, h: pageHeight }: DesignDocument): TextRoom {
  const { x, y, w, h, rot = 0, size, ls } = text;
  const still = {
    usual: { size, ls },
    least: Math.min(LEAST, (READABLE * Math.sqrt(pageWidth * pageHeight)) / size),
  };
  const letters = { ...lettersBox(text), y, h };
  const button = layers.find(
    (other) => other.type === 'shape' && !other.hidden && other.h < 4 * h && holds(other, letters),
  );
  if (button) return { ...still, w: Math.min(w, Math.max(letters.w, INSIDE * button.w)), h };
  if (Math.cos((rot * Math.PI) / 180) < NEARLY_LEVEL)
    return { ...still, w: Number.POSITIVE_INFINITY, h: Number.POSITIVE_INFINITY };
  const isBelow = (other: DesignLayer) =>
    !other.hidden && other.y >= y + 0.8 * h && other.x < x + w && other.x + other.w > x;
  const end = Math.min(FOOT * pageHeight, ...layers.filter(isBelow).map((other) => other.y));
  return { ...still, w: Math.max(w, letters.w), h: Math.max(h, end - y) };
}

const STEP = 0.96;

export function writeWithin(text: TextLayer, words: string, { usual, least, w, h }: TextRoom): void {
  const { size, ls } = usual;
  for (let part = 1; part > least; part *= STEP) {
    text.size = part * size;
    if (ls) text.ls = part * ls;
    retype(text, words);
    if (text.curve || (text.h <= h && lettersBox(text).w <= w + 1)) return;
  }
}

/** The text that was typed last. */
let typed: { id: LayerId; size: number; usual: Setting; room: TextRoom | null } | null = null;

/** While somebody types. */
export function typeWords(text: TextLayer, words: string): void {
  const { doc } = IM;
  if (!doc) return;
  if (!text.fits) {
    retype(text, words);
    return;
  }
  // It may have been made larger or smaller as a whole since then.
  const known = typed?.id === text.id && typed.size === text.size ? typed : null;
  const room = known?.room ?? { ...roomFor(text, doc), ...(known && { usual: known.usual }) };
  writeWithin(text, words, room);
  typed = { id: text.id, size: text.size, usual: room.usual, room };
}

/** What is around the text may change before somebody types again. */
export function endTyping(): void {
  if (typed) typed = { ...typed, room: null };
}
