/**
 * Draws a page at a moment. Layers are drawn once and then moved; those that have come to rest are put onto one picture
 * with all that lies below them.
 */
import {
  areaOnTarget,
  type DesignLayer,
  type Drawable,
  type Drawing,
  fitsCanvas,
  hasLayerFx,
  imDrawLayer,
  imRender,
  type LayerId,
  newCanvas,
  pageReady,
  typeOf,
} from '../../core';
import { movingTypes } from './film';
import { type AnimState, animStateAt, settlesAt } from './timing';

type Frames = Drawing['frames'];

interface Sprite {
  readonly cv: HTMLCanvasElement;
  readonly x: number;
  readonly y: number;
}

/** Larger ones, in pixels of the target, are drawn anew each time. */
const MOST_TARGETS = 4;
/** Smaller blurs can't be seen. */
const LEAST_BLUR = 0.3;

const isMovingType = ({ type }: DesignLayer) => movingTypes.find(type) !== undefined;

/** It would fall to another side if the layer's picture were turned. */
const castsShadow = (layer: DesignLayer) => Boolean(layer.shadow) || hasLayerFx(layer);

export class MovingPage {
  /** Seconds from the page's beginning after which its picture stays the same. */
  readonly settles: number;
  private readonly side: number;
  private readonly sprites = new Map<LayerId, Sprite | null>();
  /** Background and lowest layers, as far as they have come to rest. */
  private ground: { readonly context: CanvasRenderingContext2D; layers: number; at: number } | null = null;
  private toTarget = new DOMMatrix();

  /** With `full`, photos are worked out in all their pixels, as for files. */
  constructor(
    private readonly page: Drawable,
    private readonly full = false,
  ) {
    this.side = Math.min(page.w, page.h);
    this.settles = Math.max(0, ...page.layers.map((layer) => this.restsAt(layer)));
  }

  private restsAt(layer: DesignLayer): number {
    if (layer.hidden) return 0;
    return isMovingType(layer) ? Infinity : settlesAt(this.page.layers, layer);
  }

  /** Completes when all that it is drawn with is there. Without it, what is missing stays away. */
  async prepare(): Promise<void> {
    await pageReady(this.page);
    if (!this.full) return;
    for (const layer of this.page.layers) if (!layer.hidden) await typeOf(layer)?.prepare?.(layer);
  }

  /** The context leads from page pixels to device pixels, the same way each time. */
  draw(context: CanvasRenderingContext2D, time: number, frames?: Frames): void {
    const toTarget = context.getTransform();
    const { canvas } = context;
    const ground = this.groundFor(canvas, toTarget, time);
    context.save();
    context.resetTransform();
    context.drawImage(ground.context.canvas, 0, 0);
    context.restore();
    for (const layer of this.page.layers.slice(ground.layers)) this.drawLayer(context, layer, time, frames);
  }

  private groundFor({ width, height }: HTMLCanvasElement, toTarget: DOMMatrix, time: number) {
    const { layers } = this.page;
    const known = this.ground;
    const size = known?.context.canvas;
    const isSame = size?.width === width && size.height === height && `${toTarget}` === `${this.toTarget}`;
    if (!isSame) this.sprites.clear();
    this.toTarget = toTarget;
    if (!known || !isSame || time < known.at) {
      const context = isSame && known ? known.context : newCanvas(width, height).getContext('2d')!;
      context.resetTransform();
      context.clearRect(0, 0, width, height);
      context.setTransform(toTarget);
      imRender(context, { ...this.page, layers: [] });
      this.ground = { context, layers: 0, at: time };
    }
    const ground = this.ground!;
    while (ground.layers < layers.length && this.restsAt(layers[ground.layers]!) <= time) {
      this.drawLayer(ground.context, layers[ground.layers]!, time);
      ground.layers++;
      ground.at = time;
    }
    return ground;
  }

