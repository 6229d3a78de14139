/** Texts that videos bring along must not run out of the frame, whatever somebody has typed. */
import { layoutText, prepareRender, textFrame, type VideoDocument, vOutSize } from '../video/core';

/** Parts of the frame that a text may take. */
const WIDEST = 0.94;
const HIGHEST = 0.8;

/** Makes texts smaller until they fit. Lines wrap by themselves; a long word can't. */
export async function fitTexts(document: VideoDocument): Promise<void> {
  await prepareRender(document);
  const [width, height] = textFrame(...vOutSize('1080', document.aspect), document);
  const pen = new OffscreenCanvas(1, 1).getContext('2d');
  if (!pen) return;
  for (const text of document.texts) {
    if (text.shape) continue;
    const { wmax, total, fs, xf } = layoutText(pen, width, height, text, text.dur / 2);
    const margin = text.style === 'box' ? 0.9 * fs : 0;
    const across = (WIDEST * width) / ((wmax + margin) * xf.scale);
    const down = (HIGHEST * height) / (total * xf.scale);
    const factor = Math.min(1, across, down);
    if (factor < 1) text.xf = { ...text.xf, scale: text.xf.scale * factor };
  }
}
