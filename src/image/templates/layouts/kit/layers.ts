/** Makes layers in page pixels. They get their ids and names once they are put into a design. */
import {
  type Box,
  type DesignPalette,
  type GradientFill,
  lineHeight,
  type NewLayer,
  type Shadow,
} from '../../../core';
import { accentFill, inkOn } from './colours';
import { type Line, measuredLines, widest } from './measure';

export type Text = NewLayer<'text'>;
export type Shape = NewLayer<'shape'>;
export type Frame = NewLayer<'frame'>;
export type Icon = NewLayer<'icon'>;
export type Made = Text | Shape | Frame | Icon;

export type TextSpec = Partial<Omit<Text, 'type' | 'text' | 'h'>> & Pick<Text, 'size' | 'w'>;

const linesOf = (layer: Text): Line[] => measuredLines(layer).flat();

export function textLayer(text: string, spec: TextSpec): Text {
  const layer: Text = {
    ...{ type: 'text', text, align: 'center', lh: 1.12, ls: 0, upper: false, italic: false },
    ...{ x: 0, y: 0, h: 0, rot: 0 },
    ...spec,
  };
  layer.h = Math.ceil(linesOf(layer).length * layer.size * lineHeight(layer));
  return layer;
}

function narrow(layer: Text, w: number): void {
  layer.x += (layer.w - w) * { left: 0, center: 0.5, right: 1 }[layer.align ?? 'center'];
  layer.w = w;
}

/** Longer ones are read, not looked at. */
const MOST_EVEN_LINES = 6;

/** Lines of much the same length, so that no word stands alone on the last one. */
export function evenLines(layer: Text, lines: readonly unknown[]): void {
  if (lines.length < 2 || lines.length > MOST_EVEN_LINES) return;
  let [tooNarrow, enough] = [layer.w / 2, layer.w];
  while (enough - tooNarrow > layer.size / 8) {
    const w = (tooNarrow + enough) / 2;
    const fits = linesOf({ ...layer, w });
    if (fits.length > lines.length || widest(fits) > w) tooNarrow = w;
    else enough = w;
  }
  // A drawn letter may be a little wider than a measured one.
  narrow(layer, Math.min(layer.w, enough + layer.size / 20));
}

const SHRINK = 0.9;
const MOST_SHRINKS = 14;

const wordsIn = (lines: readonly Line[]) => lines.reduce((sum, { words }) => sum + words, 0);

const LONELY = 0.34;
const SEPARATOR = /^[·•|–—-]/;

/** With a word that stands alone, a line that begins with a dash, or more lines than so few words bear. */
function isChopped(layer: Text): boolean {
  return measuredLines(layer).some(
    (lines) =>
      lines.length > 1 &&
      (Math.min(lines[0]!.width, lines.at(-1)!.width) < LONELY * widest(lines) ||
        lines.some(({ first }) => SEPARATOR.test(first)) ||
        wordsIn(lines) < 2 * lines.length - 1),
  );
}

const BETWEEN_PARTS = /\s+[·•|]\s+/g;

/** "Friday, 8 pm · The Blue Door" in two lines breaks between its parts. */
function breakBetweenParts(text: string, mostLines: number): string {
  const perLine = Math.ceil(text.split(BETWEEN_PARTS).length / mostLines);
  let parts = 0;
  return text.replace(BETWEEN_PARTS, (dot) => {
    parts++;
    return parts % perLine === 0 ? '\n' : dot;
  });
}

/** So many steps smaller a text may get to read better. */
const STEPS_TO_MEND = 3;

/**
 * The text in no more than so many lines, and as large as it may be for that. If it would be smaller than the part `least`
 * of its size, it takes one line more.
 */
