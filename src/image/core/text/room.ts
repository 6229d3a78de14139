/**
 * Words that take the place of a template's, or that are written by themselves, keep clear of what stands below them, and
 * inside the button that they stand on: long ones get smaller for that, and short ones as large again as they were.
 */
import { layerById } from '../document';
import type { Box } from '../geometry';
import { IM } from '../state';
import type { DesignDocument, DesignLayer, LayerId, TextLayer } from '../types';
import { lettersBox } from './lines';
import { retype } from './retype';

type Setting = Pick<TextLayer, 'size' | 'ls' | 'h'>;

export interface TextRoom {
  /** As the text was before anybody typed. */
  readonly usual: Setting;
  /** Letters get no smaller than this part of their usual size. */
  readonly least: number;
  /** For the letters of its lines. */
  readonly w: number;
  readonly h: number;
  /** On a button: where the text begins, and the height of its middle. */
  readonly onButton?: { readonly x: number; readonly middle: number };
  /** Smaller words that belong to it, as those below a dish do: they make way before it is as small as they are. */
  readonly note?: {
    readonly id: LayerId;
    readonly gap: number;
    readonly least: number;
    /** For the lines of the text when the note has moved down as far as it can. */
    readonly h: number;
  };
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

/** Of the size of smaller words below. */
const LARGER = 1.15;

/** The words right below a text, when nothing else is beside them. */
function noteBelow(
  text: TextLayer,
  usual: Setting,
  below: readonly DesignLayer[],
  foot: number,
): TextRoom['note'] {
  const [note, next] = [...below].sort((a, b) => a.y - b.y);
  if (note?.type !== 'text' || note.rot || LARGER * note.size > usual.size) return undefined;
  const gap = note.y - text.y - Math.max(text.h, usual.h);
  const end = Math.min(foot, next?.y ?? foot);
  if (gap > usual.size || end < note.y + note.h) return undefined;
  const h = end - text.y - gap - note.h - note.size;
  return { id: note.id, gap, least: (LARGER * note.size) / usual.size, h };
}

/** As the text stands there before anything is changed. */
export function roomFor(
  text: TextLayer,
  { layers, w: pageWidth, h: pageHeight }: DesignDocument,
  usual: Setting = { size: text.size, ls: text.ls, h: text.h },
): TextRoom {
  const { x, y, w, h, rot = 0 } = text;
  const still = {
    usual,
    least: Math.min(LEAST, (READABLE * Math.sqrt(pageWidth * pageHeight)) / usual.size),
  };
  const letters = { ...lettersBox(text), y, h };
  const button = layers.find(
    (other) => other.type === 'shape' && !other.hidden && other.h < 4 * h && holds(other, letters),
  );
  if (button) {
    const inside = Math.min(w, Math.max(letters.w, INSIDE * button.w));
    return { ...still, w: inside, h: Math.max(h, usual.h), onButton: { x, middle: y + h / 2 } };
  }
  if (Math.cos((rot * Math.PI) / 180) < NEARLY_LEVEL)
    return { ...still, w: Number.POSITIVE_INFINITY, h: Number.POSITIVE_INFINITY };
  const below = layers.filter(
    (other) => !other.hidden && other.y >= y + 0.8 * h && other.x < x + w && other.x + other.w > x,
  );
  const foot = FOOT * pageHeight;
  const end = Math.min(foot, ...below.map((other) => other.y));
  const note = rot ? undefined : noteBelow(text, usual, below, foot);
  return { ...still, w: Math.max(w, letters.w), h: Math.max(h, end - y), note };
}

const STEP = 0.96;

export function writeWithin(text: TextLayer, words: string, room: TextRoom): void {
  const { usual, w, note, onButton } = room;
  /** As large as it can be for that height. False: it is as small as it may be, and still too long. */
  const fits = (h: number, least: number) => {
    for (let part = 1; part > least; part *= STEP) {
      text.size = part * usual.size;
      if (usual.ls) text.ls = part * usual.ls;
      retype(text, words);
      if (text.curve || (text.h <= h && lettersBox(text).w <= w + 1)) return true;
    }
    return false;
  };
  if (!fits(room.h, Math.max(room.least, note?.least ?? 0)) && note) fits(Math.max(room.h, note.h), room.least);
  if (onButton) Object.assign(text, { x: onButton.x, y: onButton.middle - text.h / 2 });
  const below = note && layerById(note.id);
  if (below) below.y = text.y + Math.max(text.h, usual.h) + note.gap;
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
  const room = known?.room ?? roomFor(text, doc, known?.usual);
  writeWithin(text, words, room);
  typed = { id: text.id, size: text.size, usual: room.usual, room };
}

/** What is around the text may change before somebody types again. */
export function endTyping(): void {
  if (typed) typed = { ...typed, room: null };
}
