/** Texts that videos bring along must not run out of the frame, whatever somebody has typed. */
import {
  layoutText,
  prepareRender,
  type TextItem,
  textFrame,
  type VideoDocument,
  vOutSize,
} from '../video/core';

/** Parts of the frame that a text may take. */
const WIDEST = 0.94;
const HIGHEST = 0.8;

/** In parts of the frame. */
export interface TextBox {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** What each text covers once it stands still, with its box; none for shapes. Their fonts must be there. */
export function textBoxes(document: VideoDocument): Map<TextItem, TextBox> {
  const [width, height] = textFrame(...vOutSize('1080', document.aspect), document);
  const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
  const boxes = new Map<TextItem, TextBox>();
  for (const text of document.texts) {
    if (text.shape || !text.text.trim()) continue;
    const { wmax, total, fs, cx, cy, xf } = layoutText(pen, width, height, text, text.dur / 2);
    const [beside, above] = text.style === 'box' ? [0.9 * fs, 0.45 * fs] : [0, 0];
    const w = ((wmax + beside) * xf.scale) / width;
    const h = ((total + above) * xf.scale) / height;
    const [x, y] = [cx / width, cy / height];
    boxes.set(text, { left: x - w / 2, right: x + w / 2, top: y - h / 2, bottom: y + h / 2 });
  }
  return boxes;
}

/** Makes texts smaller until they fit. Lines wrap by themselves; a long word can't. */
export async function fitTexts(document: VideoDocument): Promise<void> {
  await prepareRender(document);
  for (const [text, { left, right, top, bottom }] of textBoxes(document)) {
    const factor = Math.min(1, WIDEST / (right - left), HIGHEST / (bottom - top));
    if (factor < 1) text.xf = { ...text.xf, scale: text.xf.scale * factor };
  }
}
