/** Texts of a short that are too long for their part of the frame: in as many lines as let their letters be largest. */
import {
  layoutText,
  normItem,
  prepareRender,
  type Surface,
  type TextItem,
  type VideoDocument,
} from '../../video/core';
import type { TemplateText } from '../templates/record';
import { roomOf, type TextRoom } from './texts';

const WIDTH = 1080;
const HEIGHT = 1920;
/** Parts of the width that stay free beside a text, and where texts on the left begin. */
const MARGIN = 0.04;
const LEFT = 0.06;
const MOST_LINES = 6;
/** Letters are whole pixels high, so lines are never quite as high as they were meant to be. */
const ROUNDING = 0.002;
/** Keeps words on a line. */
const NO_BREAK = '\u00a0';

const asItem = (text: TemplateText): TextItem =>
  normItem<'text'>({ ...structuredClone(text), id: 0, lane: 0 }, 'text');

interface Block {
  item: TextItem;
  /** In parts of the frame, the box included. */
  width: number;
  height: number;
  /** Its centre. */
  y: number;
  lines: readonly string[];
  /** Beside the letters, in parts of the width. */
  edge: number;
}

function measure(pen: Surface, item: TextItem): Block {
  const { wmax, total, fs, cy, lines } = layoutText(pen, WIDTH, HEIGHT, item, item.dur / 2);
  const isBox = item.style === 'box';
  const isLeft = item.align === 'left';
  return {
    item,
    width: (wmax + (isBox || isLeft ? 0.9 * fs : 0)) / WIDTH,
    height: (total + (isBox ? 0.45 * fs : 0)) / HEIGHT,
    y: cy / HEIGHT,
    lines,
    edge: (0.45 * fs) / WIDTH,
  };
}

/** The words in so many lines of much the same length; fewer where there aren't enough. */
function inLines(words: readonly string[], count: number, space = NO_BREAK): string {
  const fill = (longest: number) => {
    const lines: string[] = [];
    for (const word of words) {
      const last = lines.at(-1);
      if (last !== undefined && last.length + 1 + word.length <= longest)
        lines[lines.length - 1] = last + space + word;
      else lines.push(word);
    }
    return lines;
  };
  let longest = Math.max(...words.map((word) => word.length));
  while (fill(longest).length > count) longest++;
  return fill(longest).join('\n');
}

function isInside({ width, height, y }: Block, widest: number, { top, bottom }: TextRoom): boolean {
  return width <= widest && y - height / 2 > top - ROUNDING && y + height / 2 < bottom + ROUNDING;
}

/** A last line that is much shorter looks like a slip. */
const SHORT_LINE = 0.6;

function balanced(text: TemplateText, words: readonly string[], { lines }: Block): TemplateText {
  const longest = Math.max(...lines.map((line) => line.length));
  if (lines.length < 2 || lines.at(-1)!.length > SHORT_LINE * longest) return text;
  return { ...text, text: inLines(words, lines.length, ' ') };
}

function fitted(pen: Surface, text: TemplateText): TemplateText {
  const room = roomOf(text);
  if (!room || !text.text.trim()) return text;
  const given = asItem(text);
  const widest = text.align === 'left' ? 1 - MARGIN - LEFT - given.xf.x : 1 - 2 * MARGIN;
  const words = text.text.split(/\s+/).filter(Boolean);
  const block = measure(pen, given);
  if (isInside(block, widest, room)) return balanced(text, words, block);
  const highest = room.bottom - room.top;
  let best: (Block & { scale: number }) | undefined;
  for (let count = 1; count <= Math.min(MOST_LINES, words.length); count++) {
    const tried = measure(pen, { ...given, text: inLines(words, count) });
    const scale = Math.min(1, widest / tried.width, highest / tried.height);
    if (!best || scale > best.scale) best = { ...tried, scale };
  }
  const { item, height, y, scale, edge } = best!;
  const half = (height * scale) / 2;
  const middle = { top: room.top + half, middle: (room.top + room.bottom) / 2, bottom: room.bottom - half }[
    room.hold
  ];
  // What stands on the left begins where it would begin in full size.
  const x = item.xf.x + (text.align === 'left' ? edge * (1 - scale) : 0);
  return { ...text, text: item.text, xf: { ...item.xf, scale, x, y: item.xf.y + middle - y } };
}

/** As far as the fonts have arrived. */
export function fitShort(texts: readonly TemplateText[]): TemplateText[] {
  const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
  return texts.map((text) => fitted(pen, text));
}

/** The texts as a project of their own: for a preview, and to load their fonts by. */
export function textsAlone(document: VideoDocument, texts: readonly TemplateText[]): VideoDocument {
  // Each on a lane of its own, in the order in which they are drawn.
  const items = texts.map((text, lane) => ({ ...asItem(text), id: lane + 1, lane }));
  return { ...document, aspect: '9:16', texts: items };
}

export const loadShortFonts = (document: VideoDocument): Promise<void> | undefined => prepareRender(document);
