/** Texts that videos bring along must not run out of the frame or into each other, whatever somebody has typed. */
import { clamp } from '../shell';
import {
  mediaOf,
  prepareRender,
  type TextBox,
  type TextItem,
  textBox,
  type VideoDocument,
  vOutSize,
} from '../video/core';

/** Parts of the frame that a text may take. */
const WIDEST = 0.94;
const HIGHEST = 0.8;

/** What each text covers; none for shapes. */
export function textBoxes({ aspect, texts }: VideoDocument): Map<TextItem, TextBox> {
  const written = texts.filter((text) => !text.shape && text.text.trim());
  return new Map(written.map((text) => [text, textBox(text, aspect)]));
}

/** Between a title and captions, and from the frame's edges: a part of its height. */
const APART = 0.025;

/** As a part of its own size; less can't be read. */
const SMALLEST = 0.2;

const isTogether = (a: TextItem, b: TextItem) => a.start < b.start + b.dur && b.start < a.start + a.dur;

/** Titles give way to the captions that are seen with them: they move, and become smaller where they must. */
function clearCaptions(document: VideoDocument): void {
  if (document.texts.every(({ cap }) => cap) || !document.texts.some(({ cap }) => cap)) return;
  const boxes = textBoxes(document);
  for (const [title, { left, right, top, bottom }] of boxes) {
    if (title.cap) continue;
    const seen = [...boxes].flatMap(([text, box]) =>
      text.cap && isTogether(text, title) && box.left < right && left < box.right ? [box] : [],
    );
    if (!seen.some((box) => box.top < bottom && top < box.bottom)) continue;
    const above = { from: APART, to: Math.min(...seen.map((box) => box.top)) - APART };
    const below = { from: Math.max(...seen.map((box) => box.bottom)) + APART, to: 1 - APART };
    const { from, to } = above.to - above.from > below.to - below.from ? above : below;
    const factor = clamp((to - from) / (bottom - top), SMALLEST, 1);
    const half = (factor * (bottom - top)) / 2;
    const middle = (top + bottom) / 2;
    const { y, scale } = title.xf;
    title.xf = {
      ...title.xf,
      y: y + clamp(middle, from + half, to - half) - middle,
      scale: scale * factor,
    };
  }
}

/** Makes texts smaller until they fit, and keeps titles off captions. Lines wrap by themselves; a long word can't. */
export async function fitTexts(document: VideoDocument): Promise<void> {
  await prepareRender(document);
  for (const [text, { left, right, top, bottom }] of textBoxes(document)) {
    const factor = Math.min(1, WIDEST / (right - left), HIGHEST / (bottom - top));
    if (factor < 1) text.xf = { ...text.xf, scale: text.xf.scale * factor };
  }
  clearCaptions(document);
}

/** A brand's logo keeps its side of the frame, and goes towards the middle until it is clear of all texts. Fonts must be there. */
export function clearLogo(document: VideoDocument): void {
  const logo = document.ovl.find(({ brand }) => brand === 'logo');
  const media = logo && mediaOf(logo, document);
  if (!logo || !media) return;
  const [width, height] = vOutSize('1080', document.aspect);
  const fit = Math.min(width / media.width, height / media.height) * logo.xf.scale;
  const [w, h] = [(fit * media.width) / width, (fit * media.height) / height];
  const [x, y] = [0.5 + logo.xf.x, 0.5 + logo.xf.y];
  const beside = [...textBoxes(document).values()].filter(
    ({ left, right }) => left - APART < x + w / 2 && x - w / 2 < right + APART,
  );
  const away = APART + h / 2;
  const isClear = (at: number) => beside.every(({ top, bottom }) => at + h / 2 <= top || at - h / 2 >= bottom);
  const places = [y, ...beside.flatMap(({ top, bottom }) => [top - away, bottom + away])]
    .filter((at) => Math.abs(at - 0.5) <= Math.abs(y - 0.5) && isClear(at))
    .sort((a, b) => Math.abs(a - y) - Math.abs(b - y));
  if (places[0] !== undefined) logo.xf = { ...logo.xf, y: places[0] - 0.5 };
}
