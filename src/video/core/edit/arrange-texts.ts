/** Texts that were arranged for one frame, as the lines of a ranking, keep their places to each other in another one. */
import { vOutSize } from '../frame-size';
import { type TextBox, textBox } from '../render';
import type { Aspect, TextItem, TextLook, TextSize, VideoDocument } from '../types';

const lookOf = ({ size, xf }: TextLook): TextLook => ({ size, xf });
const isSame = (a: TextLook, b: TextLook) => JSON.stringify(lookOf(a)) === JSON.stringify(lookOf(b));

/** In parts of the frame: letters are whole pixels high, so lines that touch in one frame meet by a hair in another. */
const HAIR = 0.004;

const meet = (a: TextBox, b: TextBox) =>
  Math.min(a.right, b.right) - Math.max(a.left, b.left) > HAIR &&
  Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top) > HAIR;

interface Arranged {
  text: TextItem;
  /** The frame that it was arranged for, and how it looks and lies there. */
  aspect: Aspect;
  look: TextLook;
  box: TextBox;
}

/** How the text was before other frames changed it, unless somebody has done so since. */
function arranged(text: TextItem, from: Aspect): Arranged {
  const kept = text.arranged && isSame(text.arranged.now, text) ? text.arranged : null;
  const [aspect, look] = kept ? [kept.aspect, kept.look] : [from, lookOf(text)];
  return { text, aspect, look, box: textBox({ ...text, ...look }, aspect) };
}

const SMALLER: Partial<Record<TextSize, TextSize>> = { xl: 'l', l: 'm', m: 's' };
const linesOf = ({ top, bottom, letters }: TextBox) => Math.round((bottom - top) / letters);

/** As large as the old frame is when all of it lies within the new one. */
function lookIn(aspect: Aspect, { text, aspect: from, look, box }: Arranged): TextLook {
  const [[oldW, oldH], [w, h]] = [vOutSize('1080', from), vOutSize('1080', aspect)];
  const factor = Math.min(w / oldW, h / oldH);
  const boxOf = (changes: TextLook) => textBox({ ...text, ...changes }, aspect);
  let { size } = look;
  // Lines break by the size alone, and a smaller one can be drawn as large.
  while (SMALLER[size] && linesOf(boxOf({ ...look, size })) > linesOf(box)) size = SMALLER[size]!;
  const scale = (look.xf.scale * factor * box.letters * oldH) / (boxOf({ ...look, size }).letters * h);
  const xf = { ...look.xf, scale };
  const now = boxOf({ size, xf });
  const side = ({ left, right }: TextBox) => (text.align === 'left' ? left : (left + right) / 2);
  const middle = ({ top, bottom }: TextBox) => (top + bottom) / 2;
  const x = 0.5 + ((side(box) - 0.5) * factor * oldW) / w;
  const y = 0.5 + ((middle(box) - 0.5) * factor * oldH) / h;
  return { size, xf: { ...xf, x: xf.x + x - side(now), y: xf.y + y - middle(now) } };
}

/** Call it once the project has its new shape. Where nothing meets that was apart, each text stays where it is. */
export function arrangeTexts(from: Aspect, { aspect, texts }: VideoDocument): void {
  const titles = texts.filter(({ cap }) => !cap);
  if (from === aspect || titles.length < 2) return;
  const before = titles.map((text) => arranged(text, from));
  const boxes = before.map(({ text, look }) => textBox({ ...text, ...look }, aspect));
  const isCrowded = before.some((a, i) =>
    before.some(
      (b, j) =>
        j > i &&
        a.text.start < b.text.start + b.text.dur &&
        b.text.start < a.text.start + a.text.dur &&
        meet(boxes[i]!, boxes[j]!) &&
        !meet(a.box, b.box),
    ),
  );
  for (const one of before) {
    const { text, look } = one;
    delete text.arranged;
    Object.assign(text, look);
    if (!isCrowded || one.aspect === aspect) continue;
    const now = lookIn(aspect, one);
    Object.assign(text, now, { arranged: { aspect: one.aspect, look, now } });
  }
}
