/** Draws the thumbnail: the frame, people cut out of it, and the title. */
import { clamp, textDirection, upperCase, wrapLines } from '../../../../shell';
import { TEXT_FONTS, textFontStack } from '../../../core';
import { isCutOut, THUMB } from './thumb';

type Pen = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;
type Frame = OffscreenCanvas;

const POP = 'contrast(1.12) saturate(1.35) brightness(1.04)';
const PERSON_POP = 'contrast(1.12) saturate(1.3) brightness(1.05)';
const PERSON_SIZE = { normal: 1, pop: 1.08, pop2: 1.22 } as const;
/** So many white copies around a person make its outline. */
const OUTLINE_COPIES = 16;

/** The colour, lighter or darker by a share of itself. */
export function shadeColour(colour: string, factor: number): string {
  // Takes the colour as #rrggbb, reading two hex digits each at 1, 3 and 5. With a factor of 0.5,
  // #804020 (128, 64, 32) becomes rgb(192,96,48); white would reach 383 and is held at 255.
  const parts = [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16));
  return `rgb(${parts.map((part) => clamp(Math.round(part * (1 + factor)), 0, 255)).join(',')})`;
}

/**
 * Draws on a canvas of its own, at least one pixel each way, so filters and blend modes set in the
 * callback don't reach the thumbnail's pen.
 */
function layer(width: number, height: number, draw: (pen: OffscreenCanvasRenderingContext2D) => void): Frame {
  const canvas = new OffscreenCanvas(Math.max(1, Math.round(width)), Math.max(1, Math.round(height)));
  draw(canvas.getContext('2d')!);
  return canvas;
}

function drawBackground(pen: Pen, width: number, height: number, picture: Frame, isCut: boolean): void {
  const { bg, bgColor, pop } = THUMB;
  // A plain colour hides the whole photo, so it is used only when the people are drawn over it
  // afterwards. Without a cut-out, every background choice falls through to the photo.
  if (isCut && bg === 'color') {
    const [x, y] = [width / 2, height / 2];
    const glow = pen.createRadialGradient(x, y, 0, x, y, 0.7 * Math.max(width, height));
    glow.addColorStop(0, bgColor);
    glow.addColorStop(1, shadeColour(bgColor, -0.45));
    pen.fillStyle = glow;
    pen.fillRect(0, 0, width, height);
    return;
  }
  const blur = isCut && bg === 'blur' ? Math.round(0.012 * width) : 0;
  pen.save();
  if (blur > 0) pen.filter = `blur(${blur}px) brightness(0.75)`;
  else if (isCut && bg === 'dark') pen.filter = 'brightness(0.4) saturate(0.8)';
  else if (pop) pen.filter = POP;
  // Blurred edges would let the black through, so they lie outside.
  const cover = Math.max((width + 6 * blur) / picture.width, (height + 6 * blur) / picture.height);
  // The larger ratio fills the frame both ways, and what juts out is lost evenly on both sides. At
  // 1280 by 720 the blur is 15, so the picture covers at least 1370 by 810 and 45 pixels lie
  // beyond each edge.
  const [w, h] = [picture.width * cover, picture.height * cover];
  pen.drawImage(picture, (width - w) / 2, (height - h) / 2, w, h);
  pen.restore();
}

function drawPerson(pen: Pen, width: number, height: number, picture: Frame, mask: Frame): void {
  const { person, pos, pop } = THUMB;
  const cover = Math.max(width / picture.width, height / picture.height) * PERSON_SIZE[person];
  const [w, h] = [picture.width * cover, picture.height * cover];
  // People move away from the title: with text on the left they go right by 14% of the width. At
  // normal size they stay exactly over their place in the photo.
  const away = { left: 0.14, center: 0, right: -0.14 }[pos];
  const left = (width - w) / 2 + (person === 'normal' ? 0 : away * width);
  // The feet stay where they were.
  const bottom = (height + h / PERSON_SIZE[person]) / 2;
  // Dividing by the person's size gives the height before enlarging, so growth goes upwards. With
  // a 16:9 picture at 1280 by 720, "pop2" makes h 878.4, bottom stays 720 and top becomes -158.4.
  const top = bottom - h;
  const cutOut = layer(w, h, (own) => {
    if (pop) own.filter = PERSON_POP;
    own.drawImage(picture, 0, 0, w, h);
    own.filter = 'none';
    // Keeps the picture only where the mask is opaque; the mask's own colour plays no part. Both
    // are stretched to the same box, so they must have the same proportions.
    own.globalCompositeOperation = 'destination-in';
    own.drawImage(mask, 0, 0, w, h);
  });
  if (person !== 'normal') {
    const silhouette = layer(w, h, (own) => {
      own.drawImage(mask, 0, 0, w, h);
      own.globalCompositeOperation = 'source-in';
      own.fillStyle = '#fff';
      own.fillRect(0, 0, w, h);
    });
    pen.save();
    pen.shadowColor = 'rgba(0,0,0,.55)';
    pen.shadowBlur = 0.02 * width;
    pen.shadowOffsetY = 0.006 * width;
    // Only this copy casts a shadow. The pen is restored before the loop, or sixteen shadows would
    // add up to a far darker one.
    pen.drawImage(silhouette, left, top);
    pen.restore();
    const line = Math.max(3, 0.007 * width);
    // White copies shifted around a circle, 22.5 degrees apart, leave a rim about 9 pixels wide at
    // a width of 1280. The cut-out must come after them to cover the middle.
    for (let k = 0; k < OUTLINE_COPIES; k++) {
      const turn = (2 * Math.PI * k) / OUTLINE_COPIES;
      pen.drawImage(silhouette, left + line * Math.cos(turn), top + line * Math.sin(turn));
    }
  }
  pen.drawImage(cutOut, left, top);
}

