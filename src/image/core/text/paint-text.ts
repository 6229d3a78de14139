/** Draws texts, straight or along a circle. */
import { lettersIn } from '../../../shell';
import { paintFill } from '../pixels/fill';
import { castShadow, endShadow } from '../pixels/shadow';
import type { Drawing } from '../tables/layer-types';
import type { TextLayer } from '../types';
import { lineHeight } from './font-css';
import { arcOf, oneLine, setFont, wrapTextLines } from './lines';

const USUAL_COLOUR = '#111';

/** Draws all letters, each by `draw`. */
type Letters = (draw: (text: string, x: number, y: number) => void) => void;

/** The lines, each around its own middle. */
function straight(context: CanvasRenderingContext2D, layer: TextLayer): Letters {
  const { w, h, size, pad = 0, align = 'center' } = layer;
  const lines = wrapTextLines(context, layer);
  const height = size * lineHeight(layer);
  const x = { left: -w / 2 + pad, center: 0, right: w / 2 - pad }[align];
  context.textAlign = align;
  return (draw) => {
    for (const [i, line] of lines.entries()) draw(line, x, -h / 2 + pad + height * (i + 0.5));
  };
}

/** The lines as far as they have been typed. Each letter stands where it will stay. */
function typedSoFar(context: CanvasRenderingContext2D, all: Letters, part: number): Letters {
  const count = (text: string) => lettersIn(text).length;
  let total = 0;
  all((text) => {
    total += count(text);
  });
  const { textAlign, direction } = context;
  return (draw) => {
    let left = Math.ceil(total * part);
    all((text, x, y) => {
      const letters = count(text);
      if (left >= letters) draw(text, x, y);
      else if (left > 0) {
        const width = context.measureText(text).width;
        const start = { left: x, center: x - width / 2, right: x - width }[textAlign as 'left'];
        const typed = lettersIn(text).slice(0, left);
        const isToTheLeft = direction === 'rtl';
        context.textAlign = isToTheLeft ? 'right' : 'left';
        draw(typed.join(''), isToTheLeft ? start + width : start, y);
        context.textAlign = textAlign;
      }
      left -= letters;
    });
  };
}

/** Foreign words and numbers keep their way in a text that runs to the left. */
const TO_THE_RIGHT =
  /\p{Script=Latin}(?:[\p{Script=Latin}\p{M}\p{N}]|[\p{P}\p{Zs}]+(?=[\p{Script=Latin}\p{N}]))*|\p{N}+(?:[.,:/]\p{N}+)*/gu;

/** From left to right, as they are seen. */
function lettersInSight(text: string, direction: CanvasDirection): string[] {
  if (direction === 'ltr') return lettersIn(text);
  const turned = text.replace(TO_THE_RIGHT, (run) => lettersIn(run).reverse().join(''));
  return lettersIn(turned).reverse();
}

/** Letter by letter around a middle below the text, or above it when the curve goes down. */
function curved(context: CanvasRenderingContext2D, layer: TextLayer): Letters {
  const { h, size, curve = 0 } = layer;
  const text = oneLine(layer);
  const length = context.measureText(text).width;
  const { radius } = arcOf(length, curve);
  const up = curve > 0 ? 1 : -1;
  const middle = up * (radius + size * 0.6 - h / 2);
  context.textAlign = 'center';
  return (draw) => {
    let along = -length / 2;
    for (const letter of lettersInSight(text, context.direction)) {
      const { width } = context.measureText(letter);
      const angle = (along + width / 2) / radius;
      along += width;
      context.save();
      context.translate(Math.sin(angle) * radius, middle - Math.cos(angle) * radius * up);
      context.rotate(angle * up);
      draw(letter, 0, 0);
      context.restore();
    }
  };
}

export function paintText(context: CanvasRenderingContext2D, layer: TextLayer, drawing: Drawing): void {
  const { w, h, size, bgc, stroke, shadow, color } = layer;
  endShadow(context);
  if (bgc) {
    context.fillStyle = bgc;
    context.beginPath();
    context.roundRect(-w / 2, -h / 2, w, h, Math.min(h / 2, size * 0.25));
    context.fill();
  }
  setFont(context, layer);
  context.textBaseline = 'middle';
  context.lineJoin = 'round';
  const all = layer.curve ? curved(context, layer) : straight(context, layer);
  const letters = drawing.typed === undefined ? all : typedSoFar(context, all, drawing.typed);
  context.fillStyle = paintFill(context, color || USUAL_COLOUR, -w / 2, -h / 2, w, h);
  const outline = () => {
    if (!stroke?.w) return;
    context.lineWidth = 2 * stroke.w;
    context.strokeStyle = stroke.c;
    letters((text, x, y) => context.strokeText(text, x, y));
  };
  const fill = () => letters((text, x, y) => context.fillText(text, x, y));
  // First the whole shadow, or each line would throw one onto the line above.
  if (shadow) castShadow(context, shadow, drawing.scale, stroke?.w ? outline : fill);
  outline();
  fill();
}
