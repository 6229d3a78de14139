/** Whether words and icons stand out from what lies below them, as that is drawn: photos, veils and gradients included. */
import { greyOf } from '../../../shell';
import {
  type Box,
  boundsOf,
  boxThrough,
  type DesignLayer,
  type DesignPage,
  type Drawable,
  type GradientFill,
  imDrawLayer,
  imRender,
  lumaAt,
  newCanvas,
  pixelsIn,
  rgbOf,
} from '../../core';

/** 0 for black, 1 for white; gradients count by their first colour. */
export function luminance(fill: GradientFill | null | undefined): number {
  return greyOf(...rgbOf(typeof fill === 'object' ? fill?.a : fill)) / 255;
}

/** What of a colour shows, 0 to 1. */
export function alphaOf(colour: string): number {
  if (colour === 'transparent') return 0;
  const hex = /^#(?:[\da-f]{6}([\da-f]{2})|[\da-f]{3}([\da-f]))$/i.exec(colour);
  if (hex) return hex[1] ? Number.parseInt(hex[1], 16) / 255 : Number.parseInt(hex[2]!, 16) / 15;
  const alpha = /^(?:rgb|hsl)a?\((?:[^,/]+[,/\s]+){3}([\d.]+%?)\s*\)$/i.exec(colour)?.[1];
  if (alpha === undefined) return 1;
  return alpha.endsWith('%') ? Number.parseFloat(alpha) / 100 : Number(alpha);
}

type Ink = Extract<DesignLayer, { type: 'text' | 'icon' }>;

const isInk = (layer: DesignLayer): layer is Ink => layer.type === 'text' || layer.type === 'icon';

interface PlacedInk {
  readonly ink: Ink;
  /** How far a colour is from nearly all of what lies below the letters, 0 to 1. */
  contrast(colour: GradientFill | undefined): number;
  /** Its own colour is nearly that of all that lies below: it is a pattern, or the shadow of other words. */
  readonly isFaint: boolean;
  /** The part of the letters that lies on this layer. */
  shareOn(layer: DesignLayer): number;
}

/** Pixels of the page's longer side. */
const LOOK = 400;
const SEEN = 128;
/** Of the places below the letters, so many may be nearer to their colour. */
const EXCEPTIONS = 0.1;
/** Of the strongest of red, green and blue. Yellow words on a green meadow are about as bright, but no pattern. */
export const FAINT = 0.12;

/** Where the letters may be: some reach out of their text's box. */
function roomOf(ink: Ink): Box {
  const { x, y, w, h } = boundsOf([ink]);
  const more = ink.type === 'text' ? ink.size : 0;
  return { x: x - more, y: y - more, w: w + 2 * more, h: h + 2 * more };
}

/** Draws the page layer by layer. Each word and icon may be changed before it is drawn. */
export function* inksOf({ bg, layers }: DesignPage, { w, h }: Pick<Drawable, 'w' | 'h'>): Generator<PlacedInk> {
  const scale = LOOK / Math.max(w, h);
  const empty = ({ x, y, w: across, h: down }: Box) => {
    const context = newCanvas(across, down).getContext('2d', { willReadFrequently: true })!;
    context.setTransform(scale, 0, 0, scale, -x, -y);
    return context;
  };
  const draw = (layer: DesignLayer, to: CanvasRenderingContext2D) =>
    imDrawLayer(to, layer, { scale, full: false }, { w, h });

  const whole = { x: 0, y: 0, w: Math.ceil(w * scale), h: Math.ceil(h * scale) };
  const page = empty(whole);
  for (const fill of ['#ffffff', bg]) imRender(page, { w, h, bg: fill, layers: [] });
  for (const layer of layers) {
    const box = isInk(layer) && pixelsIn(boxThrough(page.getTransform(), roomOf(layer)), whole);
    if (isInk(layer) && box) {
      const alone = (one: DesignLayer) => {
        const context = empty(box);
        draw(one, context);
        return context.getImageData(0, 0, box.w, box.h).data;
      };
      const letters = alone({ ...layer, color: '#000000', opacity: 1, hidden: false });
      const places: number[] = [];
      for (let i = 0; i < letters.length; i += 4) if (letters[i + 3]! >= SEEN) places.push(i);
      // The label of a text lies below it, too.
      draw({ ...layer, color: 'transparent' }, page);
      const below = page.getImageData(box.x, box.y, box.w, box.h).data;
      const outline = layer.type === 'text' && layer.stroke?.w ? luminance(layer.stroke.c) : null;
      const greys = places.map((at) => outline ?? lumaAt(below, at) / 255);
      yield {
        ink: layer,
        contrast(colour) {
          const own = luminance(colour);
          const shows = typeof colour === 'string' ? alphaOf(colour) : 1;
          const apart = greys.map((grey) => shows * Math.abs(grey - own)).sort((a, b) => a - b);
          return apart[Math.floor(EXCEPTIONS * apart.length)] ?? 1;
        },
        get isFaint() {
          const { color } = layer;
          const own = rgbOf(typeof color === 'object' ? color?.a : color);
          const shows = typeof color === 'string' ? alphaOf(color) : 1;
          const away = (at: number) => Math.max(...own.map((part, i) => Math.abs(part - below[at + i]!))) / 255;
          const standsOut = places.filter((at) => shows * away(at) >= FAINT);
          return standsOut.length < EXCEPTIONS * places.length;
        },
        shareOn(other) {
          const its = alone(other);
          return places.filter((at) => its[at + 3]! >= SEEN).length / places.length;
        },
      };
    }
    // The photo that comes into an empty place will be about as dark as the page: its words were made for that.
    if (layer.type !== 'frame') draw(layer, page);
  }
}
