/** A page of some size, laid out. */
import {
  type DesignLayer,
  type DesignPalette,
  type DesignTopic,
  type FontPair,
  IM_LAYOUTS,
  type PageDraft,
} from '../../core';

/** A television shows all of a channel's banner, a phone only this part of its middle. */
export const BANNER = { name: 'YouTube banner', seenW: 1546, seenH: 423 };

/** Cut off at an edge, these can go on beyond it. */
const goesOn = (layer: Partial<DesignLayer>) =>
  layer.type === 'frame' ? !layer.clip : layer.type === 'shape' && /^(rect|wave)$/.test(layer.kind ?? '');

/** Where something begins and how long it is, once there is `more` room at both ends of its page. */
function spread(
  start: number,
  length: number,
  page: number,
  more: number,
  isEndless: boolean,
): [number, number] {
  const before = start <= 0;
  const after = start + length >= page - 1;
  const stretches = isEndless || (before && after);
  const grown = stretches ? (before ? more : 0) + (after ? more : 0) : 0;
  return [start + (stretches && before ? 0 : more), length + grown];
}

/** For television, where little else is above and below the words. */
function discsOf({ ac, ac2 }: DesignPalette, w: number, h: number): Partial<DesignLayer>[] {
  const disc = (x: number, y: number, size: number, fill: string, opacity: number) =>
    ({ type: 'shape', kind: 'ellipse', x, y, w: size, h: size, rot: 0, fill, opacity }) as const;
  return [
    disc(-0.08 * w, -0.5 * h, 0.85 * h, ac, 0.16),
    disc(0.78 * w, 0.7 * h, 0.8 * h, ac, 0.16),
    disc(0.7 * w, 0.13 * h, 0.09 * h, ac2, 0.5),
  ];
}

/** The words stay in the middle, and what reached the edges reaches those of the whole page. */
function spreadPage({ bg, layers }: PageDraft, palette: DesignPalette, w: number, h: number): PageDraft {
  const { seenW, seenH } = BANNER;
  const [across, down] = [(w - seenW) / 2, (h - seenH) / 2];
  return {
    bg,
    layers: discsOf(palette, w, h).concat(
      layers.map((layer) => {
        const { x = 0, y = 0 } = layer;
        if (layer.type === 'text') return { ...layer, x: x + across, y: y + down };
        const [left, width] = spread(x, layer.w ?? 0, seenW, across, goesOn(layer));
        const [top, height] = spread(y, layer.h ?? 0, seenH, down, goesOn(layer));
        return { ...layer, x: left, w: width, y: top, h: height };
      }),
    ),
  };
}

export function layOut(
  layout: string,
  [size, w, h]: readonly [size: string, w: number, h: number, ...rest: unknown[]],
  palette: DesignPalette,
  fonts: FontPair,
  topic: DesignTopic,
): PageDraft {
  const { make } = IM_LAYOUTS.find(layout)!;
  return size === BANNER.name
    ? spreadPage(make(BANNER.seenW, BANNER.seenH, palette, fonts, topic), palette, w, h)
    : make(w, h, palette, fonts, topic);
}
