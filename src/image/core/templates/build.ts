/** Turns templates, whose lengths are fractions of the page, into layers in pixels. */
import { newId } from '../ids';
import { imTplBuild } from '../operations/templates';
import { typeOf } from '../tables/layer-types';
import { nameOfText } from '../text/retype';
import type { BuiltPage, DesignLayer, DesignTemplate, TextLayer } from '../types';

/** Some lengths are those of a page this wide. */
const USUAL_PAGE = 1080;

/** A text as templates have them, in the middle unless it says more. */
export function tplText(text: string, given: Partial<TextLayer> = {}): Partial<TextLayer> {
  return { type: 'text', text, font: 'Inter', weight: 800, align: 'center', lh: 1.1, ...given };
}

function nameOf(layer: DesignLayer): string {
  if (layer.name) return layer.name;
  if (layer.type === 'text') return nameOfText(layer.text);
  return { frame: 'Photo frame', icon: 'Icon' }[layer.type as string] ?? 'Shape';
}

function placeText(layer: TextLayer, x: number | undefined, W: number): void {
  layer.size *= W;
  layer.w = (layer.w || 0.9) * W;
  if (layer.stroke) layer.stroke.w *= W;
  if (layer.ls) layer.ls *= W / USUAL_PAGE;
  // A curve may need more room.
  typeOf(layer)?.layOut?.(layer);
  layer.x = x === undefined ? (W - layer.w) / 2 : x * W;
}

function placeOther(layer: Exclude<DesignLayer, TextLayer>, W: number, H: number): void {
  layer.x *= W;
  layer.w *= W;
  layer.h *= H;
  if ('stroke' in layer && layer.stroke) layer.stroke.w *= W / USUAL_PAGE;
  if (layer.shadow) {
    layer.shadow.y *= W / USUAL_PAGE;
    layer.shadow.b *= W / USUAL_PAGE;
  }
  if (layer.type !== 'icon') return;
  const side = Math.min(layer.w, layer.h);
  layer.x += (layer.w - side) / 2;
  layer.y += (layer.h - side) / 2;
  layer.w = side;
  layer.h = side;
}

/** A layer with all that was left out in a template or by a layout. */
export function draftLayer(given: Partial<DesignLayer>): DesignLayer {
  const layer = structuredClone(given) as DesignLayer;
  layer.id = newId('l');
  layer.opacity ??= 1;
  layer.blend ||= 'source-over';
  layer.rot ??= 0;
  layer.name = nameOf(layer);
  if (layer.type === 'text') layer.fits = true;
  return layer;
}

function buildPage([, , , , { bg = null }, layers]: DesignTemplate, W: number, H: number): BuiltPage {
  return {
    bg,
    layers: layers.map((given) => {
      const layer = draftLayer(given);
      layer.y *= H;
      if (layer.type === 'text') placeText(layer, given.x, W);
      else placeOther(layer, W, H);
      return layer;
    }),
  };
}

export function installTemplates(): void {
  imTplBuild.provide((template, w, h) => {
    const made = template.gen?.();
    return made ? { bg: made.bg, layers: made.layers.map(draftLayer) } : buildPage(template, w, h);
  });
}
