/** Blurs a picture without letting its edges fade: beyond them, their pixels go on. */

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** How far a blur of that radius reaches. */
export const blurReach = (radius: number) => Math.ceil(3 * radius);

type Source = HTMLCanvasElement | OffscreenCanvas | ImageBitmap;
type Scratch = (w: number, h: number) => Context;

/** The picture in that size, with a margin in which its outermost pixels go on. */
export function withMargin(
  source: Source,
  { width, height }: { width: number; height: number },
  margin: number,
  scratch: Scratch,
): Context['canvas'] {
  const wide = scratch(width + 2 * margin, height + 2 * margin);
  const columns = [
    [0, 1, 0, margin],
    [0, source.width, margin, width],
    [source.width - 1, 1, margin + width, margin],
  ] as const;
  const rows = [
    [0, 1, 0, margin],
    [0, source.height, margin, height],
    [source.height - 1, 1, margin + height, margin],
  ] as const;
  for (const [sx, sw, dx, dw] of columns) {
    for (const [sy, sh, dy, dh] of rows) wide.drawImage(source, sx, sy, sw, sh, dx, dy, dw, dh);
  }
  return wide.canvas;
}

export function drawBlurred(context: Context, source: Source, radius: number, scratch: Scratch): void {
  const margin = blurReach(radius);
  const wide = withMargin(source, context.canvas, margin, scratch);
  context.filter = `blur(${radius}px)`;
  context.drawImage(wide, -margin, -margin);
  context.filter = 'none';
}
