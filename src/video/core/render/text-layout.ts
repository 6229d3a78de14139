/** Where texts and shapes stand in the frame. */
import { upperCase, wrapLines } from '../../../shell';
import { vOutSize } from '../frame-size';
import type { Surface } from '../operations';
import { textFontStack } from '../tables';
import { xfAt } from '../time';
import type { TextItem, TextSize, TextTransform, VideoDocument } from '../types';
import { VX } from '../vx';

/** Where a text or shape stands in a frame of this size, in pixels. */
export interface TextLayout {
  /** Font size. */
  fs: number;
  lines: string[];
  /** Height of a line, of the whole block, and width of the widest line. */
  lh: number;
  total: number;
  wmax: number;
  /** The block's centre. */
  cx: number;
  cy: number;
  xf: TextTransform;
  shape?: boolean;
}

/** Font sizes as parts of the frame's shorter side. */
export const TEXT_SIZES: Readonly<Record<TextSize, number>> = { s: 0.045, m: 0.065, l: 0.09, xl: 0.13 };

export const LETTER_ANIMS: ReadonlySet<string> = new Set(['rise', 'wave', 'letters']);

const STRONG_WORDS = new Set(
  'love hate amazing incredible crazy insane wow omg never always best worst secret free money huge epic perfect biggest first last only must stop now'.split(
    ' ',
  ),
);

/** A word that matters in a caption: a number, or one that people stress in English. */
export const KEYWORD_PATTERN = {
  test(word: string, language = ''): boolean {
    const bare = word.replace(/^[^\p{L}\p{M}\p{N}]+|[^\p{L}\p{M}\p{N}]+$/gu, '').toLowerCase();
    return /^\d[\d.,%$€£k]*$/.test(bare) || (['en', ''].includes(language) && STRONG_WORDS.has(bare));
  },
};

const FULL_SIZE = '1080';

/**
 * The frame in which texts are laid out, whatever size the picture has. Fonts have other shapes and widths at other
 * sizes, so lines would break elsewhere in the preview than in the file.
 */
export function textFrame(
  width: number,
  height: number,
  { aspect }: VideoDocument = VX,
): [width: number, height: number] {
  const [w, h] = vOutSize(FULL_SIZE, aspect);
  // Sizes in whole pixels are never quite of the project's shape.
  if (Math.abs((width * h) / (height * w) - 1) < 0.01) return [w, h];
  const factor = Math.min(w, h) / Math.min(width, height);
  return [width * factor, height * factor];
}

interface Wrapped {
  lines: string[];
  /** Of the widest line. */
  width: number;
}

/** Measuring is what makes hundreds of captions slow, and they hardly change from frame to frame. */
const MOST_KEPT = 2000;
const wrapped = new Map<string, Wrapped>();

/** Widths change when a font has arrived. */
export function forgetTextWidths(): void {
  wrapped.clear();
}

export function fontOf(item: TextItem, size: number): string {
  return `${item.weight ?? (item.font === 'sans' ? 600 : 700)} ${size}px ${textFontStack(item.font)}`;
}

function wrap(surface: Surface, text: string, width: number): Wrapped {
  const key = `${surface.font}\n${Math.round(width)}\n${text}`;
  let known = wrapped.get(key);
  if (!known) {
    if (wrapped.size >= MOST_KEPT) wrapped.clear();
    const lines = wrapLines(surface, text, width);
    known = { lines, width: Math.max(1, ...lines.map((line) => surface.measureText(line).width)) };
    wrapped.set(key, known);
  }
  return known;
}

/** So many captions tell the language of them all. */
const ENOUGH = 100;

/** A text as it is shown. Captions are a few words each, so all that were spoken in one language tell which it is. */
export function shownText({ text, upper, cap, lang2 }: TextItem, { texts }: VideoDocument = VX): string {
  if (!upper) return text;
  if (!cap) return upperCase(text);
  const others = texts.filter((other) => other.cap && other.lang2 === lang2).slice(0, ENOUGH);
  return upperCase(
    text,
    others.map((other) => other.text),
  );
}

export function layoutText(
  surface: Surface,
  width: number,
  height: number,
  item: TextItem,
  local: number,
  project: VideoDocument = VX,
): TextLayout {
  const xf = xfAt(item, local);
  const upright = height > width;
  const short = Math.min(width, height);
  const fs = Math.round(short * (TEXT_SIZES[item.size] ?? TEXT_SIZES.m) * (upright ? 1.15 : 1.35));
  if (item.shape) {
    const unit = short * 0.22;
    const middle = { top: 0.2, middle: 0.5, bottom: 0.8 }[item.pos] ?? 0.5;
    const total = unit * (item.sh ?? 1);
    return {
      fs,
      lines: [],
      lh: total,
      total,
      wmax: unit * (item.sw ?? 1.6),
      cx: width / 2 + xf.x * width,
      cy: middle * height + xf.y * height,
      xf,
      shape: true,
    };
  }
  surface.font = fontOf(item, fs);
  const left = item.align === 'left';
  const { lines, width: wmax } = wrap(surface, shownText(item, project), (left ? 0.6 : 0.84) * width);
  const lh = 1.18 * fs;
  const total = lines.length * lh;
  const middle =
    item.pos === 'top'
      ? 0.1 * height + total / 2
      : item.pos === 'bottom'
        ? (upright ? 0.78 : 0.88) * height - total / 2
        : height / 2;
  const across = left ? 0.06 * width + ((wmax + 0.9 * fs) / 2) * xf.scale : width / 2;
  return { fs, lines, lh, total, wmax, cx: across + xf.x * width, cy: middle + xf.y * height, xf };
}