  private drawLayer(
    context: CanvasRenderingContext2D,
    layer: DesignLayer,
    time: number,
    frames?: Frames,
  ): void {
    if (layer.hidden) return;
    const { page, full } = this;
    const scale = this.scale();
    const drawing: Drawing = { scale, full, time, frames };
    if (!layer.anim || typeOf(layer)?.above) {
      // Also those that never move are drawn once, while others move below them.
      const isOnce = context === this.ground?.context || isMovingType(layer) || typeOf(layer)?.above;
      const sprite = isOnce ? null : this.spriteOf(layer);
      if (sprite) this.drawSprite(context, layer, sprite, new DOMMatrix());
      else imDrawLayer(context, layer, drawing, page);
      return;
    }
    const state = animStateAt(layer, time, page.layers, this.side);
    if (state.a <= 0.001 || state.wipe <= 0 || (state.chars !== null && state.chars <= 0)) return;
    const { a, r, s } = state;
    const shown = { ...layer, opacity: (layer.opacity ?? 1) * a, rot: (layer.rot ?? 0) + r };
    const isTyped = state.chars !== null && state.chars < 1;
    const isAnew = isTyped || isMovingType(layer) || (r !== 0 && castsShadow(layer));
    const sprite = isAnew ? null : this.spriteOf(layer);
    context.save();
    const moved = this.moved(layer, state);
    context.setTransform(this.toTarget.multiply(moved));
    if (state.wipe < 1) this.clipTo(context, layer, state.wipe);
    if (state.blur > LEAST_BLUR) context.filter = `blur(${state.blur * scale}px)`;
    if (sprite) this.drawSprite(context, shown, sprite, moved.multiply(turned(layer, r)));
    else {
      const typed = isTyped ? state.chars! : undefined;
      imDrawLayer(context, shown, { ...drawing, scale: scale * s, typed }, page);
    }
    context.restore();
  }

  private scale(): number {
    return Math.hypot(this.toTarget.a, this.toTarget.b);
  }

  /** Where the layer's surroundings go with it: all but its turn. */
  private moved({ x, y, w, h }: DesignLayer, { dx, dy, s }: AnimState): DOMMatrix {
    const [cx, cy] = [x + w / 2, y + h / 2];
    return new DOMMatrix().translateSelf(dx, dy).scaleSelf(s, s, 1, cx, cy, 0);
  }

  /** From the left; on the other sides it may stand out of its box. */
  private clipTo(context: CanvasRenderingContext2D, { x, y, w, h }: DesignLayer, part: number): void {
    const { side } = this;
    context.beginPath();
    context.rect(x - side, y - side, side + w * part, h + 2 * side);
    context.clip();
  }

  /** The layer as it stands in the design, in pixels of the target; none for one that is far larger than that. */
  private spriteOf(layer: DesignLayer): Sprite | null {
    const known = this.sprites.get(layer.id);
    if (known !== undefined) return known;
    const { left, top, right, bottom } = areaOnTarget(layer, this.toTarget);
    const [width, height] = [right - left, bottom - top];
    const { canvas } = this.ground!.context;
    let sprite: Sprite | null = null;
    if (width * height <= MOST_TARGETS * canvas.width * canvas.height && fitsCanvas(width, height)) {
      const cv = newCanvas(width, height);
      const context = cv.getContext('2d')!;
      context.setTransform(new DOMMatrix([1, 0, 0, 1, -left, -top]).multiply(this.toTarget));
      imDrawLayer(
        context,
        { ...layer, opacity: 1, blend: 'source-over' },
        { scale: this.scale(), full: this.full },
        this.page,
      );
      sprite = { cv, x: left, y: top };
    }
    this.sprites.set(layer.id, sprite);
    return sprite;
  }

  private drawSprite(
    context: CanvasRenderingContext2D,
    { blend, opacity = 1 }: DesignLayer,
    { cv, x, y }: Sprite,
    moved: DOMMatrix,
  ): void {
    const { toTarget } = this;
    context.save();
    context.globalAlpha = opacity;
    context.globalCompositeOperation = blend || 'source-over';
    context.setTransform(toTarget.multiply(moved).multiply(toTarget.inverse()));
    context.drawImage(cv, x, y);
    context.restore();
  }
}

function turned({ x, y, w, h }: DesignLayer, degrees: number): DOMMatrix {
  const [cx, cy] = [x + w / 2, y + h / 2];
  return new DOMMatrix().translateSelf(cx, cy).rotateSelf(degrees).translateSelf(-cx, -cy);
}

/**
 * Draws the page as it is that many seconds after its beginning; the context leads from page pixels to device pixels. For
 * many moments, a `MovingPage` is faster.
 */
export function imRenderAt(
  context: CanvasRenderingContext2D,
  page: Drawable,
  time: number,
  { full = false, frames }: Partial<Drawing> = {},
): void {
  new MovingPage(page, full).draw(context, time, frames);
}
