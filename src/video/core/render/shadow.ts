/** Canvases leave shadows and blurs out of their transforms; here they grow with what is drawn. */
import type { Surface } from '../operations';

export function drawnScale(surface: Surface): number {
  const { a, b } = surface.getTransform();
  return Math.hypot(a, b);
}

export function castShadow(surface: Surface, colour: string, blur: number): void {
  surface.shadowColor = colour;
  surface.shadowBlur = blur * drawnScale(surface);
}
