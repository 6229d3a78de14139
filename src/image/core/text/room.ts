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
function noteBelow(text: TextLayer, below: readonly DesignLayer[], foot: number): TextRoom['note'] {
  const [note, next] = [...below].sort((a, b) => a.y - b.y);
  if (note?.type !== 'text' || note.rot || LARGER * note.size > text.size) return undefined;
  const gap = note.y - text.y - text.h;
  const end = Math.min(foot, next?.y ?? foot);
  if (gap > text.size || end < note.y + note.h) return undefined;
  const h = end - text.y - gap - note.h - note.size;
  return { id: note.id, gap, least: (LARGER * note.size) / text.size, h };
}

/** As the text stands there before anything is changed. */
function roomFor(text: TextLayer, { layers, w: pageWidth, h: pageHeight }: DesignDocument): TextRoom {
  const { x, y, w, h, size, ls, rot = 0 } = text;
  const still = {
    usual: { size, ls, h },
    least: Math.min(LEAST, (READABLE * Math.sqrt(pageWidth * pageHeight)) / size),
  };
  const letters = { ...lettersBox(text), y, h };
  const button = layers.find(
    (other) => other.type === 'shape' && !other.hidden && other.h < 4 * h && holds(other, letters),
  );
  if (button) {
    const inside = Math.min(w, Math.max(letters.w, INSIDE * button.w));
    return { ...still, w: inside, h, onButton: { x, middle: y + h / 2 } };
  }
  if (Math.cos((rot * Math.PI) / 180) < NEARLY_LEVEL)
    return { ...still, w: Number.POSITIVE_INFINITY, h: Number.POSITIVE_INFINITY };
  const below = layers.filter(
    (other) => !other.hidden && other.y >= y + 0.8 * h && other.x < x + w && other.x + other.w > x,
  );
  const foot = FOOT * pageHeight;
  const end = Math.min(foot, ...below.map((other) => other.y));
  const note = rot ? undefined : noteBelow(text, below, foot);
  return { ...still, w: Math.max(w, letters.w), h: Math.max(h, end - y), note };
}

const STEP = 0.96;

function writeWithin(text: TextLayer, words: string, room: TextRoom): void {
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

/** How a text and the note below it stand. */
interface Standing extends Pick<TextLayer, 'text' | 'size' | 'ls' | 'x' | 'y'> {
  readonly noteY: number;
}

interface Typed {
  /** Before anybody typed. */
  readonly first: Standing;
  /** As typing has left it. */
  last: Standing;
  /** While somebody types. */
  room: TextRoom | null;
  readonly note: LayerId | undefined;
}

const typed = new Map<LayerId, Typed>();

function standing({ text, size, ls, x, y }: TextLayer, note: LayerId | undefined): Standing {
  return { text, size, ls, x, y, noteY: layerById(note)?.y ?? 0 };
}

/** As it was before anybody typed, but for how far it has been moved since. */
function bringBack(layer: TextLayer, { first, last, note: id }: Typed): void {
  const note = layerById(id);
  const isBelow = note && Math.abs(note.y - layer.y - (last.noteY - last.y)) < 1;
  if (isBelow) note.y += first.noteY - last.noteY;
  const [x, y] = [layer.x + first.x - last.x, layer.y + first.y - last.y];
  Object.assign(layer, { size: first.size, ...(first.ls !== undefined && { ls: first.ls }) });
  retype(layer, first.text);
  Object.assign(layer, { x, y });
}

/** Writes other words, as large as there is room for where the first ones stood. */
export function writeAnew(layer: TextLayer, words: string, doc: DesignDocument): void {
  const before = typed.get(layer.id);
  // Somebody may have chosen another size since then, or undone what was typed.
  const isAsLeft = (['text', 'size', 'ls'] as const).every((key) => before?.last[key] === layer[key]);
  const known = isAsLeft ? before : undefined;
  if (known && !known.room) bringBack(layer, known);
  const room = known?.room ?? roomFor(layer, doc);
  const note = room.note?.id;
  const first = known?.room ? known.first : standing(layer, note);
  writeWithin(layer, words, room);
  typed.set(layer.id, { first, last: standing(layer, note), room, note });
}

/** While somebody types. */
export function typeWords(text: TextLayer, words: string): void {
  const { doc } = IM;
  if (!doc) return;
  if (text.fits) writeAnew(text, words, doc);
  else retype(text, words);
}

/** What is around the texts may change before somebody types again. */
export function endTyping(): void {
  for (const one of typed.values()) one.room = null;
}
