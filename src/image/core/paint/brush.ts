/** The brush and the eraser. They work on a drawing, or on the mask of the selected layer. */
import { clamp, operation, showToast } from '../../../shell';
import { toHexColor } from '../content/colours';
import { selectedLayers } from '../document';
import { docToBitmap } from '../render/matrices';
import { IM, IMB } from '../state';
import type { Gesture, StagePoint } from '../tables/tools';
import type { Drawable, PixelLayer } from '../types';
import {
  addDrawing,
  firstPixelLayer,
  type LayerPainting,
  paintLayer,
  paintMask,
  pixelsIn,
} from './layer-pixels';
import { growSheet } from './sheet';
import { boxOfDabs, brushRadius, strokeGesture } from './stroke';

export type BrushKind = 'brush' | 'erase';

/** How one stroke paints. */
export interface BrushTip {
  /** How far a dab reaches, and how far it is to the next one, in page pixels. */
  readonly radius: number;
  readonly step: number;
  /** The same for a pen that is pressed as it is there. */
  stepAt?(at: StagePoint): number;
  /** Draws one around the origin, in page pixels. The colour is part of it. */
  dab(context: CanvasRenderingContext2D, at: StagePoint): void;
}

/** The tip for a stroke that begins. Later rooms add others. */
export const brushTip = operation<(kind: BrushKind, onMask: boolean) => BrushTip>('brushTip', roundTip);

/** So much of a dab stays solid even at full hardness, or its edge would show steps. */
const HARDEST = 0.99;

/** A mask has no colours, only places that show. */
export function dabColour(kind: BrushKind, onMask: boolean): string {
  return kind === 'erase' || onMask ? '#ffffff' : toHexColor(IM.brush.color);
}

/** Draws discs around the origin that are solid up to this part of the radius. */
export function softDisc(radius: number, colour: string, hard: number) {
  let fill: CanvasGradient | null = null;
  return (context: CanvasRenderingContext2D): void => {
    if (!fill) {
      fill = context.createRadialGradient(0, 0, 0, 0, 0, radius);
      fill.addColorStop(0, colour);
      fill.addColorStop(Math.min(HARDEST, hard), colour);
      fill.addColorStop(1, `${colour}00`);
    }
    context.fillStyle = fill;
    context.beginPath();
    context.arc(0, 0, radius, 0, 2 * Math.PI);
    context.fill();
  };
}

function roundTip(kind: BrushKind, onMask: boolean): BrushTip {
  const { hard, op } = IM.brush;
  const radius = brushRadius();
  const disc = softDisc(radius, dabColour(kind, onMask), hard);
  return {
    radius,
    step: radius / 4,
    dab(context) {
      context.globalAlpha = kind === 'brush' && !onMask ? op * 0.9 : op;
      context.globalCompositeOperation = kind === 'erase' ? 'destination-out' : 'source-over';
      disc(context);
    },
  };
}

/** On pixels that were made for this stroke. No step needs them as they were before it. */
function paintFresh(layer: PixelLayer): LayerPainting | null {
  const fresh = layer.src;
  const painting = paintLayer(layer);
  IMB.delete(fresh);
  return painting;
}

/** Goes on with the selected drawing, unless that has no pixels where the brush gets onto the page. */
function paintDrawing({ x, y }: StagePoint, page: Pick<Drawable, 'w' | 'h'>): LayerPainting | null {
  const layer = firstPixelLayer();
  if (layer?.type === 'raster') {
    if (growSheet(layer, page)) return paintFresh(layer);
    const [across, down] = docToBitmap(layer, clamp(x, 0, page.w), clamp(y, 0, page.h));
    const sheet = IMB.get(layer.src);
    if (!sheet || pixelsIn({ x: across, y: down, w: 0, h: 0 }, sheet)) return paintLayer(layer);
  }
  return paintFresh(addDrawing('Drawing'));
}

/** What the stroke will change, with new pixels in place already. */
function target(kind: BrushKind, onMask: boolean, from: StagePoint): LayerPainting | null {
  if (onMask) return paintMask(selectedLayers()[0]!);
  if (kind === 'brush') return paintDrawing(from, IM.doc!);
  const layer = firstPixelLayer();
  if (!layer) showToast('Select a photo or drawing to erase from.');
  return layer && paintLayer(layer);
}

export function pressBrush(kind: BrushKind, from: StagePoint): Gesture | null {
  const onMask = IM.opt.maskEdit && Boolean(selectedLayers()[0]?.mask);
  return strokeGesture(from, () => {
    const painting = target(kind, onMask, from);
    if (!painting) return null;
    const tip = brushTip(kind, onMask);
    return {
      step: tip.step,
      stepAt: tip.stepAt,
      dabs(places, at) {
        painting.draw(boxOfDabs(places, tip.radius), (context) => {
          const toPage = context.getTransform();
          for (const [x, y] of places) {
            context.setTransform(toPage.translate(x, y));
            tip.dab(context, at);
          }
        });
      },
      end: painting.end,
    };
  });
}