export function fitText(text: string, spec: TextSpec, mostLines: number, least = 0): Text {
  const most = Math.max(mostLines, text.split('\n').length);
  const made = (factor: number) =>
    textLayer(text, { ...spec, size: factor * spec.size, ls: factor * (spec.ls ?? 0) });
  let factor = 1;
  let layer = made(factor);
  let lines = linesOf(layer);
  const isTooWide = () => widest(lines) > layer.w;
  const scale = (by: number) => {
    factor *= by;
    layer = made(factor);
    lines = linesOf(layer);
  };
  for (let i = 0; i < MOST_SHRINKS && (lines.length > most || isTooWide()); i++) scale(SHRINK);
  // No other line break helps a word that is too long by itself.
  if (isTooWide()) scale((0.99 * layer.w) / widest(lines));
  if (factor < least && most < wordsIn(lines)) return fitText(text, spec, most + 1, least);
  const inParts = lines.length > 1 && !text.includes('\n') ? breakBetweenParts(text, lines.length) : text;
  if (inParts !== text) return fitText(inParts, spec, mostLines, least);
  evenLines(layer, lines);

  for (let i = 1; i <= STEPS_TO_MEND && isChopped(layer); i++) {
    const smaller = made(factor * SHRINK ** i);
    evenLines(smaller, linesOf(smaller));
    if (!isChopped(smaller)) return smaller;
  }
  return layer;
}

/** Where its letters are, which may be far from the sides of its box. */
export function inkBox(layer: Text): Box {
  const { x, y, w, h, align = 'center', ls = 0 } = layer;
  const ink = widest(linesOf(layer)) - ls;
  return { x: x + (w - ink) * { left: 0, center: 0.5, right: 1 }[align], y, w: ink, h };
}

type Place = readonly [x: number, y: number, w: number, h: number];

export function shapeLayer(
  kind: string,
  [x, y, w, h]: Place,
  fill: GradientFill | null,
  more: Partial<Shape> = {},
): Shape {
  return { type: 'shape', kind, x, y, w, h, fill, rot: 0, ...more };
}

export function frameLayer([x, y, w, h]: Place, more: Partial<Frame> = {}): Frame {
  return { type: 'frame', x, y, w, h, ...more };
}

export function iconLayer(
  icon: string,
  x: number,
  y: number,
  size: number,
  color: string,
  fillIcon = false,
): Icon {
  return { type: 'icon', icon, x, y, w: size, h: size, color, sw: 1.8, fillIcon };
}

/** Where a photo would be, but there is none. */
export function iconPanel(frame: Partial<Frame>, palette: DesignPalette, icon: string): Made[] {
  const { x = 0, y = 0, w = 0, h = 0, radius = 0 } = frame;
  const size = 0.45 * Math.min(w, h);
  return [
    shapeLayer(radius ? 'round' : 'rect', [x, y, w, h], accentFill(palette, 135), { radius }),
    iconLayer(icon, x + (w - size) / 2, y + (h - size) / 2, size, inkOn(palette.ac)),
  ];
}

export function layersBottom(layers: readonly Made[]): number {
  return Math.max(0, ...layers.map(({ y, h }) => y + h));
}

export function shiftLayers(layers: readonly Made[], dy: number): void {
  for (const layer of layers) layer.y += dy;
}

export function softShadow(side: number, opacity = 0.18): Shadow {
  return { x: 0, y: 0.012 * side, b: 0.035 * side, c: `rgba(0,0,0,${opacity})` };
}

/** What sizes are measured by: the shorter side, and a little more on high pages. */
export function layoutUnit(W: number, H: number): number {
  return Math.min(W, H) * (H / W > 1.4 ? 1.22 : 1);
}

/** The same for letters, which would be too small to read on a flat page. */
export function letterUnit(W: number, H: number): number {
  return W > H ? Math.sqrt(W * H) : layoutUnit(W, H);
}

/** Moves all of it sideways, until both margins are equal. */
export function centreAcross(layers: readonly Made[], W: number): void {
  const boxes = layers.map((layer) => (layer.type === 'text' ? inkBox(layer) : layer));
  const left = Math.min(...boxes.map(({ x }) => x));
  const right = Math.max(...boxes.map(({ x, w }) => x + w));
  for (const layer of layers) layer.x += (W - left - right) / 2;
}

/** Letters of this part of the page's size can still be read on a phone. */
const LEAST_LETTER = 0.0175;

/** The size of pages of any shape: that of the square with as much room. */
export const pageSize = (W: number, H: number): number => Math.sqrt(W * H);

export const leastLetter = (W: number, H: number): number => LEAST_LETTER * pageSize(W, H);

/** The name of letters that are looked at, not read. */
export const PATTERN = 'Pattern';
