/** Runs in an empty page: makes designs with real fonts, and measures whether their words can be read. */
import {
  addBitmap,
  type BuiltPage,
  coveringPart,
  DEFAULT_ADJ,
  type DesignLayer,
  IM_LAYOUTS,
  imDraw,
  imRender,
  imTplBuild,
  installImageCore,
  newCanvas,
  pageReady,
  type TextLayer,
} from '../../src/image/core';
import { decodePicture } from '../../src/image/core/store/decode-picture';
import { draftLayer } from '../../src/image/core/templates/build';
import { brandColours, brandPage } from '../../src/image/features/design/brand';
import { installImageTemplates } from '../../src/image/templates';
import { openCatalogue } from '../../src/image/templates/catalogue';
import { BANNER } from '../../src/image/templates/catalogue/page';
import { PATTERN, pageSize } from '../../src/image/templates/layouts/kit/layers';
import { DESIGN_TOPICS, FP26, fontSetFor, PAL26, SCRIPT_FONTS } from '../../src/image/templates/topics';

installImageCore();
// There is no editor to be drawn anew.
imDraw.extend('no page', () => () => {});
installImageTemplates();
// The other layouts come with the templates.
await openCatalogue();

export interface Design extends BuiltPage {
  readonly name: string;
  readonly w: number;
  readonly h: number;
  /** What of it is seen on phones, where that isn't all. */
  readonly seen?: number | undefined;
}

/** Every shape of page, from the flattest to the tallest. */
const PAGES: readonly (readonly [w: number, h: number])[] = [
  [1584, 396],
  [1500, 500],
  [1640, 624],
  [1200, 630],
  [1280, 720],
  [1800, 1200],
  [1080, 1080],
  [1080, 1350],
  [3508, 4961],
  [1080, 1920],
];

const TOPICS = Object.values(DESIGN_TOPICS);

const inTurn = <T>(rows: readonly T[], at: number): T => rows[at % rows.length]!;

/** Each time with other words and colours; with other fonts, too, unless there is a title's font. */
async function madeBy(
  layout: string,
  [w, h]: readonly [number, number],
  i: number,
  title?: string,
): Promise<Design> {
  const fonts = title ? FP26.findIndex(([font]) => font === title) : (11 * i + 5) % FP26.length;
  const make = () => {
    const { F } = fontSetFor(fonts, i % SCRIPT_FONTS.length);
    const made = IM_LAYOUTS.find(layout)!.make(w, h, inTurn(PAL26, 31 * i), F, inTurn(TOPICS, 29 * i));
    return { bg: made.bg, layers: made.layers.map(draftLayer) };
  };
  await pageReady(make());
  return { name: `${layout} ${w}×${h} (${i})`, w, h, ...make() };
}

/** Every layout on every page. */
export async function everyLayout(pages = PAGES, times = 1, title?: string): Promise<Design[]> {
  const designs: Design[] = [];
  for (const { id } of IM_LAYOUTS.rows()) {
    for (const page of pages) {
      for (let time = 0; time < times; time++) designs.push(await madeBy(id, page, designs.length, title));
    }
  }
  return designs;
}

const MOST_PHOTOS = 12;

/** Pixels of a page that is looked at. */
const LOOK = 400;
const MARGIN = 40;
const SEEN = 128;
/** Few enough not to be noticed. */
const SOME_PIXELS = 12;
const LARGE = 0.04;
const SMALLEST = 0.017;
/** Of a text's pixels, so many may be harder to read. */
const EXCEPTIONS = 0.06;

const photoOf = (colour: string) => {
  const canvas = newCanvas(8, 8);
  const context = canvas.getContext('2d')!;
  context.fillStyle = colour;
  context.fillRect(0, 0, 8, 8);
  return addBitmap(canvas);
};
const BRIGHT = photoOf('#f6f6f6');
const DIM = photoOf('#161616');

export const withPhoto = (layer: DesignLayer, src: string, size = { width: 8, height: 8 }): DesignLayer =>
  layer.type === 'frame'
    ? ({
        ...layer,
        type: 'image',
        src,
        crop: coveringPart(size, layer),
        adj: { ...DEFAULT_ADJ },
      } as DesignLayer)
    : layer;

