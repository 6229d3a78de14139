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
}

function measure(pen: Surface, item: TextItem): Block {
  const { wmax, total, fs, cy } = layoutText(pen, WIDTH, HEIGHT, item, item.dur / 2);
  const isBox = item.style === 'box';
  const isLeft = item.align === 'left';
  return {
    item,
    width: (wmax + (isBox || isLeft ? 0.9 * fs : 0)) / WIDTH,
    height: (total + (isBox ? 0.45 * fs : 0)) / HEIGHT,
    y: cy / HEIGHT,
  };
}

/** The words in so many lines of much the same length; fewer where there aren't enough. */
function inLines(words: readonly string[], count: number): string {
  const fill = (longest: number) => {
    const lines: string[] = [];
    for (const word of words) {
      const last = lines.at(-1);
      if (last !== undefined && last.length + 1 + word.length <= longest)
        lines[lines.length - 1] = last + NO_BREAK + word;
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

function fitted(pen: Surface, text: TemplateText): TemplateText {
  const room = roomOf(text);
  if (!room || !text.text.trim()) return text;
  const given = asItem(text);
  const widest = text.align === 'left' ? 1 - MARGIN - LEFT - given.xf.x : 1 - 2 * MARGIN;
  if (isInside(measure(pen, given), widest, room)) return text;
  const words = text.text.split(/\s+/).filter(Boolean);
  const highest = room.bottom - room.top;
  let best: { block: Block; scale: number } | undefined;
  for (let count = 1; count <= Math.min(MOST_LINES, words.length); count++) {
    const block = measure(pen, { ...given, text: inLines(words, count) });
    const scale = Math.min(1, widest / block.width, highest / block.height);
    if (!best || scale > best.scale) best = { block, scale };
  }
  const { block, scale } = best!;
  const half = (block.height * scale) / 2;
  const middle = { top: room.top + half, middle: (room.top + room.bottom) / 2, bottom: room.bottom - half }[
    room.hold
  ];
  const { text: lines, xf } = block.item;
  return { ...text, text: lines, xf: { ...xf, scale, y: xf.y + middle - block.y } };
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
