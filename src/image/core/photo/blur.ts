/** Blurs a picture without letting its edges fade: beyond them, their pixels go on. */

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** How far a blur of that radius reaches. */
export const blurReach = (radius: number) => Math.ceil(3 * radius);

export function drawBlurred(
  context: Context,
  source: HTMLCanvasElement | ImageBitmap,
  radius: number,
  scratch: (w: number, h: number) => Context,
): void {
  const { width, height } = context.canvas;
  const margin = blurReach(radius);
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
  context.filter = `blur(${radius}px)`;
  context.drawImage(wide.canvas, -margin, -margin);
  context.filter = 'none';
}
