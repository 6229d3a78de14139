/** A page as an SVG file that looks like the page, also in other programs. */
import { asDataAddress } from '../../../../shell';
import { BLEND_MODES } from '../../content/colours';
import { fontFaceCss } from '../../operations';
import { hasAdjust } from '../../photo/adjusted';
import { encodeAway, encodeHere } from '../../pixels/away';
import { newCanvas } from '../../pixels/canvas';
import { imRender, pageReady } from '../../render/document';
import { typeOf } from '../../tables/layer-types';
import { plainFamily } from '../../text/font-css';
import { shownText } from '../../text/lines';
import type { DesignLayer, Drawable, TextLayer } from '../../types';
import { drawLayerAlone } from '../layer-alone';
import { Definitions } from './definitions';
import { svgNumber as n, svgEscape } from './escape';
import { needsPixels } from './layers';

/** How a layer is mixed with what lies below it. */
function mixing({ opacity = 1, blend = 'source-over' }: DesignLayer): string {
  // Only modes listed in `BLEND_MODES` are written into the style attribute; another value is
  // dropped and the layer is mixed normally.
  const isKnown = blend !== 'source-over' && BLEND_MODES.some(([mode]) => mode === blend);
  return `${opacity < 1 ? ` opacity="${n(opacity)}"` : ''}${isKnown ? ` style="mix-blend-mode:${blend}"` : ''}`;
}

async function picture(canvas: HTMLCanvasElement, x: number, y: number, attributes = ''): Promise<string> {
  // The size is read first, since the canvas is emptied below to release its pixels. It must not
  // be used after this call.
  const { width, height } = canvas;
  const address = await asDataAddress(await encodeAway(canvas).catch(() => encodeHere(canvas)));
  canvas.width = 0;
  return `<image x="${x}" y="${y}" width="${width}" height="${height}"${attributes} xlink:href="${address}"/>`;
}

async function pictureOf(layer: DesignLayer, page: Drawable): Promise<string> {
  const drawn = await drawLayerAlone(layer, page);
  // A layer that leaves nothing to draw gives an empty string, which `svgOf` filters out.
  return drawn ? picture(drawn.canvas, drawn.left, drawn.top, mixing(layer)) : '';
}

/** Its own form, or none when it has to be a picture. */
function drawingOf(layer: DesignLayer, definitions: Definitions): string | null {
  // The markup is drawn around the origin and the group moves it into place, so `box` is centred
  // on 0, 0. Gradients and filter areas use the same coordinates.
  const { x, y, w, h, rot = 0, flipX, flipY, shadow } = layer;
  const box = { x: -w / 2, y: -h / 2, w, h };
  const [across, down] = [flipX ? -1 : 1, flipY ? -1 : 1];
  // Tells whether the layer type chose for itself what throws the shadow. If it never called
  // `cast`, the whole markup is cast at the end; doing both would give two shadows.
  let isCast = false;
  const cast = (markup: string) => {
    isCast = true;
    if (!shadow) return markup;
    // Shadows fall the same way however the layer is turned.
    const turned = new DOMMatrix().scale(across, down).rotate(-rot).transformPoint(shadow);
    // The filter area must hold the whole shadow or it is cut off. The blur's deviation is half of
    // `b`, so 2 * b covers four deviations. An offset of 3, 4 with `b` 10 and no overhang reaches
    // 5 + 20 + 2 = 27 to each side.
    const reach = Math.hypot(shadow.x, shadow.y) + 2 * shadow.b + (typeOf(layer)?.overhang?.(layer) ?? 0) + 2;
    const area = { x: box.x - reach, y: box.y - reach, w: w + 2 * reach, h: h + 2 * reach };
    const filter = definitions.shadow({ ...shadow, x: turned.x, y: turned.y }, area);
    return `<g filter="${filter}">${markup}</g>`;
  };
  const tools = { cast, paint: (fill: Parameters<Definitions['paint']>[0]) => definitions.paint(fill, box) };
  // Null, from either check, makes `svgOf` use a picture. An empty string counts as drawn.
  const own = needsPixels(layer) ? null : (typeOf(layer)?.svg?.(layer, tools) ?? null);
  if (own === null) return null;
  const flips = flipX || flipY ? ` scale(${across} ${down})` : '';
  // SVG applies the last transform first: flip, then turn, then move to the layer's middle. The
  // shadow's offset is turned back by the inverse of this. With `rot` 90, an offset of 0, 10
  // becomes 10, 0 inside the group and points down again on the page.
  const place = `translate(${n(x + w / 2)} ${n(y + h / 2)})${rot ? ` rotate(${n(rot)})` : ''}${flips}`;
  return `<g transform="${place}"${mixing(layer)}>${isCast ? own : cast(own)}</g>`;
}

