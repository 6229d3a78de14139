/** Where the lines of a text break, and how high they make it. */
import { textDirection, textRuns, upperCase } from '../../../shell';
import type { TextLayer } from '../types';
import { fontCss, lineHeight } from './font-css';
import { isFontMissing, keptHeight } from './missing-fonts';

/** A line may be this much too long: widths are never quite exact. */
export const WRAP_ROOM = 0.5;

type Measuring = Pick<CanvasRenderingContext2D, 'measureText'>;

/** The letters as they are shown. */
export function shownText({ text, upper }: Pick<TextLayer, 'text' | 'upper'>): string {
  return upper ? upperCase(text) : text;
}

/** Its first letter says which way a text runs, and so at which end of a line its full stop stands. */
export function directionOf({ text }: Pick<TextLayer, 'text'>): 'ltr' | 'rtl' {
  return textDirection(text);
}

export function setFont(context: CanvasRenderingContext2D, layer: TextLayer) {
  context.font = fontCss(layer);
  context.direction = directionOf(layer);
  context.letterSpacing = `${layer.ls ?? 0}px`;
}

/** The lines as they are drawn. Words are never broken: one that is wider than the box stands out of it. */
export function wrapTextLines(context: Measuring, layer: TextLayer): string[] {
  const room = layer.w - 2 * (layer.pad ?? 0) + WRAP_ROOM;
  return shownText(layer)
    .split(/\r\n|[\r\n]/)
    .flatMap((paragraph) => {
      const lines: string[] = [];
      let line = '';
      for (const run of textRuns(paragraph)) {
        const isWord = run.trim() !== '';
        if (line && isWord && context.measureText(line + run).width > room) {
          lines.push(line.trimEnd());
          line = run;
        } else {
          line += run;
        }
      }
      return [...lines, line];
    });
}

let measuring: CanvasRenderingContext2D | undefined;

/** For measuring alone. */
export function measuringContext(): CanvasRenderingContext2D {
  measuring ??= document.createElement('canvas').getContext('2d')!;
  return measuring;
}

/** Gives a text the height of its lines, and answers them. */
export function imLayoutText(layer: TextLayer): string[] {
  const context = measuringContext();
  setFont(context, layer);
  const lines = wrapTextLines(context, layer);
  const h = Math.ceil(lines.length * layer.size * lineHeight(layer) + 2 * (layer.pad ?? 0));
  layer.h = isFontMissing(layer.font) ? keptHeight(layer, h) : h;
  if (layer.curve) {
    const { w, h } = arcBox(layer, context.measureText(oneLine(layer)).width);
    layer.h = h;
    const wider = Math.max(0, w - layer.w);
    layer.w += wider;
    layer.x -= wider / 2;
  }
  return lines;
}

/** How much wider than the box the longest of its lines is. */
function tooWide(layer: TextLayer, lines: readonly string[]): number {
  const widest = Math.max(...lines.map((line) => measuringContext().measureText(line).width));
  return Math.max(0, widest - layer.w);
}

/** How far letters stand out of the box: long words, outlines, and the ends of a curve. */
export function textOverhang(layer: TextLayer): number {
  const context = measuringContext();
  setFont(context, layer);
  return tooWide(layer, wrapTextLines(context, layer)) + layer.size + (layer.stroke?.w ?? 0);
}

/** How far the letters' baseline lies below the middle of their line, where a canvas puts it; and the font's reach. */
function baselineOf(layer: TextLayer): { shift: number; above: number; below: number } {
  const context = measuringContext();
  setFont(context, layer);
  context.textBaseline = 'middle';
  const { fontBoundingBoxAscent: aboveMiddle } = context.measureText('x');
  context.textBaseline = 'alphabetic';
  const { fontBoundingBoxAscent: above, fontBoundingBoxDescent: below } = context.measureText('x');
  return { shift: above - aboveMiddle, above, below };
}

/** How much lower a canvas puts letters into the middle of their line than a page does, in page pixels. */
export function baselineShift(layer: TextLayer): number {
  const { shift, above, below } = baselineOf(layer);
  return shift - (above - below) / 2;
}