function drawShade(pen: Pen, width: number, height: number): void {
  // The dark end lies where the title stands: at its side, or at the bottom for a centred one,
  // which sits low in the frame.
  const [x0, y0, x1, y1] = {
    left: [0, 0, 0.7 * width, 0],
    center: [0, height, 0, 0.35 * height],
    right: [width, 0, 0.3 * width, 0],
  }[THUMB.pos] as [number, number, number, number];
  const shade = pen.createLinearGradient(x0, y0, x1, y1);
  shade.addColorStop(0, 'rgba(0,0,0,.72)');
  shade.addColorStop(1, 'transparent');
  pen.fillStyle = shade;
  pen.fillRect(0, 0, width, height);
}

const STEP = 4;
const LEAST_SIZE = 20;
const MOST_LINES = 3;

export interface FittedText {
  size: number;
  lines: string[];
}

/** The largest size, from `start` down, at which the text takes at most three lines that fit. */
export function fitText(
  pen: Pick<Pen, 'font' | 'measureText'>,
  text: string,
  start: number,
  width: number,
  font: (size: number) => string,
): FittedText {
  // Capitals are measured because capitals are drawn: other letters would give the wrong widths.
  // The returned lines are in capitals too.
  const upper = upperCase(text);
  let size = start;
  // From 144 this tries 144, 140 and so on down to 24. If none fits, size is left at 20 and used
  // below, even with more lines or too wide a word. A start of 20 or less skips the loop and is
  // kept.
  for (; size > LEAST_SIZE; size -= STEP) {
    pen.font = font(size);
    const lines = wrapLines(pen, upper, width);
    if (lines.length <= MOST_LINES && lines.every((line) => pen.measureText(line).width <= width)) {
      return { size, lines };
    }
  }
  pen.font = font(size);
  return { size, lines: wrapLines(pen, upper, width) };
}

/**
 * Relies on the caller for font, alignment, direction and a top baseline; y is the top of the
 * line.
 */
function drawLine(pen: Pen, line: string, x: number, y: number, size: number, colour: string): void {
  const { style, pos } = THUMB;
  pen.save();
  if (style === 'box') {
    const width = pen.measureText(line).width;
    const left = x - { left: 0, center: 0.5, right: 1 }[pos] * width;
    pen.fillStyle = 'rgba(0,0,0,.82)';
    pen.fillRect(left - 0.15 * size, y - 0.04 * size, width + 0.3 * size, 1.04 * size);
  } else if (style === 'outline') {
    pen.strokeStyle = '#000';
    pen.lineJoin = 'round';
    pen.lineWidth = 0.14 * size;
    // The stroke goes first. The fill then covers its inner half, leaving 0.07 of the size visible
    // around the letters.
    pen.strokeText(line, x, y);
  } else {
    pen.shadowColor = 'rgba(0,0,0,.8)';
    pen.shadowBlur = 0.25 * size;
    pen.shadowOffsetY = 0.06 * size;
  }
  pen.fillStyle = colour;
  pen.fillText(line, x, y);
  pen.restore();
}

export function titleFont(size: number): string {
  const { font } = THUMB;
  const weight = font.startsWith('g:') ? (TEXT_FONTS.find(font)?.weight ?? 700) : 800;
  return `${weight} ${size}px ${textFontStack(font)}`;
}

function drawTitle(pen: Pen, width: number, height: number): void {
  const { pos, title, sub, color, accent } = THUMB;
  const isUpright = height > width;
  const room = (pos === 'center' ? 0.88 : 0.6) * width;
  const main = fitText(pen, title, Math.round((isUpright ? 0.09 : 0.2) * height), room, titleFont);
  // Sized from the fitted title, so it shrinks along with it. A subtitle of nothing but spaces
  // counts as none.
  const second = sub.trim() ? fitText(pen, sub, Math.round(0.55 * main.size), room, titleFont) : null;
  const gap = 0.2 * main.size;
  const block =
    1.02 * main.size * main.lines.length + (second ? 1.1 * second.size * second.lines.length + gap : 0);
  const middle = pos === 'center' ? (isUpright ? 0.7 : 0.72) : 0.5;
  const x = { left: 0.06, center: 0.5, right: 0.94 }[pos] * width;
  // Centres title, gap and subtitle together around the middle. One line at 144 without a subtitle
  // is 146.88 high, so on a height of 720 it starts at 286.56.
  let y = middle * height - block / 2;
  pen.textAlign = pos;
  pen.direction = textDirection(title);
  pen.textBaseline = 'top';
  // fitText leaves the pen at the last size it tried, which is the subtitle's if there is one.
  pen.font = titleFont(main.size);
  for (const line of main.lines) {
    drawLine(pen, line, x, y, main.size, color);
    y += 1.02 * main.size;
  }
  if (!second) return;
  y += gap;
  pen.direction = textDirection(sub);
  pen.font = titleFont(second.size);
  for (const line of second.lines) {
    drawLine(pen, line, x, y, second.size, accent);
    y += 1.1 * second.size;
  }
}

export function drawThumbnail(pen: Pen, width: number, height: number, picture: Frame | null): void {
  const { mask, shade } = THUMB;
  pen.fillStyle = '#000';
  pen.fillRect(0, 0, width, height);
  if (picture) {
    // Until a mask is there, the photo is drawn as it is, whatever is chosen. Background and
    // person depend on the same answer, so people are not removed without being drawn again.
    const isCut = mask !== null && isCutOut();
    drawBackground(pen, width, height, picture, isCut);
    if (isCut) drawPerson(pen, width, height, picture, mask);
  }
  if (shade) drawShade(pen, width, height);
  drawTitle(pen, width, height);
}