/** Adjustments change what lies below them, which no SVG file can tell: all that becomes one picture. */
const lastAdjustment = ({ layers }: Drawable) =>
  layers.findLastIndex((layer) => layer.type === 'adjust' && !layer.hidden && hasAdjust(layer.adj));

async function fontsOf(texts: readonly TextLayer[]): Promise<string> {
  const families = new Set(texts.map(({ font }) => plainFamily(font)));
  const rules = await Promise.all(
    [...families].map((family) => {
      // The letters and styles of all texts in a family are gathered, so that each family is asked
      // for once and with everything it needs.
      const own = texts.filter(({ font }) => plainFamily(font) === family);
      const styles = own.map(({ weight = 400, italic = false }) => ({ weight, italic }));
      return fontFaceCss(family, styles, own.map(shownText).join(''));
    }),
  );
  // Where a sheet is imported, that has to be said before anything else.
  return rules.toSorted((a, b) => Number(b.startsWith('@import')) - Number(a.startsWith('@import'))).join('');
}

/**
 * Rejects when the signal is aborted. Parts are collected from the bottom layer up, as SVG paints
 * in document order.
 */
export async function svgOf(
  page: Drawable,
  { progress, signal }: { progress(fraction: number): void; signal: AbortSignal },
): Promise<Blob> {
  await pageReady(page);
  const { w, h, bg, layers } = page;
  const definitions = new Definitions();
  const parts: string[] = [];
  const texts: TextLayer[] = [];
  // The number of layers that are merged into one picture. With the last effective adjustment at
  // index 2 of five layers it is 3, and only layers 3 and 4 are written separately; without one,
  // -1 + 1 gives 0.
  const flat = lastAdjustment(page) + 1;
  if (flat > 0) {
    const canvas = newCanvas(w, h);
    // `imRender` is not awaited, so whatever these layers have to prepare must be finished before
    // it.
    for (const layer of layers.slice(0, flat)) await typeOf(layer)?.prepare?.(layer);
    // The copied page keeps its background, which is why the other branch alone writes a rectangle
    // for it.
    imRender(canvas.getContext('2d')!, { ...page, layers: layers.slice(0, flat) }, { full: true });
    parts.push(await picture(canvas, 0, 0));
  } else if (bg) {
    parts.push(`<rect width="${w}" height="${h}" fill="${definitions.paint(bg, { x: 0, y: 0, w, h })}"/>`);
  }
  for (const [index, layer] of layers.entries()) {
    // Hidden layers are skipped, as are those already in the merged picture.
    if (index < flat || layer.hidden) continue;
    signal.throwIfAborted();
    progress(index / layers.length);
    const drawing = drawingOf(layer, definitions);
    // Only texts written as text need a font in the file; those that became pictures already hold
    // their letters.
    if (drawing !== null && layer.type === 'text') texts.push(layer);
    // Waiting here keeps the order of the layers and has one picture made at a time.
    parts.push(drawing ?? (await pictureOf(layer, page)));
  }
  const fonts = await fontsOf(texts);
  // The definitions are read only now, because drawing the layers adds to them. The style is
  // escaped like other text, since an XML reader turns the entities back before the CSS is parsed.
  // The clip cuts off whatever reaches past the page.
  return new Blob(
    [
      '<?xml version="1.0" encoding="UTF-8"?>\n',
      `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="${w}" height="${h}" viewBox="0 0 ${w} ${h}">\n`,
      fonts && `<style>${svgEscape(fonts)}</style>\n`,
      definitions.markup,
      `<clipPath id="page"><rect width="${w}" height="${h}"/></clipPath>\n<g clip-path="url(#page)">\n`,
      ...parts.filter(Boolean).map((part) => `${part}\n`),
      '</g>\n</svg>\n',
    ],
    { type: 'image/svg+xml' },
  );
}
