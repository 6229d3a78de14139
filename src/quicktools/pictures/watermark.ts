/** A name or a logo over a photo. */
import { fontCss } from '../../image/core';
import { textDirection } from '../../shell';

/** Rows top, middle, bottom; columns left, centre, right. */
export const WATERMARK_POSITIONS = [
  ['tl', '↖', 'top left'],
  ['tc', '↑', 'top'],
  ['tr', '↗', 'top right'],
  ['ml', '←', 'left'],
  ['mc', '•', 'centre'],
  ['mr', '→', 'right'],
  ['bl', '↙', 'bottom left'],
  ['bc', '↓', 'bottom'],
  ['br', '↘', 'bottom right'],
] as const;

export type WatermarkPosition = (typeof WATERMARK_POSITIONS)[number][0];

export interface Watermark {
  kind: 'text' | 'logo';
  text: string;
  font: string;
  color: string;
  /** Percent of the photo's shorter side. */
  size: number;
  /** Percent. */
  op: number;
  pos: WatermarkPosition;
  /** Repeats it all over the photo. */
  tile: boolean;
  shadow: boolean;
}

/** These have one weight. */
const THIN_FONTS = ['Bebas Neue', 'Great Vibes'];
const MARGIN = 0.035;

interface Mark {
  w: number;
  h: number;
  draw(x: number, y: number): void;
}

function textMark(context: CanvasRenderingContext2D, side: number, mark: Watermark): Mark {
  const size = Math.max(8, (side * mark.size) / 100);
  context.font = fontCss({ font: mark.font, weight: THIN_FONTS.includes(mark.font) ? 400 : 700, size });
  context.textAlign = 'left';
  context.textBaseline = 'top';
  context.direction = textDirection(mark.text);
  context.fillStyle = mark.color;
  const { width } = context.measureText(mark.text);
  return { w: width, h: 1.15 * size, draw: (x, y) => context.fillText(mark.text, x, y + 0.08 * size) };
}

function logoMark(
  context: CanvasRenderingContext2D,
  width: number,
  { size }: Watermark,
  logo: HTMLCanvasElement,
): Mark {
  const w = (width * size * 2) / 100;
  const h = (w * logo.height) / logo.width;
  return { w, h, draw: (x, y) => context.drawImage(logo, x, y, w, h) };
}

/** A long text on an upright photo, or a high logo on a wide one, is as much smaller as it must be to lie on it whole. */
function within(context: CanvasRenderingContext2D, { w, h, draw }: Mark, width: number, height: number): Mark {
  const scale = Math.min(1, width / w, height / h);
  return {
    w: scale * w,
    h: scale * h,
    draw(x, y) {
      context.save();
      context.translate(x, y);
      context.scale(scale, scale);
      draw(0, 0);
      context.restore();
    },
  };
}

/** Slanted rows, every other one moved by half. */
function tile({ w, h, draw }: Mark, context: CanvasRenderingContext2D, side: number, reach: number): void {
  context.rotate((-30 * Math.PI) / 180);
  const [across, down] = [w + 0.12 * side, h + 0.14 * side];
  for (let y = -reach, row = 0; y < reach; y += down, row++) {
    for (let x = -reach + (row % 2) * (across / 2); x < reach; x += across) draw(x, y);
  }
}

/** Draws on a photo of any size; what one sees in the preview is what the file gets. */
export function drawWatermark(
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
  settings: Watermark,
  logo: HTMLCanvasElement | null,
): void {
  const { kind, color, op, pos, shadow } = settings;
  const side = Math.min(width, height);
  context.save();
  const margin = MARGIN * side;
  const full =
    kind === 'text' ? textMark(context, side, settings) : logo && logoMark(context, width, settings, logo);
  if (full) {
    const mark = within(context, full, width - 2 * margin, height - 2 * margin);
    context.globalAlpha = op / 100;
    if (shadow) {
      const isBlack = kind === 'text' && color.toLowerCase() === '#000000';
      context.shadowColor = isBlack ? 'rgba(255,255,255,.55)' : 'rgba(0,0,0,.55)';
      context.shadowBlur = 0.012 * side;
      context.shadowOffsetY = 0.003 * side;
    }
    if (settings.tile) {
      context.translate(width / 2, height / 2);
      tile(mark, context, side, Math.hypot(width, height) / 2);
    } else {
      const place = (room: number, size: number, at: 0 | 1 | 2) =>
        [margin, (room - size) / 2, room - margin - size][at]!;
      const row = 'tmb'.indexOf(pos[0]!) as 0 | 1 | 2;
      const column = 'lcr'.indexOf(pos[1]!) as 0 | 1 | 2;
      mark.draw(place(width, mark.w, column), place(height, mark.h, row));
    }
  }
  context.restore();
}