/** How far a page lets letters stand out of the box, at its sides and above and below it; and whether lines wrap. */
export function roomForLetters(layer: TextLayer): { sides: number; ends: number; wraps: boolean } {
  const { above, below } = baselineOf(layer);
  const outline = layer.stroke?.w ?? 0;
  const lines = wrapTextLines(measuringContext(), layer);
  return {
    sides: tooWide(layer, lines) + outline,
    ends: Math.max(0, above + below - layer.size * lineHeight(layer)) + outline,
    wraps: lines.length > layer.text.split('\n').length,
  };
}

/** The part of a straight text's box that its lines take; the longest word may stand out of it. */
export function lettersBox(layer: TextLayer): { x: number; w: number } {
  const context = measuringContext();
  setFont(context, layer);
  const { x, w, pad = 0, align = 'center' } = layer;
  const widest = Math.max(
    ...wrapTextLines(context, layer).map((line) => context.measureText(line).width - (layer.ls ?? 0)),
  );
  const left = { left: pad, center: (w - widest) / 2, right: w - pad - widest }[align];
  return { x: x + left, w: widest };
}

/** A line as it stands in its layer's box, around whose middle `x` and `y` are measured. */
export interface PlacedLine {
  readonly text: string;
  /** Of its left end, middle or right end, as the text is aligned. */
  readonly x: number;
  /** Of its baseline. */
  readonly y: number;
}

/** For straight texts in files that other programs draw. */
export function placedLines(layer: TextLayer): PlacedLine[] {
  const { w, h, size, pad = 0, align = 'center' } = layer;
  const { shift } = baselineOf(layer);
  const height = size * lineHeight(layer);
  const x = { left: -w / 2 + pad, center: 0, right: w / 2 - pad }[align];
  return wrapTextLines(measuringContext(), layer).map((text, i) => ({
    text,
    x,
    y: -h / 2 + pad + height * (i + 0.5) + shift,
  }));
}

/** The middle of all that is drawn of a straight text, from the middle of its box. */
export function middleOfLetters(layer: TextLayer): { x: number; y: number } {
  const context = measuringContext();
  const lines = placedLines(layer);
  context.textAlign = layer.align ?? 'center';
  const edges = lines.flatMap(({ text, x, y }) => {
    if (!text.trim()) return [];
    const letters = context.measureText(text);
    return {
      left: x - letters.actualBoundingBoxLeft,
      right: x + letters.actualBoundingBoxRight,
      top: y - letters.actualBoundingBoxAscent,
      bottom: y + letters.actualBoundingBoxDescent,
    };
  });
  context.textAlign = 'start';
  if (edges.length === 0) return { x: 0, y: 0 };
  const between = (least: number[], most: number[]) => (Math.min(...least) + Math.max(...most)) / 2;
  return {
    x: between(
      edges.map(({ left }) => left),
      edges.map(({ right }) => right),
    ),
    y: between(
      edges.map(({ top }) => top),
      edges.map(({ bottom }) => bottom),
    ),
  };
}

/** Curved text has one line only. */
export function oneLine(layer: Pick<TextLayer, 'text' | 'upper'>): string {
  return shownText(layer).replace(/\s*[\r\n]+\s*/g, ' ');
}

/** The part of a circle that a curved text of that length stands on. */
export function arcOf(length: number, curve: number): { angle: number; radius: number } {
  const angle = Math.max(0.05, (Math.abs(curve) / 100) * Math.PI * 1.9);
  return { angle, radius: length / angle };
}

function arcBox({ size, curve = 0 }: TextLayer, length: number): { w: number; h: number } {
  const { angle, radius } = arcOf(length, curve);
  const across = angle < Math.PI ? 2 * radius * Math.sin(angle / 2) : 2 * radius;
  return {
    w: Math.ceil(across + size),
    h: Math.ceil(radius * (1 - Math.cos(Math.min(Math.PI, angle / 2))) + size * 1.4),
  };
}