const isText = (layer: DesignLayer): layer is TextLayer => layer.type === 'text';

/** The opaque pixels of some layers, on a canvas with room around the page. */
function look({ w, h }: Design, layers: DesignLayer[], bg: Design['bg'] = null) {
  const scale = LOOK / pageSize(w, h);
  const [width, height] = [Math.ceil(w * scale) + 2 * MARGIN, Math.ceil(h * scale) + 2 * MARGIN];
  const context = newCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  context.translate(MARGIN, MARGIN);
  context.scale(scale, scale);
  imRender(context, { w, h, bg, layers }, { scale, full: true });
  return { width, height, data: context.getImageData(0, 0, width, height).data };
}

function light(r: number, g: number, b: number): number {
  const part = (byte: number) => {
    const value = byte / 255;
    return value <= 0.03928 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * part(r) + 0.7152 * part(g) + 0.0722 * part(b);
}

function emptyPart(design: Design): number {
  const [all, ground] = [look(design, design.layers, design.bg), look(design, [], design.bg)];
  let [same, count] = [0, 0];
  for (let i = 0; i < all.data.length; i += 4) {
    if (ground.data[i + 3] === 0) continue;
    count++;
    const isSame = [0, 1, 2].every(
      (channel) => Math.abs(all.data[i + channel]! - ground.data[i + channel]!) < 3,
    );
    if (isSame) same++;
  }
  return same / count;
}

export interface Reading {
  readonly faults: string[];
  /** Of the words that are hardest to read, as a part of what they need. */
  readonly contrast: number;
  /** Of the smallest letters, as a part of the page's size. */
  readonly letters: number;
  /** The part of the page without anything on it. */
  readonly empty: number;
}

/** Whether all words can be read, whatever photos come into the frames. */
export function read(design: Design): Reading {
  const { w, h, bg, layers } = design;
  const faults = new Set<string>();
  const taken = new Map<number, string>();
  let [contrast, letters] = [Infinity, Infinity];
  const size = design.seen ?? pageSize(w, h);
  for (const [at, layer] of layers.entries()) {
    if (!isText(layer) || layer.name === PATTERN || !layer.text.trim()) continue;
    const fault = (text: string) => faults.add(`"${layer.text}" ${text}`);
    const ink = look(design, [
      {
        ...layer,
        color: '#000000',
        opacity: 1,
        shadow: undefined,
        stroke: undefined,
        bgc: undefined,
      } as TextLayer,
    ]);
    const { width, height, data } = ink;
    const pixels: number[] = [];
    let outside = 0;
    for (let i = 3, p = 0; i < data.length; i += 4, p++) {
      if (data[i]! < SEEN) continue;
      const [x, y] = [p % width, Math.floor(p / width)];
      if (x < MARGIN || y < MARGIN || x >= width - MARGIN || y >= height - MARGIN) outside++;
      else pixels.push(p);
    }
    if (outside > 0) fault('leaves the page');
    letters = Math.min(letters, layer.size / size);
    if (layer.size < SMALLEST * size) fault(`is too small: ${Math.round(layer.size)} px`);

    const shared = new Map<string, number>();
    for (const p of pixels) {
      const other = taken.get(p);
      if (other) shared.set(other, (shared.get(other) ?? 0) + 1);
      taken.set(p, layer.text);
    }
    for (const [other, count] of shared) if (count > SOME_PIXELS) fault(`lies on "${other}"`);

    const later = layers.slice(at + 1).filter((other) => !isText(other));
    if (later.length > 0) {
      const above = look(design, later).data;
      const covered = pixels.filter((p) => above[4 * p + 3]! > SEEN).length;
      if (covered > SOME_PIXELS) fault('is covered');
    }

    const least = layer.size > LARGE * size ? 3 : 4.5;
    const below = layers.slice(0, at).filter((other) => !isText(other) || other.name === PATTERN);
    // Its own label and outline.
    below.push({ ...layer, color: 'rgba(0,0,0,0)' });
    const photos = below.some(({ type }) => type === 'frame') ? [BRIGHT, DIM] : [BRIGHT];
    const own = look({ ...design, w: 400, h: 400 }, [], (layer.color as string) ?? '#111').data;
    const middle = own.length / 2 + 4 * (LOOK / 2 + MARGIN);
    for (const photo of photos) {
      const ground = look(
        design,
        below.map((other) => withPhoto(other, photo)),
        bg ?? '#ffffff',
      ).data;
      const colour = (p: number, channel: number) => {
        const alpha = own[middle + 3]! / 255;
        return own[middle + channel]! * alpha + ground[4 * p + channel]! * (1 - alpha);
      };
      const ratios = pixels.map((p) => {
        const a = light(colour(p, 0), colour(p, 1), colour(p, 2)) + 0.05;
        const b = light(ground[4 * p]!, ground[4 * p + 1]!, ground[4 * p + 2]!) + 0.05;
        return Math.max(a, b) / Math.min(a, b);
      });
      const ratio = ratios.sort((a, b) => a - b)[Math.floor(ratios.length * EXCEPTIONS)] ?? 21;
      contrast = Math.min(contrast, ratio / least);
      // Colours are whole numbers, so the last place isn't sure.
      if (ratio < least - 0.1)
        fault(`has a contrast of ${ratio.toFixed(1)}${photo === DIM ? ' on a dark photo' : ''}`);
    }
  }
  return { faults: [...faults], contrast, letters, empty: emptyPart(design) };
}

const photos = new Map<string, Promise<Photo[]>>();

interface Photo {
  readonly id: string;
  readonly width: number;
  readonly height: number;
}

/** Small ones, as the free library has them; any others where it has none. */
function photosFor(query: string): Promise<Photo[]> {
  const known = photos.get(query);
  if (known) return known;
  const search = async () => {
    const answer = await fetch(`/api/stock?type=photo&q=${encodeURIComponent(query)}`);
    const { items = [] } = (await answer.json()) as { items?: { file: string }[] };
    if (items.length === 0 && query) return photosFor(query.split(' ').slice(0, -1).join(' '));
    return Promise.all(
      items.slice(0, MOST_PHOTOS).map(async ({ file }) => {
        const picture = await decodePicture(await (await fetch(file)).blob());
        const { width, height } = picture;
        return { id: addBitmap(picture), width, height };
      }),
    );
  };
  const asked = search();
  photos.set(query, asked);
  return asked;
}

/** The first results of a search, as people see them. */
export async function searched(words: string, count: number, from = 0): Promise<Design[]> {
  const { imTplList26 } = await openCatalogue();
  const designs: Design[] = [];
  for (const [template, place] of imTplList26(words, 'All', from + count).list.slice(from)) {
    const [name, format, w, h] = template;
    await pageReady(imTplBuild(template, w, h));
    const page = imTplBuild(template, w, h);
    const found = template.photoQ ? await photosFor(template.photoQ) : [];
    let next = place;
    const layers = page.layers.map((layer) => {
      const photo = layer.type === 'frame' && found[next++ % found.length];
      return photo ? withPhoto(layer, photo.id, photo) : layer;
    });
    const id = (template as { vid?: number }).vid;
    const seen = format === BANNER.name ? pageSize(BANNER.seenW, BANNER.seenH) : undefined;
    designs.push({ name: `${name} ${id ?? `#${place}`}`, w, h, seen, bg: page.bg, layers });
  }
  return designs;
}

const faultsOf = (designs: readonly Design[]): string[] =>
  designs.flatMap((design) => read(design).faults.map((fault) => `${design.name}: ${fault}`));

/** Those that fail, by name. */
export async function failures(): Promise<string[]> {
  return faultsOf([...(await everyLayout()), ...(await searched('featured', 33))]);
}

/** The same for titles in a font that the program ships. */
export async function failuresIn(title: string, file: string): Promise<string[]> {
  const face = new FontFace(title, `url(data:font/woff2;base64,${file})`, { weight: '200 800' });
  document.fonts.add(await face.load());
  return faultsOf(await everyLayout([[1200, 630]], 3, title));
}

/** A brand has few colours: half of what is best for reading will do. */
const LEAST_IN_BRAND = 0.5;

/** The first designs that people see, as far as their words are lost in the colours of a brand. */
export async function lostInBrand(count: number, colours: readonly string[]): Promise<string[]> {
  const lost: string[] = [];
  for (const { bg, layers, ...design } of await searched('', count)) {
    const page = { bg, layers: layers.map((layer) => withPhoto(layer, DIM)) };
    brandPage(page, design, brandColours(colours), {});
    const { contrast } = read({ ...design, ...page });
    if (contrast < LEAST_IN_BRAND) lost.push(`${design.name}: ${contrast.toFixed(2)}`);
  }
  return lost;
}

/** What becomes of the colour of words on a photo of one colour. */
export function colourInBrand(words: string, photo: string, colours: readonly string[]): TextLayer['color'] {
  const [w, h] = [400, 400];
  const ground = withPhoto(draftLayer({ type: 'frame', x: 0, y: 0, w, h }), photoOf(photo));
  const text = draftLayer({ type: 'text', text: 'Sale', color: words, size: 90, x: 0, y: 0, w, h: 90 });
  brandPage({ bg: null, layers: [ground, text] }, { w, h }, brandColours(colours), {});
  return (text as TextLayer).color;
}

/** With one text for each fault. */
export function spoilt(): Design {
  const text = (words: string, x: number, y: number, look: Partial<TextLayer> = {}) =>
    draftLayer({
      type: 'text',
      text: words,
      x,
      y,
      w: 400,
      h: 60,
      size: 60,
      align: 'left',
      color: '#111111',
      ...look,
    });
  const box = (x: number, y: number, w: number, look: Partial<DesignLayer>) =>
    draftLayer({ type: 'shape', kind: 'rect', x, y, w, h: 80, ...look } as Partial<DesignLayer>);
  const layers = [
    text('pale', 50, 50, { color: '#eeeeee' }),
    text('outside', 900, 50),
    text('small', 50, 200, { size: 9, h: 12 }),
    text('covered', 50, 300),
    box(40, 290, 300, { fill: '#cccccc' } as Partial<DesignLayer>),
    text('below', 50, 500),
    text('above', 50, 500),
    box(500, 600, 480, { type: 'frame' }),
    text('on a photo', 520, 610, { color: '#ffffff' }),
  ];
  return { name: 'spoilt', w: 1000, h: 1000, bg: '#ffffff', layers };
}

const GAP = 10;
const NAME = 14;
/** High pages get more height than wide ones get width. */
const HIGH = 1.25;

const drawn: { design: Design; reading: Reading }[] = [];

/** A contact sheet: designs in rows, with a red edge around those that fail. */
export function sheet(designs: readonly Design[], columns = 10, side = 150): string {
  const row = HIGH * side + GAP + NAME;
  const canvas = newCanvas(columns * (side + GAP), Math.ceil(designs.length / columns) * row);
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#8a8f98';
  context.fillRect(0, 0, canvas.width, canvas.height);
  for (const [i, design] of designs.entries()) {
    const { w, h, bg, layers, name } = design;
    const reading = drawn.find((other) => other.design === design)?.reading ?? read(design);
    drawn.push({ design, reading });
    const scale = Math.min(side / w, (HIGH * side) / h);
    const [left, top] = [(i % columns) * (side + GAP), Math.floor(i / columns) * row];
    context.save();
    context.translate(left + (side - w * scale) / 2, top + (HIGH * side - h * scale) / 2);
    context.scale(scale, scale);
    context.beginPath();
    context.rect(0, 0, w, h);
    context.clip();
    imRender(context, { w, h, bg, layers }, { scale, full: true });
    if (reading.faults.length > 0) {
      context.strokeStyle = '#ff0000';
      context.lineWidth = 8 / scale;
      context.strokeRect(0, 0, w, h);
    }
    context.restore();
    context.fillStyle = '#000000';
    context.font = '11px sans-serif';
    context.fillText(name, left, top + HIGH * side + NAME - 2, side);
  }
  return canvas.toDataURL('image/png');
}

/** Of all that were drawn so far, those that come last by one measure. */
export function worst(measure: 'contrast' | 'letters' | 'empty', count: number): string {
  const sign = measure === 'empty' ? -1 : 1;
  const last = [...new Map(drawn.map((one) => [one.design.name, one])).values()]
    .sort((a, b) => sign * (a.reading[measure] - b.reading[measure]))
    .slice(0, count);
  return sheet(last.map(({ design }) => design));
}
