/** Graphics: drawings that stay sharp at any size, and take a colour when they have but one. */
import * as v from 'valibot';
import { allLayers, colour, IM, type LayerOf, type LayerType, redrawLayers } from '../../core';
import { cleanGraphic, colouredGraphic, sizedGraphic, withOwnIds } from './graphic-markup';

type GraphicLayer = LayerOf<'svg'>;

const SIDE = 1024;
const LONGEST_TEXT = 4_000_000;
/** Bytes of kept pictures. Those that the open design shows stay beyond it. */
const MOST_KEPT = 64_000_000;
/** What the browser holds for each, however little it shows: a colour that is dragged makes hundreds of them. */
const BYTES_FOR_EACH = 300_000;
const bytesOf = (text: string) => BYTES_FOR_EACH + 2 * text.length;

interface Picture {
  readonly image: HTMLImageElement;
  ready: boolean;
  readonly loaded: Promise<void>;
}

/** By the whole text with its colour. */
const svgImageCache = new Map<string, Picture>();
/** What a layer showed last, until the picture in its new colour is there. */
const shownLast = new WeakMap<GraphicLayer, Picture>();

const textOf = ({ svg, color }: GraphicLayer) => colouredGraphic(svg, color);

function forgetUnused(): void {
  let kept = 0;
  for (const text of svgImageCache.keys()) kept += bytesOf(text);
  if (kept <= MOST_KEPT) return;
  const layers = IM.doc ? allLayers(IM.doc) : [];
  const used = new Set(layers.map((layer) => (layer.type === 'svg' ? textOf(layer) : '')));
  for (const text of svgImageCache.keys()) {
    if (kept <= MOST_KEPT) return;
    if (used.has(text)) continue;
    svgImageCache.delete(text);
    kept -= bytesOf(text);
  }
}

function load(text: string): Picture {
  const image = new Image(SIDE, SIDE);
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(sizedGraphic(text, SIDE))}`;
  const loaded = image.decode().then(
    () => {
      picture.ready = true;
      redrawLayers();
    },
    // It never shows, but stays in the design.
    () => {},
  );
  const picture: Picture = { image, ready: false, loaded };
  return picture;
}

function pictureOf(layer: GraphicLayer): Picture {
  const text = textOf(layer);
  let picture = svgImageCache.get(text);
  if (!picture) {
    forgetUnused();
    picture = load(text);
    svgImageCache.set(text, picture);
  }
  return picture;
}

export const GRAPHIC: LayerType<'svg'> = {
  id: 'svg',
  name: 'Graphic',
  sign: '❖',
  fields: {
    svg: v.pipe(v.string(), v.maxLength(LONGEST_TEXT), v.transform(cleanGraphic), v.nonEmpty()),
    color: v.nullish(colour),
  },
  paint(context, layer) {
    const picture = pictureOf(layer);
    const shown = picture.ready ? picture : shownLast.get(layer);
    if (!shown) return;
    shownLast.set(layer, shown);
    const { w, h } = layer;
    context.drawImage(shown.image, -w / 2, -h / 2, w, h);
  },
  ready: (layer) => pictureOf(layer).loaded,
  colours: ['color'],
  svg(layer) {
    const { id, w, h, svg } = layer;
    // Its styles would count for the whole file, so it goes there as a picture.
    if (/<style\b/.test(svg)) return null;
    const drawing = withOwnIds(sizedGraphic(textOf(layer), SIDE), `${id}-`);
    return `<svg x="${-w / 2}" y="${-h / 2}" width="${w}" height="${h}" viewBox="0 0 ${SIDE} ${SIDE}" preserveAspectRatio="none">${drawing}</svg>`;
  },
};
