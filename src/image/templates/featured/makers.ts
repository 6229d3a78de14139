/**
 * Layers of designs made by hand. Lengths are fractions of the page, sizes of letters fractions of its width; letter
 * spacing, lines and shadows are pixels of a page 1,080 wide.
 */
import {
  type DesignLayer,
  type FrameLayer,
  type GradientFill,
  type Shadow,
  type ShapeLayer,
  type TextLayer,
  tplText,
} from '../../core';

export type Place = readonly [x: number, y: number, w: number, h: number];
type Layer = Partial<DesignLayer>;

const at = ([x, y, w, h]: Place) => ({ x, y, w, h });

export function makeShapeLayer(
  kind: string,
  place: Place,
  fill: GradientFill | null,
  more: Partial<ShapeLayer> = {},
): Layer {
  return { type: 'shape', kind, ...at(place), fill, ...more };
}

export function makeFrameLayer(place: Place, more: Partial<FrameLayer> = {}): Layer {
  return { type: 'frame', ...at(place), ...more };
}

export function makeIconLayer(icon: string, place: Place, color: string): Layer {
  return { type: 'icon', icon, ...at(place), color, fillIcon: true };
}

export function makeSoftShadow(y: number, b: number, alpha = 0.22): Shadow {
  return { x: 0, y, b, c: `rgba(0,0,0,${alpha})` };
}

/** Letters stand in the middle of their line, which is a little higher than they are. */
const LINE = 1.15;

interface PillLook {
  readonly fill: string;
  readonly color: string;
  readonly font?: string;
  readonly size?: number;
  /** Width to height of the page: letters are measured by its width, their place by its height. */
  readonly ratio?: number;
}

export function makePillButton(
  text: string,
  place: Place,
  { fill, color, font = 'Montserrat', size = 0.032, ratio = 1 }: PillLook,
): Layer[] {
  const [x, y, w, h] = place;
  return [
    makeShapeLayer('round', place, fill, { radius: 100 }),
    tplText(text, {
      ...{ x, y: y + (h - size * LINE * ratio) / 2, w, size },
      ...{ font, weight: 700, lh: LINE, color },
    }),
  ];
}

/** Small capitals with air between them, at the left. */
export function kicker(text: string, given: Partial<TextLayer>): Layer {
  return tplText(text, { font: 'Montserrat', weight: 700, upper: true, ls: 8, align: 'left', ...given });
}

/** Lines to read, at the left. */
export function lines(text: string, given: Partial<TextLayer>): Layer {
  return tplText(text, { font: 'Montserrat', weight: 700, align: 'left', lh: 1.35, ...given });
}

/**
 * Darkens a photo from one side of the page to the other. It covers all of the page: a gradient is never quite clear at
 * the edge of its own box.
 */
export function shade(ang: number, a: string, b: string): Layer {
  return makeShapeLayer('rect', [0, 0, 1, 1], { a, b, ang }, { name: 'Shade' });
}
