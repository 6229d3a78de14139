/** Makes layers in page pixels. They get their ids and names once they are put into a design. */
import {
  type DesignPalette,
  type GradientFill,
  imLayoutText,
  isDarkColor,
  measuringContext,
  type NewLayer,
  type TextLayer,
} from '../../../core';

export type Text = NewLayer<'text'>;
export type Shape = NewLayer<'shape'>;
export type Frame = NewLayer<'frame'>;
export type Icon = NewLayer<'icon'>;
export type Made = Text | Shape | Frame | Icon;

export type TextSpec = Partial<Omit<Text, 'type' | 'text' | 'h'>> & Pick<Text, 'size' | 'w'>;

const layOut = (layer: Text) => imLayoutText(layer as TextLayer);

export function textLayer(text: string, spec: TextSpec): Text {
  const layer: Text = {
    ...{ type: 'text', text, align: 'center', lh: 1.12, ls: 0, upper: false, italic: false },
    ...{ x: 0, y: 0, h: 0, rot: 0 },
    ...spec,
  };
  layOut(layer);
  return layer;
}

const SHRINK = 0.9;
const MOST_SHRINKS = 14;

/** The text in no more than so many lines, and as large as it may be for that. */
export function fitText(text: string, spec: TextSpec, most: number): Text {
  const layer = textLayer(text, spec);
  for (let i = 0; i < MOST_SHRINKS; i++) {
    const lines = layOut(layer);
    const widest = Math.max(...lines.map((line) => measuringContext().measureText(line).width));
    if (lines.length <= most && widest <= layer.w + 1) break;
    layer.size *= SHRINK;
    layer.ls! *= SHRINK;
    layOut(layer);
  }
  return layer;
}

export function shapeLayer(
  kind: string,
  [x, y, w, h]: readonly [x: number, y: number, w: number, h: number],
  fill: GradientFill | null,
  more: Partial<Shape> = {},
): Shape {
  return { type: 'shape', kind, x, y, w, h, fill, rot: 0, ...more };
}

export function frameLayer(
  [x, y, w, h]: readonly [x: number, y: number, w: number, h: number],
  more: Partial<Frame> = {},
): Frame {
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

type Placed = Pick<Made, 'y' | 'h'>;

/** Puts layers under each other, and answers where the next one would go. */
export function stackLayers(layers: readonly (Placed | null)[], top: number, gap: number): number {
  let y = top;
  for (const layer of layers) {
    if (!layer) continue;
    layer.y = y;
    y += layer.h + gap;
  }
  return y;
}

export function stackHeight(layers: readonly (Placed | null)[], gap: number): number {
  return layers.reduce((height, layer) => height + (layer ? layer.h + gap : 0), -gap);
}

export function bgIsDark({ bg }: DesignPalette): boolean {
  return typeof bg !== 'string' || isDarkColor(bg);
}

/** What sizes are measured by: the shorter side, and a little more on high pages. */
export function layoutUnit(W: number, H: number): number {
  return Math.min(W, H) * (H / W > 1.4 ? 1.22 : 1);
}
