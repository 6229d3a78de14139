import { vOutSize } from '../frame-size';
import type { Aspect, TextItem } from '../types';
import { layoutText } from './text-layout';

/** In parts of the frame. */
export interface TextBox {
  left: number;
  right: number;
  top: number;
  bottom: number;
  /** The height of its letters, or of a shape. */
  letters: number;
}

/** What a text covers once it stands still, with its box. Its font must be there. */
export function textBox(text: TextItem, aspect: Aspect): TextBox {
  const [width, height] = vOutSize('1080', aspect);
  const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
  const { wmax, total, fs, cx, cy, xf, shape } = layoutText(pen, width, height, text, text.dur / 2);
  const [beside, above] = text.style === 'box' && !shape ? [0.9 * fs, 0.45 * fs] : [0, 0];
  const w = ((wmax + beside) * xf.scale) / width;
  const h = ((total + above) * xf.scale) / height;
  const [x, y] = [cx / width, cy / height];
  const letters = ((shape ? total : fs) * xf.scale) / height;
  return { left: x - w / 2, right: x + w / 2, top: y - h / 2, bottom: y + h / 2, letters };
}
